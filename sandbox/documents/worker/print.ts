import { type Box, boundsOf, type Line, POINTS_PER_INCH, scaleBox } from "../model.ts";
import type { Page } from "./page.ts";
import { paint, type Raster, rasterOf } from "./render.ts";

/** A line of print is then 4 to 40 pixels high. */
export const PRINT_DPI = 72;

/** Pixels of a row that are looked at together: about one word. */
const SPAN = 32;

interface Look {
  dpi: number;
  /** Between neighboring pixels, of 765. */
  minContrast: number;
}

/** At the second, also letters of headings are 4 to 40 pixels high. */
const LOOKS: Look[] = [
  { dpi: PRINT_DPI, minContrast: 75 },
  { dpi: PRINT_DPI / 3, minContrast: 150 },
];

/** In one row of a word: the least edges, which are those of its strokes, and how many differ from the row above. */
const [MIN_EDGES, MIN_CHANGED] = [5, 3];

/** Pixels. */
const [MIN_HEIGHT, MAX_HEIGHT] = [4, 40];

/** A difference that nobody sees, of 765. */
const FAINT = 12;

/** Pixels around print, for the ends of words. */
const MARGIN = 24;

/** Around what looks like print beside `known` lines, across or down, in points. Lines, boxes and curves don't. */
export async function findPrint(page: Page, known: Line[] = []): Promise<Box | undefined> {
  const parts: Box[] = [];
  const { left, top } = page.origin ?? { left: 0, top: 0 };
  for (const { dpi, minContrast } of LOOKS) {
    const raster = await rasterOf(page, { dpi });
    for (const { box } of known.flatMap(({ words }) => words))
      paint(raster, page, { ...box, left: box.left - left, top: box.top - top }, "#ffffff");
    const part = findPrintIn(raster, minContrast);
    if (part) parts.push(part);
  }
  return parts.length ? boundsOf(parts) : undefined;
}

function findPrintIn({ data, width, height, dpi }: Raster, minContrast: number): Box | undefined {
  const light = new Uint16Array(width * height);
  for (let pixel = 0; pixel < light.length; pixel++)
    light[pixel] = (data[pixel * 4] ?? 0) + (data[pixel * 4 + 1] ?? 0) + (data[pixel * 4 + 2] ?? 0);
  const across = findRuns(light, minContrast, [width, 1], [height, width]);
  const down = findRuns(light, minContrast, [height, width], [width, 1]).map(
    ({ left, top, width, height }) => ({
      left: top,
      top: left,
      width: height,
      height: width,
    }),
  );
  const runs = [...across, ...down];
  if (!runs.length) return undefined;
  const box = boundsOf(runs);
  const withMargin = {
    left: box.left - MARGIN,
    top: box.top - MARGIN,
    width: box.width + 2 * MARGIN,
    height: box.height + 2 * MARGIN,
  };
  return scaleBox(withMargin, POINTS_PER_INCH / dpi);
}

/** Whether the middle of a box, in points, has more than one color. Its edges may touch what lies beside it. */
export function hasInk({ data, width, height, dpi }: Raster, box: Box): boolean {
  const scaled = scaleBox(box, dpi / POINTS_PER_INCH);
  const edge = Math.min(scaled.width, scaled.height) / 4;
  const [left, top] = [
    Math.max(0, Math.floor(scaled.left + edge)),
    Math.max(0, Math.floor(scaled.top + edge)),
  ];
  const right = Math.min(width, Math.ceil(scaled.left + scaled.width - edge));
  const bottom = Math.min(height, Math.ceil(scaled.top + scaled.height - edge));
  const lightAt = (x: number, y: number) => {
    const at = 4 * (y * width + x);
    return (data[at] ?? 0) + (data[at + 1] ?? 0) + (data[at + 2] ?? 0);
  };
  const first = lightAt(left, top);
  for (let y = top; y < bottom; y++)
    for (let x = left; x < right; x++) if (Math.abs(lightAt(x, y) - first) > FAINT) return true;
  return false;
}

/** @param light is read in rows. Their pixels, and the rows, are so many, and lie so far apart */
function findRuns(
  light: Uint16Array,
  minContrast: number,
  [length, step]: [number, number],
  [rows, rowStep]: [number, number],
): Box[] {
  const runs: Box[] = [];
  for (let left = 0; left < length - 1; left += SPAN / 2) {
    const width = Math.min(length - 1 - left, SPAN);
    let [before, height, changed] = [0, 0, 0];
    for (let row = 0; row <= rows; row++) {
      let edges = 0;
      for (let at = 0; row < rows && at < width; at++) {
        const pixel = (left + at) * step + row * rowStep;
        if (Math.abs((light[pixel] ?? 0) - (light[pixel + step] ?? 0)) > minContrast) edges |= 1 << at;
      }
      if (countBits(edges) >= MIN_EDGES) {
        height++;
        if (countBits(edges ^ before) >= MIN_CHANGED) changed++;
      } else {
        if (changed >= MIN_HEIGHT && height <= MAX_HEIGHT)
          runs.push({ left, top: row - height, width, height });
        height = changed = 0;
      }
      before = edges;
    }
  }
  return runs;
}

function countBits(bits: number): number {
  let count = 0;
  for (let rest = bits; rest; rest &= rest - 1) count++;
  return count;
}
