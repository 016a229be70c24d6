/**
 * Page coordinates are pixels at 96 per inch, in which values keep their places. Image coordinates are the
 * natural pixels of the page image, in which OCR and highlights lie.
 */
import { type PageNode, PageRectangle } from "#capture/library";
import type { Rectangle } from "../api/input.ts";

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export const _scalePageRectToDisplay = (rectangle: PageRectangle, { imageScale }: PageNode) =>
  rectangle.scaled(imageScale.x, imageScale.y);

export const _scaleDisplayToPageRect = (rectangle: PageRectangle, { imageScale }: PageNode) =>
  rectangle.scaled(1 / imageScale.x, 1 / imageScale.y);

/** Where a rectangle of the image lies when the image is laid out in `imageBox`. */
export function _getDisplayRect(rectangle: PageRectangle, imageBox: Rectangle, natural: Size): Rectangle {
  const { left, top, width, height } = rectangle.scaled(
    imageBox.width / natural.width,
    imageBox.height / natural.height,
  );
  return { left: imageBox.left + left, top: imageBox.top + top, width, height };
}

export const _getNaturalXYCoordinates = (
  { clientX, clientY }: { clientX: number; clientY: number },
  imageBox: Rectangle,
  natural: Size,
): Point => ({
  x: ((clientX - imageBox.left) * natural.width) / imageBox.width,
  y: ((clientY - imageBox.top) * natural.height) / imageBox.height,
});

/** A style that keeps a box on its place of the image at every zoom. Both margins count from the width. */
export const percentOfImage = ({ left, top, width, height }: Rectangle, natural: Size) => ({
  marginLeft: `${(100 * left) / natural.width}%`,
  marginTop: `${(100 * top) / natural.width}%`,
  width: `${(100 * width) / natural.width}%`,
  height: `${(100 * height) / natural.height}%`,
});

export const spanning = (a: Point, b: Point) =>
  new PageRectangle({
    left: Math.min(a.x, b.x),
    top: Math.min(a.y, b.y),
    width: Math.abs(a.x - b.x),
    height: Math.abs(a.y - b.y),
  });

export const centerOf = ({ left, top, width, height }: Rectangle): Point => ({
  x: left + width / 2,
  y: top + height / 2,
});
