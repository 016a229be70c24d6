import { drawUpright, readTiff, type TiffPage } from "#base/tiff";
import type { Size } from "#viewer/services";
import { damagedFile, defaultResolution } from "./renderer.ts";
import { serveRenderer } from "./serve.ts";

// The decoder looks for a color converter on `window` when it meets CMYK.
Object.assign(globalThis, { window: globalThis });

function sizeOf({ width, height, orientation, resolution = defaultResolution }: TiffPage): Size {
  const [across, down] = [(width * 72) / resolution.x, (height * 72) / resolution.y];
  return orientation > 4 ? { width: down, height: across } : { width: across, height: down };
}

/** The last page that was decoded, which takes long, and which each zoom draws again. */
let decoded: { image: TiffPage; bitmap: ImageBitmap } | undefined;

async function decode(image: TiffPage): Promise<ImageBitmap> {
  if (decoded?.image !== image) {
    decoded?.bitmap.close();
    decoded = undefined;
    decoded = { image, bitmap: await createImageBitmap(image.decode()) };
  }
  return decoded.bitmap;
}

async function draw(image: TiffPage, scale: number): Promise<ImageBitmap> {
  const size = sizeOf(image);
  const ownScale = Math.max(image.width, image.height) / Math.max(size.width, size.height);
  const [width = 1, height = 1] = [size.width, size.height].map((side) =>
    Math.ceil(side * Math.min(scale, ownScale)),
  );
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("clientSideRenderingTooLarge");
  drawUpright(context, await decode(image), image.orientation);
  return canvas.transferToImageBitmap();
}

serveRenderer((file) => {
  const images = readTiff(file);
  return {
    pages: images.map(sizeOf),
    render: (index, scale) =>
      images[index] ? draw(images[index], scale) : Promise.reject(new Error(damagedFile)),
  };
});
