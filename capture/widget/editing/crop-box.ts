/** The geometry of the crop box. Borders, boxes and points are in screen pixels unless they say "natural". */
import type { Point, Size } from "../page/coordinates.ts";

/** The distances from the image's edges to the crop box. */
export interface Borders {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const noBorders: Borders = { left: 0, top: 0, right: 0, bottom: 0 };

/** The names are those of a compass turned by half: `east` moves the left edge, `south` the top one. */
export const cropActions = {
  southWest: { edges: ["left", "top"], cursor: "nw-resize" },
  southEast: { edges: ["right", "top"], cursor: "ne-resize" },
  northWest: { edges: ["left", "bottom"], cursor: "ne-resize" },
  northEast: { edges: ["right", "bottom"], cursor: "nw-resize" },
  east: { edges: ["left"], cursor: "e-resize" },
  south: { edges: ["top"], cursor: "n-resize" },
  west: { edges: ["right"], cursor: "e-resize" },
  north: { edges: ["bottom"], cursor: "n-resize" },
  pan: { edges: [], cursor: "pointer" },
  none: { edges: [], cursor: "default" },
} satisfies Record<string, { edges: (keyof Borders)[]; cursor: string }>;

export type CropAction = keyof typeof cropActions;

/** An edge can be grabbed from less than this distance. */
const cursorRange = 9;

/** What a drag from `point`, relative to the image, would do. */
export function findCropAction(borders: Borders, image: Size, point: Point): CropAction {
  const fromImage = distancesFromEdges(image, point);
  const distance = (edge: keyof Borders) => Math.round(fromImage[edge] - borders[edge]);
  const isNear = (edge: keyof Borders) => Math.abs(distance(edge)) < cursorRange;
  const isBetween = (a: keyof Borders, b: keyof Borders) => distance(a) > 0 && distance(b) > 0;
  const [inColumn, inRow] = [isBetween("left", "right"), isBetween("top", "bottom")];
  const corner = (["southWest", "southEast", "northWest", "northEast"] as const).find((action) =>
    cropActions[action].edges.every(isNear),
  );
  if (corner) return corner;
  if (inRow && isNear("left")) return "east";
  if (inColumn && isNear("top")) return "south";
  if (inRow && isNear("right")) return "west";
  if (inColumn && isNear("bottom")) return "north";
  return inColumn && inRow ? "pan" : "none";
}

/** The box keeps its size and stops at the image's edges. */
export function moveCropBox({ left, top, right, bottom }: Borders, by: Point): Borders {
  const [x, y] = [clamp(by.x, -left, right), clamp(by.y, -top, bottom)];
  return { left: left + x, top: top + y, right: right - x, bottom: bottom - y };
}

const opposite = { left: "right", right: "left", top: "bottom", bottom: "top" } as const;

/** Moves the action's edges to `point`. The box keeps at least one pixel. */
export function resizeCropBox(borders: Borders, image: Size, point: Point, action: CropAction): Borders {
  const distances = distancesFromEdges(image, point);
  const resized = { ...borders };
  for (const edge of cropActions[action].edges) {
    const length = edge === "left" || edge === "right" ? image.width : image.height;
    resized[edge] = Math.round(clamp(distances[edge], 0, length - borders[opposite[edge]] - 1));
  }
  return resized;
}

/** Grows or shrinks the box about its middle, and shifts it where it would leave the image. */
export function sizeCropBox(borders: Borders, image: Size, size: Size): Borders {
  const along = (start: number, end: number, length: number, wanted: number) => {
    const free = Math.max(0, length - wanted);
    const first = clamp(start + (free - start - end) / 2, 0, free);
    return [first, free - first] as const;
  };
  const [left, right] = along(borders.left, borders.right, image.width, size.width);
  const [top, bottom] = along(borders.top, borders.bottom, image.height, size.height);
  return { left, top, right, bottom };
}

export const cropSize = ({ left, top, right, bottom }: Borders, image: Size): Size => ({
  width: image.width - left - right,
  height: image.height - top - bottom,
});

/** The same crop on the image at another size. */
export function rescaleBorders({ left, top, right, bottom }: Borders, from: Size, to: Size): Borders {
  const [x, y] = [from.width ? to.width / from.width : 1, from.height ? to.height / from.height : 1];
  return { left: left * x, top: top * y, right: right * x, bottom: bottom * y };
}

/** "left,top,right,bottom" in natural pixels. */
export function getCropPosition(borders: Borders, image: Size, natural: Size): string {
  const { left, top, right, bottom } = rescaleBorders(borders, image, natural);
  // Without the tolerance, 19.999… from the division would lose a pixel.
  return [left, top, natural.width - right, natural.height - bottom]
    .map((edge) => Math.floor(edge + 1e-6))
    .join();
}

const distancesFromEdges = ({ width, height }: Size, { x, y }: Point): Borders => ({
  left: x,
  top: y,
  right: width - x,
  bottom: height - y,
});

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));
