/** The utility classes for lengths, such as `mb-2`: their property, and the steps of a quarter rem that are in use. */
const lengths: Record<string, string> = {
  my: "margin-block 4 8",
  mb: "margin-bottom 1 2 3 4 6",
  mt: "margin-top 1 2 4 6",
  h: "height 4 8 10 12 32 40 64",
  w: "width 4 8 10 16 20",
  gap: "gap 1 2 3 4",
  p: "padding 0 1 2 3 4 6",
  px: "padding-inline 2 3 4",
  py: "padding-block 1 1.5 2 4",
  pb: "padding-bottom 2",
  pl: "padding-left 2 8",
};

export const lengthStyles = Object.entries(lengths)
  .flatMap(([prefix, scale]) => {
    const [property, ...steps] = scale.split(" ");
    return steps.map((step) => `.${prefix}-${step.replace(".", "\\.")}{${property}:${Number(step) / 4}rem}`);
  })
  .join("");
