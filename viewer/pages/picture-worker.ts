/** Hands over a canvas, draws a picture on it, or with neither empties it. */
export interface PictureCall {
  id: number;
  canvas?: OffscreenCanvas;
  drawing?: { serial: number; picture: string; pixels: number };
}

/** The answer to a drawing that no later call has overtaken. */
export interface PictureAnswer {
  serial: number;
  isDrawn: boolean;
}

const targets = new Map<number, { canvas: OffscreenCanvas; latest?: PictureCall["drawing"] }>();

addEventListener("message", async ({ data: { id, canvas, drawing } }: MessageEvent<PictureCall>) => {
  if (canvas) return targets.set(id, { canvas });
  const target = targets.get(id);
  if (!target) return;
  target.latest = drawing;
  // The last frame stays in memory until another one is drawn.
  if (!drawing) return resize(target.canvas, 1, 1)?.clearRect(0, 0, 1, 1);
  const bitmap = await decode(drawing.picture).catch(() => undefined);
  if (target.latest === drawing) {
    if (bitmap) draw(target.canvas, bitmap, Math.min(drawing.pixels, bitmap.width));
    postMessage({ serial: drawing.serial, isDrawn: bitmap !== undefined } satisfies PictureAnswer);
  }
  bitmap?.close();
});

async function decode(base64: string): Promise<ImageBitmap> {
  const binary = atob(base64);
  const bytes = new Uint8Array(binary.length);
  for (let position = 0; position < bytes.length; position++) bytes[position] = binary.charCodeAt(position);
  return createImageBitmap(new Blob([bytes]));
}

function draw(canvas: OffscreenCanvas, bitmap: ImageBitmap, width: number) {
  const height = Math.ceil((width * bitmap.height) / bitmap.width);
  const context = resize(canvas, width, height);
  // Bilinear scaling skips pixels from half the size on; the better kind takes more memory.
  if (context && width < bitmap.width / 2) context.imageSmoothingQuality = "medium";
  context?.drawImage(bitmap, 0, 0, width, height);
}

const resize = (canvas: OffscreenCanvas, width: number, height: number) =>
  Object.assign(canvas, { width, height }).getContext("2d", { willReadFrequently: true });
