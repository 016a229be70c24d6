export interface ColoredText {
  text: string;
  kind: "key" | "string" | "number" | "boolean" | "null" | "mark" | "plain";
}

const part =
  /("(?:[^"\\]|\\.)*"?)(?=(\s*:)?)|(-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?)|(true|false)\b|(null)\b|[{}[\],:]+/g;

/** The parts of one line of JSON. Its strings never span lines, so a line needs no others to be coloured. */
export function colorJsonLine(line: string): ColoredText[] {
  const parts: ColoredText[] = [];
  let end = 0;
  for (const found of line.matchAll(part)) {
    const [text, string, colon, number, boolean, none] = found;
    if (found.index > end) parts.push({ text: line.slice(end, found.index), kind: "plain" });
    end = found.index + text.length;
    const kind = string
      ? colon
        ? "key"
        : "string"
      : number
        ? "number"
        : boolean
          ? "boolean"
          : none
            ? "null"
            : "mark";
    parts.push({ text, kind });
  }
  if (end < line.length) parts.push({ text: line.slice(end), kind: "plain" });
  return parts;
}
