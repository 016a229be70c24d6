import type { Size } from "./engine.ts";
import type { Box } from "./lines.ts";

/** Pixels of a row that are looked at together: about one word. The next ones begin in the middle of these. */
const span = 32;
/** In one row of a word, how many of its edges differ from the row above. */
const minChanged = 3;
/** Pixels. */
const [minHeight, maxHeight] = [4, 40];

interface Look {
  /** Between neighboring pixels, of 765. */
  minContrast: number;
  /** In one row of a word: the least edges, which are those of its strokes. */
  minEdges: number;
}

/** Four bytes (RGBA) for each pixel. */
export interface Picture extends Size {
  data: Uint8Array | Uint8ClampedArray;
}

/**
 * The places of a picture, in pixels, that look like print, each about a word. They overlap those before them. Lines, boxes and
 * curves don't look so. Of print that runs down, `left` is from the top, and `top` from the left.
 */
export function findPrint({ data, width, height }: Picture, look: Look): { across: Box[]; down: Box[] } {
  const light = new Uint16Array(width * height);
  for (let pixel = 0, at = 0; pixel < light.length; pixel++, at += 4)
    light[pixel] = (data[at] as number) + (data[at + 1] as number) + (data[at + 2] as number);
  return {
    across: findRuns(light, look, [width, 1], [height, width]),
    down: findRuns(light, look, [height, width], [width, 1]),
  };
}

/** @param light is read in rows. Their pixels, and the rows, are so many, and lie so far apart */
function findRuns(
  light: Uint16Array,
  { minContrast, minEdges }: Look,
  [length, step]: [number, number],
  [rows, rowStep]: [number, number],
): Box[] {
  const runs: Box[] = [];
  for (let left = 0; left < length - 1; left += span / 2) {
    const width = Math.min(length - 1 - left, span);
    let [before, height, changed] = [0, 0, 0];
    for (let row = 0; row <= rows; row++) {
      let edges = 0;
      for (let at = 0, pixel = left * step + row * rowStep; row < rows && at < width; at++, pixel += step)
        if (Math.abs((light[pixel] as number) - (light[pixel + step] as number)) > minContrast)
          edges |= 1 << at;
      if (countBits(edges) >= minEdges) {
        height++;
        if (countBits(edges ^ before) >= minChanged) changed++;
      } else {
        if (changed >= minHeight && height <= maxHeight)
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
