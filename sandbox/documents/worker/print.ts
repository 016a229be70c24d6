import { findPrint as findPlaces } from "#pdf";
import { type Box, boundsOf, type Line, POINTS_PER_INCH, scaleBox } from "../model.ts";
import type { Page } from "./page.ts";
import { paint, type Raster, rasterOf } from "./render.ts";

/** A line of print is then 4 to 40 pixels high. */
export const PRINT_DPI = 72;

/** At the second, also letters of headings are 4 to 40 pixels high. */
const LOOKS = [
  { dpi: PRINT_DPI, minContrast: 75, minEdges: 5 },
  { dpi: PRINT_DPI / 3, minContrast: 150, minEdges: 5 },
];

/** A difference that nobody sees, of 765. */
const FAINT = 12;

/** Pixels around print, for the ends of words. */
const MARGIN = 24;

/** Around what looks like print beside `known` lines, across or down, in points. Lines, boxes and curves don't. */
export async function findPrint(page: Page, known: Line[] = []): Promise<Box | undefined> {
  const parts: Box[] = [];
  const { left, top } = page.origin ?? { left: 0, top: 0 };
  for (const look of LOOKS) {
    const raster = await rasterOf(page, look);
    for (const { box } of known.flatMap(({ words }) => words))
      paint(raster, page, { ...box, left: box.left - left, top: box.top - top }, "#ffffff");
    const { across, down } = findPlaces(raster, look);
    const places = [
      ...across,
      ...down.map((box) => ({ left: box.top, top: box.left, width: box.height, height: box.width })),
    ];
    if (!places.length) continue;
    const box = boundsOf(places);
    const withMargin = {
      left: box.left - MARGIN,
      top: box.top - MARGIN,
      width: box.width + 2 * MARGIN,
      height: box.height + 2 * MARGIN,
    };
    parts.push(scaleBox(withMargin, POINTS_PER_INCH / raster.dpi));
  }
  return parts.length ? boundsOf(parts) : undefined;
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
