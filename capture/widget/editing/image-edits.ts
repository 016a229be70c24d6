/** Applies the page toolbar's edit commands to a picture. */
import type { Rectangle } from "../api/input.ts";
import {
  brighten,
  changeContrast,
  despeckle,
  findContent,
  findSheet,
  findSkew,
  type Pixels,
  removeLines,
  toBlackAndWhite,
  toGrayscale,
} from "./pixel-filters.ts";

export interface ImageEdit {
  /** A page command. */
  name: string;
  /** Percent for brightness and contrast; "left,top,right,bottom" for a crop. */
  value?: number | string;
}

type Canvas = OffscreenCanvasRenderingContext2D;

const edits: Record<string, (canvas: Canvas, value: ImageEdit["value"]) => Canvas> = {
  rotateLeft: (canvas) => rotate(canvas, -90),
  rotateRight: (canvas) => rotate(canvas, 90),
  deskew: (canvas) => rotate(canvas, -findSkew(readPixels(canvas))),
  crop(canvas, position) {
    const [left = 0, top = 0, right = 0, bottom = 0] = String(position).split(",").map(Number);
    return crop(canvas, { left, top, width: right - left, height: bottom - top });
  },
  autoCrop: (canvas) => crop(canvas, findContent(readPixels(canvas))),
  overscan: (canvas) => crop(canvas, findSheet(readPixels(canvas))),
  grayscale: filter(toGrayscale),
  blkwht: filter(toBlackAndWhite),
  despeckle: filter(despeckle),
  lineRemoval: filter(removeLines),
  brighten: filter(brighten),
  contrast: filter(changeContrast),
};

/**
 * The picture at `url` after all the edits, as a PNG.
 * @throws for an unknown edit, and for a picture that can't be read
 */
export async function renderEdits(url: string, changes: readonly ImageEdit[]): Promise<Blob> {
  const image = Object.assign(new Image(), { crossOrigin: "anonymous", src: url });
  await image.decode();
  let canvas = createCanvas(image.naturalWidth, image.naturalHeight);
  canvas.drawImage(image, 0, 0);
  // "color" brings the colors back by leaving out the conversions before it.
  const lastColor = changes.findLastIndex(({ name }) => name === "color");
  for (const [index, { name, value }] of changes.entries()) {
    if (index <= lastColor && ["color", "grayscale", "blkwht"].includes(name)) continue;
    const edit = edits[name];
    if (!edit) throw new Error(`${name} is not an image edit.`);
    canvas = edit(canvas, value);
  }
  return canvas.canvas.convertToBlob();
}

/** White, like the paper. */
function createCanvas(width: number, height: number): Canvas {
  const canvas = new OffscreenCanvas(width, height).getContext("2d", { willReadFrequently: true });
  if (!canvas) throw new Error("The image is too large to be edited.");
  canvas.fillStyle = "white";
  canvas.fillRect(0, 0, width, height);
  return canvas;
}

const readPixels = (canvas: Canvas) => canvas.getImageData(0, 0, canvas.canvas.width, canvas.canvas.height);

function filter(change: (pixels: Pixels, amount: number) => void) {
  return (canvas: Canvas, value: ImageEdit["value"]) => {
    const pixels = readPixels(canvas);
    change(pixels, Number(value));
    canvas.putImageData(pixels, 0, 0);
    return canvas;
  };
}

/** A quarter turn swaps the sides; any other angle keeps the size. */
function rotate({ canvas: source }: Canvas, degrees: number): Canvas {
  const { width, height } = source;
  const target = Math.abs(degrees) === 90 ? createCanvas(height, width) : createCanvas(width, height);
  target.translate(target.canvas.width / 2, target.canvas.height / 2);
  target.rotate((degrees * Math.PI) / 180);
  target.drawImage(source, -width / 2, -height / 2);
  target.resetTransform();
  return target;
}

function crop({ canvas: source }: Canvas, { left, top, width, height }: Rectangle): Canvas {
  const target = createCanvas(Math.max(1, width), Math.max(1, height));
  target.drawImage(source, -left, -top);
  return target;
}
