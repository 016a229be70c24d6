import type { Size } from "../model.ts";

/** A gray picture, one byte a pixel. */
export interface GrayImage extends Size {
  data: Uint8Array;
}

/** Inches, across and down. Strokes of letters are shorter, or thicker, also in large and light headings. */
const [MIN_WIDTH, MIN_HEIGHT, MAX_THICKNESS] = [0.5, 0.75, 0.025];

/** Inches. The sides of a box, which end at ruling, may be as short. */
const MIN_SIDE = 0.15;

/**
 * Inches. By chance, the strokes of a word may look like a short dashed line. The engine copes with finer dots, but not with the
 * rest of them.
 */
const [MIN_DASHED, MIN_GAP, MAX_GAP, MIN_PERIOD, MAX_PERIOD] = [1.5, 0.0075, 0.045, 0.03, 0.1];

/** Inches from the middle of a dashed line to paper. Small print reaches further. */
const DASH_REACH = 0.02;

/** The share of a line's dashes that have the usual gap between them, and nothing but paper above and below. */
const REGULAR = 0.7;

/** How much darker than the paper, of 255. */
const CONTRAST = 20;

/** Of a row of pixels. */
interface Dash {
  start: number;
  run: number;
}

export const median = (numbers: number[]) => [...numbers].sort((a, b) => a - b)[numbers.length >> 1] ?? 0;

/** The share of the lengths that are about the usual one. */
function regularity(lengths: number[]): number {
  const usual = median(lengths);
  const isUsual = (length: number) => Math.abs(length - usual) <= Math.max(1, usual / 8);
  return lengths.filter(isUsual).length / lengths.length;
}

const endOf = (dash?: Dash) => (dash ? dash.start + dash.run : 0);

/**
 * Takes the lines of tables and forms off a level picture, which the engine reads as letters or doesn't see past. Returns where
 * they were: 1 for each of their pixels.
 */
