/* Operators of a PDF page's content. Positions are points from the lower left corner. */

/** A line of text in Helvetica (F1) or its bold face (F2). */
export function write(font: "F1" | "F2", size: number, x: number, y: number, text: string): string {
  const safe = text.replace(/[\\()]/g, "\\$&").replace(/[^\x20-\xff]/g, "?");
  return `BT /${font} ${size} Tf ${round(x)} ${y} Td (${safe}) Tj ET`;
}

/** A filled rectangle. */
export function bar(x: number, y: number, width: number, height: number): string {
  return `${round(x)} ${y} ${width} ${height} re f`;
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}
