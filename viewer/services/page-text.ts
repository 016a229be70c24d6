import { readList, readNumber, readRecord, readText } from "#base/json";
import { applyToPoint, identity, type Point, rotation } from "#base/matrix";
import { deviceRectOf, type Quad } from "./page-geometry.ts";

/** The text of a page in reading order, with a line feed between lines. */
export interface PageText {
  text: string;
  /** One for each UTF-16 unit of `text`; null for white space. `ll` to `lr` is the reading direction. */
  quads: (Quad | null)[];
}

/** Reads the publication service's text of a page: lines of words of characters. */
export function readPageText(answer: unknown): PageText {
  const page: PageText = { text: "", quads: [] };
  const append = (text: string, quad: Quad | null) => {
    page.text += text;
    page.quads.push(...Array<Quad | null>(text.length).fill(quad));
  };
  for (const line of readList(readRecord(answer).lines)) {
    if (page.text) append("\n", null);
    for (const [position, word] of readList(readRecord(line).words).entries()) {
      if (position > 0) append(" ", null);
      for (const { value, quad } of readList(readRecord(word).characters).map(readRecord)) {
        append(readText(value), readQuad(quad));
      }
    }
  }
  return page;
}

/** The quads of corner points that stand in one array: `ll`, `lr`, `ur` and `ul`, each with x and y. NaN stands for none. */
export const unpackQuads = (corners: Float32Array): (Quad | null)[] =>
  Array.from({ length: corners.length / 8 }, (_, position) => {
    const at = position * 8;
    const point = (offset: number): Point => ({
      x: corners[at + offset] as number,
      y: corners[at + offset + 1] as number,
    });
    return Number.isNaN(corners[at]) ? null : { ll: point(0), lr: point(2), ur: point(4), ul: point(6) };
  });

export function readQuad(value: unknown): Quad {
  const corner = (name: keyof Quad): Point => {
    const { x, y } = readRecord(readRecord(value)[name]);
    return { x: readNumber(x) ?? 0, y: readNumber(y) ?? 0 };
  };
  return { ll: corner("ll"), lr: corner("lr"), ur: corner("ur"), ul: corner("ul") };
}

/** The quadrilaterals that cover the characters from `start` up to `end`, one for each line. */
export function quadsOfRange({ text, quads }: PageText, start: number, end: number): Quad[] {
  const lines: Quad[][] = [[]];
  for (let position = start; position < end; position++) {
    const quad = quads[position];
    if (text[position] === "\n") lines.push([]);
    else if (quad) lines.at(-1)?.push(quad);
  }
  return lines.filter((line) => line.length > 0).map(enclose);
}

/** From the first to after the last character whose middle lies in one of the areas. Empty if there is none. */
export function rangeOfQuads({ quads }: PageText, areas: Quad[]): [start: number, end: number] {
  const boxes = areas.map((area) => deviceRectOf(area, identity));
  const isInside = (quad: Quad | null) => {
    if (!quad) return false;
    const [x, y] = [(quad.ll.x + quad.ur.x) / 2, (quad.ll.y + quad.ur.y) / 2];
    return boxes.some(
      ({ left, top, width, height }) => x >= left && x <= left + width && y >= top && y <= top + height,
    );
  };
  return [Math.max(0, quads.findIndex(isInside)), quads.findLastIndex(isInside) + 1];
}

/** Degrees counterclockwise from the x axis. */
export const readingAngle = ({ ll, ul }: Quad): number =>
  (Math.atan2(ll.x - ul.x, ul.y - ll.y) * 180) / Math.PI;

/** The rectangle around a run of characters, in the reading direction of the first. */
function enclose(run: Quad[]): Quad {
  const angle = run[0] ? readingAngle(run[0]) : 0;
  const rects = run.map((quad) => deviceRectOf(quad, rotation(-angle)));
  const [left, right] = [
    Math.min(...rects.map((r) => r.left)),
    Math.max(...rects.map((r) => r.left + r.width)),
  ];
  const [low, high] = [Math.min(...rects.map((r) => r.top)), Math.max(...rects.map((r) => r.top + r.height))];
  const corner = (x: number, y: number) => applyToPoint(rotation(angle), { x, y });
  return { ll: corner(left, low), lr: corner(right, low), ur: corner(right, high), ul: corner(left, high) };
}
