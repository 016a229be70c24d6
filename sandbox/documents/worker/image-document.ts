import sharp, { type Metadata } from "sharp";
import UTIF, { type IFD } from "utif2";
import { DocumentError, POINTS_PER_INCH } from "../model.ts";
import type { OpenDocument, Page } from "./page.ts";

const SCREEN_DPI = 96;
const A4_WIDTH_INCHES = 8.27;

/** Each page of a TIFF, and the first frame of other images. */
export async function openImage(bytes: Uint8Array): Promise<OpenDocument> {
  const { format, pages: count = 1 } = await sharp(bytes).metadata().catch(reportDamage);
  const directories = format === "tiff" ? UTIF.decode(new Uint8Array(bytes).buffer) : [];
  const pages: Page[] = [];
  for (let page = 0; page < (format === "tiff" ? count : 1); page++) {
    const image = () => sharp(bytes, { page, autoOrient: true, failOn: "error" });
    const metadata = await image().metadata().catch(reportDamage);
    const dpi = resolutionOf(metadata);
    pages.push({
      width: (metadata.autoOrient.width * POINTS_PER_INCH) / dpi,
      height: (metadata.autoOrient.height * pixelAspect(directories[page]) * POINTS_PER_INCH) / dpi,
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

/** Height by width of a pixel. Faxes have oblong ones, which sharp doesn't report. */
function pixelAspect({ t282: across, t283: down }: IFD = {}): number {
  const [x = 0, xUnit = 1, y = 0, yUnit = 1] = [across, down].flat(3).map(Number);
  const aspect = x / xUnit / (y / yUnit);
  return aspect > 0 && Number.isFinite(aspect) ? aspect : 1;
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
