/** Image corrections on RGBA pixels. Those without a result change the pixels in place. */
import type { Rectangle } from "../api/input.ts";

export interface Pixels {
  data: Uint8ClampedArray;
  width: number;
  height: number;
}

/** Darker than this is ink. */
const inkThreshold = 128;

export const toGrayscale = (pixels: Pixels) => mapGray(pixels, (gray) => gray);

export const toBlackAndWhite = (pixels: Pixels) => mapGray(pixels, (gray) => (gray < inkThreshold ? 0 : 255));

/** `percent` from -100 to 100. */
export const brighten = (pixels: Pixels, percent: number) =>
  mapChannels(pixels, (value) => value + percent * 2.55);

/** `percent` from -100, which leaves plain gray, to 100, which doubles all differences. */
export const changeContrast = (pixels: Pixels, percent: number) =>
  mapChannels(pixels, (value) => 128 + (value - 128) * (1 + percent / 100));

/** Whitens single pixels of ink. Two may be a decimal point. */
export function despeckle(pixels: Pixels): void {
  const { width, height } = pixels;
  const ink = inkMask(pixels);
  for (let y = 1; y < height - 1; y++) {
    for (let x = 1; x < width - 1; x++) {
      const index = y * width + x;
      if (!ink[index]) continue;
      let count = 0;
      for (const row of [index - width, index, index + width])
        count += (ink[row - 1] ?? 0) + (ink[row] ?? 0) + (ink[row + 1] ?? 0);
      if (count === 1) whiten(pixels, index);
    }
  }
}

/** Whitens horizontal and vertical runs of ink that are longer than a tenth of the page's width. */
export function removeLines(pixels: Pixels): void {
  const { width, height } = pixels;
  const ink = inkMask(pixels);
  const scan = (first: number, step: number, length: number) => {
    let run = 0;
    for (let at = 0; at <= length; at++) {
      if (at < length && ink[first + at * step]) {
        run++;
        continue;
      }
      if (run > width / 10) for (; run > 0; run--) whiten(pixels, first + (at - run) * step);
      run = 0;
    }
  };
  for (let y = 0; y < height; y++) scan(y * width, 1, width);
  for (let x = 0; x < width; x++) scan(x, width, height);
}

/** The clockwise angle of the text lines in degrees, up to 10: the one at which rows of ink are sharpest. */
export function findSkew(pixels: Pixels): number {
  const { width, height } = pixels;
  const inked: number[] = [];
  inkMask(pixels).forEach((isInk, index) => {
    if (isInk) inked.push(index);
  });
  const stride = Math.ceil(inked.length / 50_000);
  const sharpness = (degrees: number) => {
    const slope = Math.tan((degrees * Math.PI) / 180);
    const rows = new Uint32Array(height + 2 * width);
    for (let at = 0; at < inked.length; at += stride) {
      const index = inked[at] ?? 0;
      const row = Math.round(Math.floor(index / width) - (index % width) * slope) + width;
      rows[row] = (rows[row] ?? 0) + 1;
    }
    return rows.reduce((sum, count) => sum + count * count, 0);
  };
  let best = { degrees: 0, sharpness: sharpness(0) };
  for (let tenths = -100; tenths <= 100; tenths++) {
    const candidate = { degrees: tenths / 10, sharpness: sharpness(tenths / 10) };
    if (candidate.sharpness > best.sharpness) best = candidate;
  }
  return best.degrees;
}

/** The part that holds ink; for a blank image, all of it. */
export const findContent = (pixels: Pixels): Rectangle => trimMargins(pixels, (inkShare) => inkShare === 0);

/** The sheet without the dark margins that a scanner leaves around it. */
export const findSheet = (pixels: Pixels): Rectangle => trimMargins(pixels, (inkShare) => inkShare > 0.8);

function trimMargins(pixels: Pixels, isMargin: (inkShare: number) => boolean): Rectangle {
  const { width, height } = pixels;
  const [columns, rows] = [new Uint32Array(width), new Uint32Array(height)];
  inkMask(pixels).forEach((isInk, index) => {
    const [x, y] = [index % width, Math.floor(index / width)];
    columns[x] = (columns[x] ?? 0) + isInk;
    rows[y] = (rows[y] ?? 0) + isInk;
  });
  const kept = (counts: Uint32Array, across: number) => {
    const isKept = (count: number) => !isMargin(count / across);
    const start = counts.findIndex(isKept);
    return start < 0
      ? ([0, counts.length] as const)
      : ([start, counts.findLastIndex(isKept) + 1 - start] as const);
  };
  const [[left, keptWidth], [top, keptHeight]] = [kept(columns, height), kept(rows, width)];
  return { left, top, width: keptWidth, height: keptHeight };
}

function grayAt({ data }: Pixels, index: number): number {
  const at = index * 4;
  return 0.299 * (data[at] ?? 0) + 0.587 * (data[at + 1] ?? 0) + 0.114 * (data[at + 2] ?? 0);
}

const inkMask = (pixels: Pixels) =>
  new Uint8Array(pixels.width * pixels.height).map((_, index) =>
    Number(grayAt(pixels, index) < inkThreshold),
  );

function whiten({ data }: Pixels, index: number): void {
  data.fill(255, index * 4, index * 4 + 3);
}

function mapGray(pixels: Pixels, map: (gray: number) => number): void {
  const { data } = pixels;
  for (let at = 0; at < data.length; at += 4)
    data[at] = data[at + 1] = data[at + 2] = map(grayAt(pixels, at / 4));
}

function mapChannels({ data }: Pixels, map: (value: number) => number): void {
  for (let at = 0; at < data.length; at++) if (at % 4 !== 3) data[at] = map(data[at] ?? 0);
}
