/*
 * Turns a page into an encoded picture: draws its pixels at a limited size, paints redactions over
 * them, then adjusts and encodes the result with sharp. The resolution is passed on from the
 * raster to the file, since the limits may make it lower than requested. Sharp only collects the
 * steps, and runs them when `encode` asks for the buffer.
 */
import sharp, { type Sharp } from "sharp";
import {
  type Box,
  type PageImage,
  POINTS_PER_INCH,
  type Redaction,
  type RenderOptions,
  type Size,
} from "../model.ts";
import type { Page } from "./page.ts";

const DEFAULT_DPI = 200;
const MAX_PIXELS = 40_000_000;
const MAX_SIDE = 30_000;
const MAX_AUTO_PNG_BYTES = 600_000;
const MM_PER_INCH = 25.4;

export interface Raster extends Size {
  /** RGBA. */
  data: Uint8Array;
  dpi: number;
}

export async function renderPage(
  page: Page,
  options: RenderOptions,
  redactions: Redaction[] = [],
): Promise<PageImage> {
  const { image, dpi } = await drawPage(page, options, redactions);
  return encode(image, options, dpi);
}

export async function drawPage(
  page: Page,
  options: Omit<RenderOptions, "format">,
  redactions: Redaction[] = [],
): Promise<{ image: Sharp; dpi: number }> {
  const raster = await rasterOf(page, options);
  // Painted while pixels still match places on the page. Trimming and rotation would shift them.
  for (const { box, color } of redactions) paint(raster, page, box, color);
  const { data, width, height, dpi } = raster;
  const image = sharp(data, { raw: { width, height, channels: 4 } }).removeAlpha();
  if (options.despeckle) image.median(3);
  if (options.stretch) image.normalize({ lower: 0, upper: 100 });
  if (options.trim) image.trim({ threshold: 40, lineArt: true });
  if (options.rotation) image.rotate(options.rotation, { background: "#fff" });
  if (options.color === "bitonal") image.threshold(160);
  if (options.color && options.color !== "color") image.toColourspace("b-w");
  return { image, dpi };
}

export async function rasterOf(
  page: Page,
  { dpi, longerSide }: Omit<RenderOptions, "format">,
): Promise<Raster> {
  const longer = Math.max(page.width, page.height);
  const wanted = longerSide ? longerSide / longer : (dpi ?? page.dpi ?? DEFAULT_DPI) / POINTS_PER_INCH;
  // The strictest limit wins. A page of 7200 by 7200 points at 200 dpi would have 20,000 pixels a
  // side; the pixel limit lowers the scale to 0.878, so it gets 6325 a side and a dpi of 63.246.
  const scale = Math.min(wanted, Math.sqrt(MAX_PIXELS / (page.width * page.height)), MAX_SIDE / longer);
  const width = Math.max(1, Math.round(page.width * scale));
  const height = Math.max(1, Math.round(page.height * scale));
  const data = await page.pixels({ width, height });
  // Image files name at least one pixel per inch, also for a page of many kilometers.
  return { data, width, height, dpi: Math.max(1, Math.round(scale * POINTS_PER_INCH * 1000) / 1000) };
}

export function rgbOf(color = "#000000"): [red: number, green: number, blue: number] {
  // Needs six digits after the sign: "#ff8000" gives 255, 128 and 0.
  const value = Number.parseInt(color.slice(1, 7), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/** Replaces every pixel that the box touches. */
export function paint({ data, width, height }: Raster, page: Size, box: Box, color?: string): void {
  const pixel = Buffer.from([...rgbOf(color), 255]);
  // A view of the same bytes, so the fill changes the raster itself.
  const pixels = Buffer.from(data.buffer, data.byteOffset, data.byteLength);
  // Rounded outward, so that pixels covered in part are painted too. On a page 612 points and 1700
  // pixels wide, a box from 100 to 150 points covers columns 277 to 416.
  const left = Math.max(0, Math.floor((box.left * width) / page.width));
  const right = Math.min(width, Math.ceil(((box.left + box.width) * width) / page.width));
  const top = Math.max(0, Math.floor((box.top * height) / page.height));
  const bottom = Math.min(height, Math.ceil(((box.top + box.height) * height) / page.height));
  // For a box left of the page, `right` may be negative, which `fill` would reject in the first
  // row.
  if (left >= right) return;
  for (let row = top; row < bottom; row++)
    pixels.fill(pixel, (row * width + left) * 4, (row * width + right) * 4);
}

async function encode(image: Sharp, options: RenderOptions, dpi: number): Promise<PageImage> {
  const { format, color } = options;
  if (format === "auto") {
    // Encoding sets the output format on the image, so the PNG is made from a clone and the JPEG
    // starts afresh. A JPEG is tried only above the limit, and taken only if smaller.
    const png = await encode(image.clone(), { ...options, format: "png" }, dpi);
    if (png.bytes.length <= MAX_AUTO_PNG_BYTES) return png;
    const jpeg = await encode(image, { ...options, format: "jpeg" }, dpi);
    return jpeg.bytes.length < png.bytes.length ? jpeg : png;
  }
  if (format === "tiff") {
    // Sharp takes TIFF resolution in pixels per millimeter: 200 dpi is about 7.87.
    const resolution = { xres: dpi / MM_PER_INCH, yres: dpi / MM_PER_INCH };
    image.tiff(
      color === "bitonal"
        ? { ...resolution, compression: "ccittfax4", bitdepth: 1, miniswhite: true }
        : { ...resolution, compression: options.compression ?? "lzw" },
    );
  } else image.withDensity(dpi).toFormat(format, format === "jpeg" ? { quality: options.quality ?? 88 } : {});
  const { data, info } = await image.toBuffer({ resolveWithObject: true });
  return { bytes: data, mimeType: `image/${format}`, width: info.width, height: info.height, dpi };
}
