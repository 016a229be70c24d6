import sharp, { type Metadata } from "sharp";
import { DocumentError, POINTS_PER_INCH } from "../model.ts";
import type { OpenDocument, Page } from "./page.ts";
import { pixelAspects } from "./tiff.ts";

const SCREEN_DPI = 96;
const A4_WIDTH_INCHES = 8.27;

/** Each page of a TIFF, and the first frame of other images. */
export async function openImage(bytes: Uint8Array): Promise<OpenDocument> {
  const { format, pages: count = 1 } = await sharp(bytes).metadata().catch(reportDamage);
  const aspects = format === "tiff" ? pixelAspects(bytes, count) : [];
  const pages: Page[] = [];
  for (let page = 0; page < (format === "tiff" ? count : 1); page++) {
    const image = () => sharp(bytes, { page, autoOrient: true, failOn: "error" });
    const metadata = await image().metadata().catch(reportDamage);
    const dpi = resolutionOf(metadata);
    pages.push({
      width: (metadata.autoOrient.width * POINTS_PER_INCH) / dpi,
      height: (metadata.autoOrient.height * (aspects[page] ?? 1) * POINTS_PER_INCH) / dpi,
      dpi,
      pixels: (size) =>
        image()
          .flatten({ background: "#fff" })
          .resize({ ...size, fit: "fill" })
          .toColourspace("srgb")
          .ensureAlpha()
          .raw()
          .toBuffer()
          .catch(reportDamage),
      ownText: () => ({ lines: [], isScan: true, hidden: [] }),
    });
  }
  return { format: format as OpenDocument["format"], pages };
}

/** Cameras and screenshots name a nominal resolution or none; such an image is taken to be at most A4 wide. */
function resolutionOf({ density = 0, width, height }: Metadata): number {
  return density >= SCREEN_DPI
    ? density
    : Math.max(SCREEN_DPI, Math.round(Math.min(width, height) / A4_WIDTH_INCHES));
}

export function reportDamage({ message }: Error): never {
  throw new DocumentError(`The image could not be read: ${message.split("\n")[0]}`);
}
