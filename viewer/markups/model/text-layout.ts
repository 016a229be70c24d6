import { identity } from "#base/matrix";
import { measureText, type Size, standardPage, type WorldBox, wrapText } from "#viewer/services";
import { boundingBox, boxAround, mapPoints, origin, sizeOf } from "./geometry.ts";
import { heightOf, type Markup, type Rectangle, type ToolProperties } from "./markup.ts";

// A text box's `points` are its upper left, upper right, lower right and lower left corner, before its matrix.

type TextBox = Pick<Markup, "points" | "matrix" | "size" | "pageExtents">;

const lineBreak = /\r\n?|\n/;
const cacheLimit = 5000;
/** Measuring forces a layout for each word, so a text is wrapped once for each font and width. */
const wrappedTexts = new Map<string, string[]>();

const sansSerif = "Arial, Helvetica, 'Liberation Sans', sans-serif";
const fontStacks = new Map([
  ["sans-serif", sansSerif],
  ["serif", "'Times New Roman', Times, 'Liberation Serif', serif"],
  ["monospace", "'Courier New', Courier, 'Liberation Mono', monospace"],
  ["cursive", "'Comic Sans MS', Z003, cursive"],
]);

/**
 * A browser and the service that draws an export take different fonts for a generic or a missing family.
 * Both are given fonts of equal widths, so that a text fits its box in the export too.
 */
export const fontFamilyOf = (font?: string): string =>
  font ? (fontStacks.get(font) ?? `${font}, ${sansSerif}`) : sansSerif;

/** In page units. */
export const fontSizeOf = ({ size = 0, pageExtents = standardPage }: TextBox): number =>
  size * 0.1 * heightOf(pageExtents);

export const fontAttributes = ({ font, italic, bold }: ToolProperties, fontSize: number) => ({
  "letter-spacing": "0px",
  "white-space": "nowrap",
  "font-size": `${fontSize}px`,
  "font-style": italic ? "italic" : "normal",
  "font-family": fontFamilyOf(font),
  "font-weight": bold ? 800 : 400,
  // Keeps the widths of the glyphs the same at every zoom.
  "text-rendering": "geometricPrecision",
});

/** The lines of a text box after wrapping. There is at least one. */
export function linesOf(markup: Markup): string[] {
  const { width } = sizeOf(boxAround(markup.points ?? []));
  const attributes = fontAttributes(markup, fontSizeOf(markup));
  const key = JSON.stringify([markup.text, width, attributes]);
  const lines =
    wrappedTexts.get(key) ??
    (markup.text ?? "").split(lineBreak).flatMap((line) => (line ? wrapText(line, width, attributes) : [""]));
  if (wrappedTexts.size >= cacheLimit) wrappedTexts.clear();
  wrappedTexts.set(key, lines);
  return lines;
}

/** Whether the box is too narrow for a line of its text. */
export const isWrapped = (markup: Markup): boolean =>
  linesOf(markup).length > (markup.text ?? "").split(lineBreak).length;

/** Gives a text box a text, and the height that the text needs at the box's width. */
export function fitText(markup: Markup, text = markup.text ?? ""): Markup {
  const fontSize = fontSizeOf(markup);
  const height = Math.max(linesOf({ ...markup, text }).length, 1) * fontSize + fontSize / 2;
  const [first = origin, second = first, third = second, fourth = first] = markup.points ?? [];
  const points = [first, second, { x: third.x, y: second.y - height }, { x: fourth.x, y: first.y - height }];
  const fitted = { ...markup, text, points };
  return { ...fitted, ...textExtents(fitted) };
}

/** The fields of a text box that follow from its points, matrix and font size. */
export function textExtents(box: TextBox): Partial<Markup> {
  const { points = [], matrix = identity } = box;
  const pointsVisualExtent = withMargins(points, fontSizeOf(box) / 2);
  return {
    pointsEditableWidth: mapPoints(matrix, points.slice(0, 2)),
    pointsVisualExtent,
    boundingBoxPoints: boundingBox(mapPoints(matrix, points)),
    boundingBoxPointsVisualExtent: boundingBox(mapPoints(matrix, pointsVisualExtent)),
  };
}

const withMargins = (points: Rectangle, margin: number): Rectangle =>
  points.map(({ x, y }, n) => ({ x: n === 0 || n === 3 ? x - margin : x + margin, y }));

/** The room that a text needs without wrapping. The added "M"s allow for bold and for other machines' fonts. */
export function textBlockSize(
  world: WorldBox,
  text: string,
  size: number,
  font?: string,
): Size & { leftMargin: number; rightMargin: number } {
  const fontSize = fontSizeOf({ size, pageExtents: world });
  const lines = `${text.replace(" ", "M")}M`.split(lineBreak);
  const widths = lines.map((line) => measureText(line, fontAttributes({ font }, fontSize)).width || 10);
  return {
    width: Math.max(...widths),
    height: lines.length * fontSize + fontSize / 2,
    leftMargin: fontSize / 2,
    rightMargin: fontSize / 2,
  };
}
