import { uprightBitmap } from "#base/file";

/** Hands over a canvas, draws a picture on it, or with neither empties it. */
export interface PictureCall {
  id: number;
  canvas?: OffscreenCanvas;
  drawing?: Drawing;
}

interface Drawing {
  serial: number;
  /** A text is an image file in base64. */
  picture: string | ImageBitmap;
  /** The greatest width. */
  pixels: number;
}

/** The answer to a drawing that no later call has overtaken. */
export interface PictureAnswer {
  serial: number;
  isDrawn: boolean;
}

const targets = new Map<number, { context: ImageBitmapRenderingContext; latest?: Drawing }>();

addEventListener("message", async ({ data: { id, canvas, drawing } }: MessageEvent<PictureCall>) => {
  // Firefox gives a transferred canvas's context only once.
  const context = canvas?.getContext("bitmaprenderer");
  if (context) return targets.set(id, { context });
  const target = targets.get(id);
  if (!target) return;
  target.latest = drawing;
  // The last frame stays in memory until another one is shown.
  if (!drawing) return show(target.context, null);
  const bitmap = await decode(drawing).catch(() => undefined);
  if (target.latest !== drawing) return bitmap?.close();
  if (bitmap) show(target.context, bitmap);
  postMessage({ serial: drawing.serial, isDrawn: bitmap !== undefined } satisfies PictureAnswer);
});

/** The bitmap becomes the canvas's content without being copied. */
function show(context: ImageBitmapRenderingContext, bitmap: ImageBitmap | null) {
  const { width, height } = bitmap ?? { width: 1, height: 1 };
  Object.assign(context.canvas, { width, height });
  context.transferFromImageBitmap(bitmap);
}

async function decode({ picture, pixels }: Drawing): Promise<ImageBitmap> {
  return typeof picture === "string"
    ? uprightBitmap(await narrow(await createImageBitmap(readBase64(picture)), pixels))
    : narrow(picture, pixels);
}

async function narrow(bitmap: ImageBitmap, pixels: number): Promise<ImageBitmap> {
  if (bitmap.width <= pixels) return bitmap;
  const resized = await createImageBitmap(bitmap, {
    resizeWidth: pixels,
    resizeHeight: Math.ceil((pixels * bitmap.height) / bitmap.width),
    // Bilinear scaling skips pixels from half the size on; the better kind takes more memory.
    resizeQuality: pixels < bitmap.width / 2 ? "medium" : "low",
  });
  bitmap.close();
  return resized;
}

function readBase64(text: string): Blob {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let position = 0; position < bytes.length; position++) bytes[position] = binary.charCodeAt(position);
  return new Blob([bytes]);
}
