let context: OffscreenCanvasRenderingContext2D | null | undefined;

/**
 * Joins as many labels as fit into `width` pixels together with the count of the others, " +3". The first label
 * always shows; without a width, all do.
 */
export function fitTextToWidth(
  labels: readonly string[],
  width: number,
  font: string,
): { visibleText: string; overflowCount: number } {
  context ??= new OffscreenCanvas(0, 0).getContext("2d");
  const join = (count: number) => labels.slice(0, count).join(", ");
  let count = labels.length;
  if (context && width > 0) {
    context.font = font;
    for (count = Math.min(1, labels.length); count < labels.length; count++) {
      if (context.measureText(join(count + 1) + overflowSuffix(labels.length - count - 1)).width > width)
        break;
    }
  }
  return { visibleText: join(count), overflowCount: labels.length - count };
}

export const overflowSuffix = (count: number): string => (count > 0 ? ` +${count}` : "");

/** The computed `font` is empty as soon as one of its rarer parts is set. */
export function getFont(element: Element): string {
  const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(element);
  return `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
}
