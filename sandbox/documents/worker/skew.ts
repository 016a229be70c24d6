import type { GrayImage } from "./ruling.ts";

/** Degrees. */
const [MAX_SKEW, STEP] = [10, 0.05];

/** How much darker than what lies below the bottoms of letters and lines are, of 255. */
const CONTRAST = 40;

/** Inches between the columns of pixels that are looked at. */
const GAP = 0.04;

/** How many times the pairs a turned picture must have. The few letters of a short text may fit by chance. */
const CLEARLY = 1.3;

/** Degrees, clockwise, that put the lines of a page level. */
export function findSkew({ data, width, height }: GrayImage, dpi: number): number {
  const bottoms: { x: number; y: number }[] = [];
  for (let x = 0; x < width; x += Math.round(GAP * dpi)) {
    let isInk = false;
    for (let y = 1; y < height - 2; y++) {
      const at = (row: number) => data[row * width + x] ?? 0;
      const isBottom = at(y + 1) + at(y + 2) - at(y) - at(y - 1) > 2 * CONTRAST;
      if (isBottom && !isInk) bottoms.push({ x, y });
      isInk = isBottom;
    }
  }
  /** How many pairs of bottoms share a row once the picture is turned. */
  const countPairs = (angle: number) => {
    const slope = Math.tan((angle * Math.PI) / 180);
    const rows = new Uint32Array(height + width);
    let pairs = 0;
    for (const { x, y } of bottoms) {
      const row = Math.round((y + slope * x + width) / 2);
      const count = rows[row] ?? 0;
      pairs += count;
      rows[row] = count + 1;
    }
    return pairs;
  };
  let best = { angle: 0, pairs: CLEARLY * countPairs(0) };
  for (let angle = -MAX_SKEW; angle <= MAX_SKEW; angle += STEP) {
    const pairs = countPairs(angle);
    if (pairs > best.pairs) best = { angle, pairs };
  }
  return best.angle;
}
