import UTIF, { type IFD } from "utif2";

export interface TiffPage {
  /** Pixels. */
  width: number;
  height: number;
  /** Pixels per inch, across and down; undefined where the file doesn't say. */
  resolution?: { x: number; y: number };
  /** As in EXIF: 1 is upright, 2 to 4 mirror or turn by half, 5 to 8 also swap the sides. The sizes are those before. */
  orientation: number;
  /** @throws if the page's data is damaged */
  decode(): ImageData;
}

const tags = {
  width: "t256",
  height: "t257",
  orientation: "t274",
  xResolution: "t282",
  yResolution: "t283",
  unit: "t296",
};
const units = { none: 1, centimeter: 3 };

/** The pages of a TIFF, none if the file is something else. Only `decode` reads their pixels. */
export function readTiff(file: ArrayBuffer): TiffPage[] {
  const start = String.fromCharCode(...new Uint8Array(file.slice(0, 4)));
  if (start !== "II*\0" && start !== "MM\0*") return [];
  return UTIF.decode(file)
    .map((directory) => readPage(file, directory))
    .filter(({ width, height }) => width > 0 && height > 0);
}

function readPage(file: ArrayBuffer, directory: IFD): TiffPage {
  const number = (tag: string) => {
    const [numerator = 0, denominator = 1] = [directory[tag]].flat(2).map(Number);
    return numerator / denominator || 0;
  };
  const [width, height, unit] = [number(tags.width), number(tags.height), number(tags.unit)];
  const perInch = (tag: string) => number(tag) * (unit === units.centimeter ? 2.54 : 1);
  const [x, y] = [perInch(tags.xResolution), perInch(tags.yResolution)];
  return {
    width,
    height,
    resolution: x > 0 && y > 0 && unit !== units.none ? { x, y } : undefined,

    orientation: number(tags.orientation) || 1,
    decode() {
      // The library keeps the pixels in the directory that it is given.
      const decoded = { ...directory };
      UTIF.decodeImage(file, decoded);
      return new ImageData(new Uint8ClampedArray(UTIF.toRGBA8(decoded)), width, height);
    },
  };
}
