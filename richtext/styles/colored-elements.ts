/** In a style attribute, "color" is a property of its own only at the start and after one of these. */
const separators = [";", " "];
const blanks = ["", " "];
const black = ["#000000", "black", "rgb(0,0,0)", "rgb(0, 0, 0)"];

const blackText = blanks
  .flatMap((blank) => [
    ...black.flatMap((color) => [
      `[style^="color:${blank}${color}" i]`,
      ...separators.map((before) => `[style*="${before}color:${blank}${color}" i]`),
    ]),
    // Other colors begin with the same digits.
    `[style="color:${blank}#000"]`,
    `[style^="color:${blank}#000;"]`,
    ...separators.flatMap((before) => [
      `[style$="${before}color:${blank}#000"]`,
      `[style*="${before}color:${blank}#000;"]`,
    ]),
  ])
  .join();

/** Elements that their style attribute gives a color, as selectors by the class that stands for them in a style sheet. */
const coloredElements = {
  // Most elements have no style at all, which the browser sees without trying the whole list.
  ".black-text": `[style]:is(${blackText})`,
  ".own-background": `:is([style*="background-color:"], [style*="background:"]):not([style*="transparent"], [style*="background:none"], [style*="background: none"])`,
};

/** Documents of other editors spell colors in many ways, more than a style sheet should list at each rule. */
export const selectColoredElements = (css: string): string =>
  Object.entries(coloredElements).reduce((text, [name, selector]) => text.replaceAll(name, selector), css);
