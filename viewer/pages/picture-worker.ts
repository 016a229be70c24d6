/** Hands over a canvas, draws a picture on it, or with neither empties it. The answer to a drawing is `id`. */
export interface PictureCall {
  id: number;
  canvas?: OffscreenCanvas;
  drawing?: { picture: Blob; pixels: number };
}

const targets = new Map<number, { canvas: OffscreenCanvas; latest?: PictureCall["drawing"] }>();

addEventListener("message", async ({ data: { id, canvas, drawing } }: MessageEvent<PictureCall>) => {
  if (canvas) return targets.set(id, { canvas });
  const target = targets.get(id);
  if (!target) return;
  target.latest = drawing;
  // The last frame stays in memory until another one is drawn.
  if (!drawing) return resize(target.canvas, 1, 1)?.clearRect(0, 0, 1, 1);
  const bitmap = await createImageBitmap(drawing.picture);
  if (target.latest === drawing) {
    const width = Math.min(drawing.pixels, bitmap.width);
    const height = Math.ceil((width * bitmap.height) / bitmap.width);
    const context = resize(target.canvas, width, height);
    // Bilinear scaling skips pixels from half the size on; the better kind takes more memory.
    if (context && width < bitmap.width / 2) context.imageSmoothingQuality = "medium";
    context?.drawImage(bitmap, 0, 0, width, height);
    postMessage(id);
  }
  bitmap.close();
});

const resize = (canvas: OffscreenCanvas, width: number, height: number) =>
  Object.assign(canvas, { width, height }).getContext("2d", { willReadFrequently: true });
