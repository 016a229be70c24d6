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

/** Such places one after the other, which overlap. A logo's lines are shorter. */
const minLine = 8;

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
  const [across, down] = [
    { length: width, step: 1 },
    { length: height, step: width },
  ];
  return [findPrint(light, minContrast, across, down), findPrint(light, minContrast, down, across)].some(
    ({ count, longestLine }) => count >= minPrint || longestLine >= minLine,
  );
}

interface Direction {
  /** Pixels. */
  length: number;
  /** From one to the next. */
  step: number;
}

interface Place {
  top: number;
  bottom: number;
  /** Places of its line up to here. */
  line: number;
}

function findPrint(light: Uint16Array, minContrast: number, across: Direction, down: Direction) {
  let [count, longestLine] = [0, 0];
  let before: Place[] = [];
  for (let start = 0; start < across.length - 1; start += span / 2) {
    const places: Place[] = [];
    const width = Math.min(across.length - 1 - start, span);
    let [edgesAbove, height, changed] = [0, 0, 0];
    for (let row = 0; row <= down.length; row++) {
      const first = start * across.step + row * down.step;
      const edges = row < down.length ? edgesIn(light, minContrast, first, width, across.step) : 0;
      if (countBits(edges) >= minEdges) {
        height++;
        if (countBits(edges ^ edgesAbove) >= minChanged) changed++;
      } else {
        if (changed >= minHeight && height <= maxHeight) {
          const [top, bottom] = [row - height, row];
          const previous = before.filter((place) => place.top < bottom && place.bottom > top);
          places.push({ top, bottom, line: 1 + Math.max(0, ...previous.map(({ line }) => line)) });
        }
        height = changed = 0;
      }
      edgesAbove = edges;
    }
    count += places.length;
    longestLine = Math.max(longestLine, ...places.map(({ line }) => line));
    before = places;
  }
  return { count, longestLine };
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
