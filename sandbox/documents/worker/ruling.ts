import type { Size } from "../model.ts";

/** A gray picture, one byte a pixel. */
export interface GrayImage extends Size {
  data: Uint8Array;
}

/** Inches. Strokes of letters are shorter, or thicker. */
const [MIN_LENGTH, MAX_THICKNESS] = [0.4, 0.025];

/** How much darker than the paper, of 255. */
const CONTRAST = 20;

/**
 * Takes the lines of tables and forms off a picture, which the engine reads as letters or doesn't see past. Returns where they
 * were: 1 for each of their pixels.
 */
export function eraseRuling({ data, width, height }: GrayImage, dpi: number): Uint8Array {
  const ruling = new Uint8Array(data.length);
  const reach = Math.max(2, Math.ceil(MAX_THICKNESS * dpi));
  const minLength = MIN_LENGTH * dpi;

  /** Of rows of pixels. Their pixels, and the rows, are so many, and lie so far apart. */
  function find([length, step]: [number, number], [rows, rowStep]: [number, number]): void {
    const side = reach * rowStep;
    for (let row = reach; row < rows - reach; row++) {
      let [run, thin, darkest] = [0, 0, 0];
      for (let at = 0, pixel = row * rowStep; at <= length; at++, pixel += step) {
        const ink = (data[pixel] ?? 0) + CONTRAST;
        const [isBefore, isAfter] = [ink < (data[pixel - side] ?? 0), ink < (data[pixel + side] ?? 0)];
        // Print may touch a line, and other lines cross it.
        if (at < length && (isBefore || isAfter || (run > 0 && ink < darkest + 2 * CONTRAST))) {
          darkest = run > 0 ? Math.min(darkest, ink) : ink;
          run++;
          if (isBefore && isAfter) thin++;
        } else if (run > 0) {
          if (run >= minLength && thin >= run / 2)
            for (let back = 1; back <= run; back++) ruling[pixel - back * step] = 1;
          run = thin = 0;
        }
      }
    }
  }
  find([width, 1], [height, width]);
  find([height, width], [width, 1]);
  const paper = data.slice();
  for (let pixel = ruling.indexOf(1); pixel >= 0; pixel = ruling.indexOf(1, pixel + 1)) {
    // A line's edges are blurred.
    for (const near of [pixel - width, pixel - 1, pixel, pixel + 1, pixel + width])
      data[near] = Math.max(
        paper[near - reach] ?? 0,
        paper[near + reach] ?? 0,
        paper[near - reach * width] ?? 0,
        paper[near + reach * width] ?? 0,
      );
  }
  return ruling;
}
