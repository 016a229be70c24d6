/** The direction that its first letter gives a text. */
export const directionOf = (text: string): "ltr" | "rtl" =>
  /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text) ? "rtl" : "ltr";

/** A line for a drawing. Characters embed it in its direction, since not all that draws SVG knows `direction`. */
export const embedLine = (line: string, direction = directionOf(line)): string =>
  direction === "rtl" ? `\u202b${line}\u202c` : line;
