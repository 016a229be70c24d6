import type { Size } from "#viewer/services";
import { defaultResolution } from "./renderer.ts";

const a4WidthInInches = 8.27;
const inchesPerMeter = 39.37;
const [xResolution, resolutionUnit] = [282, 296];
const centimeters = 3;
/** In pixels per inch, by a JPEG's units: none, inches and centimeters. */
const jpegUnits = [0, 1, 2.54];
/** Bytes in which a file tells it. */
const headLength = 65_536;

/**
 * Pixels per inch. Cameras and screenshots name a nominal resolution or none; such an image is taken to be at most A4 wide.
 */
export function resolutionOf(file: ArrayBuffer, { width, height }: Size): number {
  const named = Math.round(readResolution(file.slice(0, headLength)));
  return named >= defaultResolution.x
    ? named
    : Math.max(defaultResolution.x, Math.round(Math.min(width, height) / a4WidthInInches));
}

/** 0 where the file doesn't say. */
function readResolution(head: ArrayBuffer): number {
  const view = new DataView(head);
  const text = new TextDecoder("latin1").decode(head);
  const readAfter = (name: string, read: (start: number) => number) =>
    text.includes(name) ? read(text.indexOf(name) + name.length) : 0;
  try {
    return (
      readAfter("pHYs", (start) => view.getUint32(start) / inchesPerMeter) ||
      readAfter("Exif\0\0", (start) => resolutionInExif(view, start)) ||
      readAfter("JFIF\0", (start) => view.getUint16(start + 3) * (jpegUnits[view.getUint8(start + 2)] ?? 0))
    );
  } catch (error) {
    // The file is damaged.
    if (error instanceof RangeError) return 0;
    throw error;
  }
}

/** @param start of what has the form of a TIFF without pixels */
function resolutionInExif(file: DataView, start: number): number {
  const isLittleEndian = file.getUint8(start) === 0x49;
  const long = (at: number) => file.getUint32(start + at, isLittleEndian);
  const short = (at: number) => file.getUint16(start + at, isLittleEndian);
  const directory = long(4);
  let [resolution, scale] = [0, 1];
  for (let entry = directory + 2; entry < directory + 2 + 12 * short(directory); entry += 12) {
    if (short(entry) === xResolution) resolution = long(long(entry + 8)) / long(long(entry + 8) + 4);
    if (short(entry) === resolutionUnit && short(entry + 8) === centimeters) scale = 2.54;
  }
  return resolution * scale || 0;
}
