/** For the orientations 1 to 8: how the stored x and y axes lie on the page, as a, b, c and d of a matrix. */
const axes = [
  [1, 0, 0, 1],
  [-1, 0, 0, 1],
  [-1, 0, 0, -1],
  [1, 0, 0, -1],
  [0, 1, 1, 0],
  [0, 1, -1, 0],
  [0, -1, -1, 0],
  [0, -1, 1, 0],
];

/** Fills a canvas with a page's pixels, turned as its orientation says. */
export function drawUpright(
  context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
  pixels: CanvasImageSource,
  orientation: number,
): void {
  const { width, height } = context.canvas;
  const [a = 1, b = 0, c = 0, d = 1] = axes[orientation - 1] ?? [];
  context.imageSmoothingQuality = "high";
  context.setTransform(a * width, b * height, c * width, d * height, width / 2, height / 2);
  context.drawImage(pixels, -0.5, -0.5, 1, 1);
}