export function eraseRuling({ data, width, height }: GrayImage, dpi: number): Uint8Array {
  const ruling = new Uint8Array(data.length);
  const reach = Math.max(2, Math.ceil(MAX_THICKNESS * dpi));
  /** Rows of pixels that a line may take up beside its middle one. */
  const edge = Array.from({ length: reach }, (_, index) => index - (reach >> 1));
  // A buffer's own slice() shares its bytes.
  const page = Uint8Array.from(data);
  const at = (pixel: number) => page[pixel] ?? 0;

  /** Of rows of pixels. Their pixels, and the rows, are so many, and lie so far apart. */
  function erase(
    [length, step]: [number, number],
    [rows, rowStep]: [number, number],
    minLength: number,
  ): void {
    const picture = Uint8Array.from(data);
    const side = reach * rowStep;
    const isLine = (start: number, run: number) => {
      const isRuled = (end: number) => edge.some((distance) => ruling[end + distance * step]);
      const isSide = isRuled(start) && isRuled(start + (run - 1) * step);
      return run >= (isSide ? MIN_SIDE : minLength) * dpi;
    };
    for (let row = reach; row < rows - reach; row++) {
      let [run, thin, paper] = [0, 0, 0];
      let dashes: Dash[] = [];
      for (let index = 0, pixel = row * rowStep; index <= length; index++, pixel += step) {
        const ink = at(pixel) + CONTRAST;
        const beside = Math.min(at(pixel - side), at(pixel + side));
        // Print may touch a line, and other lines cross it.
        if (index < length && (ink < beside || ink < paper)) {
          run++;
          if (ink < beside) {
            thin++;
            paper = Math.max(paper, beside);
          }
        } else if (run > 0) {
          const start = index - run;
          if (thin >= run / 3 && isLine(pixel - run * step, run)) eraseLine(pixel - run * step, run, paper);
          if (start - endOf(dashes.at(-1)) > MAX_GAP * dpi) {
            eraseDashes(row, dashes);
            dashes = [];
          }
          dashes.push({ start, run });
          run = thin = paper = 0;
        }
      }
      eraseDashes(row, dashes);
    }

    function eraseDashes(row: number, dashes: Dash[]): void {
      if (endOf(dashes.at(-1)) - (dashes[0]?.start ?? 0) < MIN_DASHED * dpi) return;
      const periods = dashes.slice(1).map(({ start }, index) => start - (dashes[index]?.start ?? 0));
      const period = median(periods);
      if (period < MIN_PERIOD * dpi || period > MAX_PERIOD * dpi) return;
      const gaps = dashes.slice(1).map(({ start }, index) => start - endOf(dashes[index]));
      const usual = median(gaps);
      // Finer dots, some of which run together.
      if (usual < MIN_GAP * dpi) return;
      // In a row of small print, only the gaps are alike. Of a line's dashes, what crosses them joins some.
      if (regularity(gaps) < REGULAR || regularity(periods) < 0.5) return;
      const pixelsOf = ({ start, run }: Dash, margin: number) =>
        Array.from(
          { length: run + 2 * margin },
          (_, index) => row * rowStep + (start - margin + index) * step,
        );
      const dashReach = Math.ceil(DASH_REACH * dpi);
      const beside = dashReach * rowStep;
      // A stroke of a letter goes on into others. Thin ones are lighter than their feet: so much of the way to paper.
      const isAlone = (dash: Dash, share: number) => {
        const ink = at(row * rowStep + (dash.start + (dash.run >> 1)) * step);
        const near = pixelsOf(dash, usual >> 1).flatMap((pixel) => [at(pixel - beside), at(pixel + beside)]);
        const contrast = Math.min(...near) - ink;
        return contrast >= CONTRAST && (!share || contrast >= share * (median(near) - ink));
      };
      const isAcross = step === 1;
      const alone = dashes.map((dash) => isAlone(dash, isAcross ? 0.15 : 0));
      if (alone.filter(Boolean).length < REGULAR * dashes.length) return;
      // Print beside them may end in the same row, such as before the dots of a table of contents. Its feet are longer than dots.
      const usualRun = median(dashes.map(({ run }) => run));
      const isFoot = (dash: Dash) => isAcross && dash.run > usualRun + 1 && !isAlone(dash, 0.5);
      const feet = dashes.map((dash, index) => alone[index] && isFoot(dash));
      const isDashed = (index: number) =>
        !feet[index] && [index - 1, index, index + 1].filter((near) => alone[near] && !feet[near]).length > 1;
      // A column of equal letters looks dashed as well, but meets no other line.
      const meetsLine = (dash: Dash) => pixelsOf(dash, usual).some((pixel) => ruling[pixel]);
      if (!isAcross && !dashes.some(meetsLine)) return;
      for (const pixel of dashes.flatMap((dash) => pixelsOf(dash, 1))) ruling[pixel] = 1;
      for (const [index, dash] of dashes.entries()) {
        if (!isDashed(index)) continue;
        // All between the paper above and below is the dash. Its outer rows may be less regular.
        const rowsBeside = alone[index] ? dashReach - 1 : 1;
        for (const pixel of pixelsOf(dash, 1)) {
          const paper = Math.max(picture[pixel - side] ?? 0, picture[pixel + side] ?? 0);
          for (let distance = -rowsBeside; distance <= rowsBeside; distance++) {
            const near = pixel + distance * rowStep;
            data[near] = Math.max(paper, data[near] ?? 0);
          }
        }
      }
    }

    function eraseLine(start: number, run: number, paper: number): void {
      // With the corner where another line begins.
      const pixels = Array.from({ length: run + reach }, (_, index) => start + (index - (reach >> 1)) * step);
      // The engine copes with dotted lines, but not with the rest of their dots. On small scans, some of these run together.
      const isUneven = (pixel: number) => Math.abs(at(pixel) - at(pixel + 2 * step)) > 2 * CONTRAST;
      if (pixels.filter(isUneven).length > run / 4) return;
      // Where print lies on a lighter line, it stays, also if both are faint.
      const cores = pixels.map((pixel) =>
        Math.min(...edge.map((distance) => at(pixel + distance * rowStep))),
      );
      const usual = cores.sort((a, b) => a - b)[run >> 1] ?? 0;
      const darkest = usual - Math.min(3 * CONTRAST, paper - usual);
      for (const pixel of pixels) {
        ruling[pixel] = 1;
        // A line's edges are blurred. What crosses it stays whole.
        for (const near of [pixel - rowStep, pixel, pixel + rowStep])
          if (at(near) >= darkest)
            data[near] = Math.max(picture[near - side] ?? 0, at(near), picture[near + side] ?? 0);
      }
    }
  }
  erase([width, 1], [height, width], MIN_WIDTH);
  erase([height, width], [width, 1], MIN_HEIGHT);
  return ruling;
}
