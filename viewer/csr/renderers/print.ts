/** Pixels of a row that are looked at together: about one word. */
const span = 32;
/** In one row of a word: the least edges, which are those of its strokes, and how many differ from the row above. */
const [minEdges, minChanged] = [7, 3];
/** Pixels. */
const [minHeight, maxHeight] = [4, 40];

interface Look {
  /** Pixels for each point. */
  scale: number;
  /** Between neighboring pixels, of 765. */
  minContrast: number;
  /** Places with print, each about a word. A letterhead's logo has less. */
  minPrint: number;
}

/** The second is for the large letters of headings. */
export const printLooks: Look[] = [
  { scale: 1, minContrast: 75, minPrint: 12 },
  { scale: 1 / 3, minContrast: 150, minPrint: 4 },
];

/**
 * Whether a picture shows more than a few words, across or down. Lines, boxes and curves don't count.
 * @param pixels have four bytes each
 */
export function showsPrint(
  { pixels, width, height }: { pixels: Uint8ClampedArray; width: number; height: number },
  { minContrast, minPrint }: Look,
): boolean {
  const light = new Uint16Array(width * height);
  for (let pixel = 0; pixel < light.length; pixel++)
    light[pixel] =
      (pixels[pixel * 4] as number) + (pixels[pixel * 4 + 1] as number) + (pixels[pixel * 4 + 2] as number);
  return (
    countPrint(light, minContrast, { length: width, step: 1 }, { length: height, step: width }) >= minPrint ||
    countPrint(light, minContrast, { length: height, step: width }, { length: width, step: 1 }) >= minPrint
  );
}

interface Direction {
  /** Pixels. */
  length: number;
  /** From one to the next. */
  step: number;
}

function countPrint(light: Uint16Array, minContrast: number, across: Direction, down: Direction): number {
  let found = 0;
  for (let start = 0; start < across.length - 1; start += span / 2) {
    const width = Math.min(across.length - 1 - start, span);
    let [before, height, changed] = [0, 0, 0];
    for (let row = 0; row <= down.length; row++) {
      const first = start * across.step + row * down.step;
      const edges = row < down.length ? edgesIn(light, minContrast, first, width, across.step) : 0;
      if (countBits(edges) >= minEdges) {
        height++;
        if (countBits(edges ^ before) >= minChanged) changed++;
      } else {
        if (changed >= minHeight && height <= maxHeight) found++;
        height = changed = 0;
      }
      before = edges;
    }
  }
  return found;
}

/** A bit for each pixel that differs from the next. */
function edgesIn(
  light: Uint16Array,
  minContrast: number,
  first: number,
  width: number,
  step: number,
): number {
  let edges = 0;
  for (let at = 0, pixel = first; at < width; at++, pixel += step)
    if (Math.abs((light[pixel] as number) - (light[pixel + step] as number)) > minContrast) edges |= 1 << at;
  return edges;
}

function countBits(bits: number): number {
  let count = 0;
  for (let rest = bits; rest; rest &= rest - 1) count++;
  return count;
}
