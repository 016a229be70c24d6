import type { Size } from "#viewer/services";
import { defaultResolution } from "./renderer.ts";

const a4WidthInInches = 8.27;
const inchesPerMeter = 39.37;
const png = 0x89504e47;
const pngResolution = 0x70485973;
const pngPixels = 0x49444154;
/** Segments of a JPEG: the last one before the pixels, and two that may tell the resolution. */
const [jpegPixels, jfif, exif] = [0xffda, 0xffe0, 0xffe1];
const [xResolution, resolutionUnit] = [282, 296];
const centimeters = { jfif: 2, exif: 3 };

/**
 * Pixels per inch. Cameras and screenshots name a nominal resolution or none; such an image is taken to be at most A4 wide.
 */
export function resolutionOf(file: ArrayBuffer, { width, height }: Size): number {
  const named = Math.round(readResolution(new DataView(file)));
  return named >= defaultResolution.x
    ? named
    : Math.max(defaultResolution.x, Math.round(Math.min(width, height) / a4WidthInInches));
}

/** 0 where the file doesn't say. */
function readResolution(file: DataView): number {
  try {
    return file.getUint32(0) === png ? resolutionOfPng(file) : resolutionOfJpeg(file);
  } catch (error) {
    // The file ends before its pixels, or is of another format.
    if (error instanceof RangeError) return 0;
    throw error;
  }
}

function resolutionOfPng(file: DataView): number {
  for (let chunk = 8; file.getUint32(chunk + 4) !== pngPixels; chunk += 12 + file.getUint32(chunk))
    if (file.getUint32(chunk + 4) === pngResolution) return file.getUint32(chunk + 8) / inchesPerMeter;
  return 0;
}

function resolutionOfJpeg(file: DataView): number {
  let resolution = 0;
  for (let segment = 2; ; segment += 2 + file.getUint16(segment + 2)) {
    const type = file.getUint16(segment);
    if (type < 0xff00 || type === jpegPixels) return resolution;
    if (type === jfif) {
      const unit = file.getUint8(segment + 11);
      if (unit > 0) resolution = file.getUint16(segment + 12) * (unit === centimeters.jfif ? 2.54 : 1);
    }
    if (type === exif) return resolutionInExif(file, segment + 10) || resolution;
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
    if (short(entry) === resolutionUnit && short(entry + 8) === centimeters.exif) scale = 2.54;
  }
  return resolution * scale || 0;
}
