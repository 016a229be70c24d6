import UTIF, { type IFD } from "utif2";

export interface TiffPage {
  /** Pixels. */
  width: number;
  height: number;
  /** Pixels per inch, across and down; undefined where the file doesn't say. */
  resolution?: { x: number; y: number };
  /** As in EXIF: 1 is upright, 2 to 4 mirror or turn by half, 5 to 8 also swap the sides. The sizes are those before. */
  orientation: number;
  /** @throws if the page's data is damaged, or encoded in a way that can't be read */
  decode(): ImageData;
}

const tags = {
  width: "t256",
  height: "t257",
  bitsPerSample: "t258",
  compression: "t259",
  photometric: "t262",
  orientation: "t274",
  samplesPerPixel: "t277",
  xResolution: "t282",
  yResolution: "t283",
  planarConfiguration: "t284",
  unit: "t296",
};
const units = { none: 1, centimeter: 3 };
const colorModels = { whiteIsZero: 0, blackIsZero: 1, rgb: 2, palette: 3, cmyk: 5, yCbCr: 6 };
const [jpeg, separatePlanes] = [7, 2];
/** None, the fax codes, LZW, JPEG, Deflate and PackBits. */
const compressions = [1, 2, 3, 4, 5, 6, jpeg, 8, 32773, 32946];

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
    decode: () => new ImageData(decodePixels(file, directory), width, height),
  };
}

/** Where the library meets an encoding that it doesn't know, it gives wrong pixels and no error. */
function decodePixels(file: ArrayBuffer, directory: IFD): Uint8ClampedArray<ArrayBuffer> {
  const first = (tag: string, fallback: number) => Number([directory[tag]].flat()[0] ?? fallback);
  const [compression, model] = [first(tags.compression, 1), first(tags.photometric, colorModels.whiteIsZero)];
  const hasPlanes =
    first(tags.planarConfiguration, 1) === separatePlanes && first(tags.samplesPerPixel, 1) > 1;
  const isKnown = compressions.includes(compression) && Object.values(colorModels).includes(model);
  if (!isKnown || hasPlanes || (compression === jpeg && model === colorModels.cmyk))
    throw new Error("The TIFF's compression or color model is not supported.");

  // The library keeps the pixels in the directory that it is given.
  const decoded = { ...directory };
  let isInverted = false;
  if (compression === jpeg && model <= colorModels.blackIsZero) {
    // Its JPEG decoder gives RGB for gray too.
    decoded[tags.photometric] = [colorModels.rgb];
    decoded[tags.samplesPerPixel] = [3];
    isInverted = model === colorModels.whiteIsZero;
  } else if (model === colorModels.blackIsZero && first(tags.bitsPerSample, 1) === 4) {
    // It reads four bits of gray only the other way round.
    decoded[tags.photometric] = [colorModels.whiteIsZero];
    isInverted = true;
  }
  UTIF.decodeImage(file, decoded);
  const pixels = new Uint8ClampedArray(UTIF.toRGBA8(decoded));
  return isInverted ? pixels.map((value, position) => (position % 4 === 3 ? value : 255 - value)) : pixels;
}
