import { Bounds } from "./bounds.ts";
import { type FigureLabel, isRotatedSideways, readLabel } from "./figure-label.ts";
import {
  type Anchors,
  readAnchors,
  readPart,
  resizePart,
  resizePoint,
  type SVGShape,
} from "./figure-part.ts";
import type { Point, Size } from "./geometry.ts";
import { parsePath, pathPoints } from "./path-data.ts";
import {
  childElements,
  diagramAttribute,
  elementsIn,
  findDiagramElements,
  findSvgElements,
} from "./view-markup.ts";

/** A place on a node to which the ends of edges snap. */
export interface Magnet {
  readonly place: Point;
  readonly anchors: Anchors;
}

/** The parsed view of a node's stencil: its drawing, and how that resizes and docks. */
export interface NodeFigure {
  readonly kind: "node";
  /** The group to copy for each node; its upper left corner lies at 0, 0. */
  readonly drawing: Element;
  readonly size: Size;
  readonly minimumSize: Size | undefined;
  readonly maximumSize: Size | undefined;
  readonly resizableX: boolean;
  readonly resizableY: boolean;
  readonly parts: readonly SVGShape[];
  readonly labels: readonly FigureLabel[];
  /** For each id that a label names in `fittoelem`: the size of that element on a node of a given size. */
  readonly fitSizes: ReadonlyMap<string, (node: Size) => Size>;
  /** New edges dock at the first one. */
  readonly magnets: readonly Magnet[];
  /** The point by which the node sits on the border of another one. */
  readonly docker: Point | undefined;
}

/** The parsed view of an edge's stencil. */
export interface EdgeFigure {
  readonly kind: "edge";
  /** The lines to copy for each edge; the first one runs through all its points. */
  readonly paths: readonly Element[];
  readonly markers: readonly Element[];
  readonly labels: readonly FigureLabel[];
  /** The line of a new edge. */
  readonly points: readonly Point[];
  readonly bendable: boolean;
}

export type Figure = NodeFigure | EdgeFigure;

export function readNodeFigure(view: Element, title: string): NodeFigure {
  const [drawing] = findSvgElements(view, "g");
  if (!drawing) throw new Error(`The view of ${title} has no g element.`);

  const parts = elementsIn(drawing).flatMap((element, index) => readPart(element, index) ?? []);
  const extent =
    parts.length > 0
      ? Bounds.around(parts.flatMap(({ box }) => [box.upperLeft, box.lowerRight]))
      : new Bounds(0, 0, 1, 1);
  const origin = extent.upperLeft;
  const size = { width: extent.width || 1, height: extent.height || 1 };
  const shifted = (point: Point): Point => ({ x: point.x - origin.x, y: point.y - origin.y });

  const minimumSize = readSize(diagramAttribute(drawing, "minimumSize"), { width: 1, height: 1 });
  const maximumSize = readSize(diagramAttribute(drawing, "maximumSize"));
  if (
    minimumSize &&
    maximumSize &&
    (minimumSize.width > maximumSize.width || minimumSize.height > maximumSize.height)
  ) {
    throw new Error(`The minimum size of ${title} exceeds its maximum size.`);
  }

  const outside = (name: string) =>
    findDiagramElements(view, name).find((element) => !elementsIn(drawing).includes(element));
  const magnets = outside("magnets");
  const docker = outside("docker");
  const labels = findSvgElements(drawing, "text").map((text) => readLabel(text, drawing));
  const moved = origin.x === 0 && origin.y === 0 ? parts : moveToOrigin(parts, origin);
  return {
    kind: "node",
    drawing,
    size,
    minimumSize,
    maximumSize,
    resizableX: parts.some(
      ({ isHorizontallyResizable, anchors }) => isHorizontallyResizable || (anchors.left && anchors.right),
    ),
    resizableY: parts.some(
      ({ isVerticallyResizable, anchors }) => isVerticallyResizable || (anchors.top && anchors.bottom),
    ),
    parts: moved,
    fitSizes: readFitSizes(drawing, labels, moved, size),
    labels: labels.map((label) => ({ ...label, place: shifted(label.place) })),
    magnets: magnets
      ? readMagnets(magnets).map(({ place, anchors }) => ({ place: shifted(place), anchors }))
      : [{ place: { x: size.width / 2, y: size.height / 2 }, anchors: readAnchors(drawing) }],
    docker: docker && shifted(readPlace(docker)),
  };
}

function moveToOrigin(parts: readonly SVGShape[], origin: Point): SVGShape[] {
  return parts.flatMap((part) => {
    const box = part.box.moveBy({ x: -origin.x, y: -origin.y });
    for (const [name, value] of Object.entries(part.place(box))) part.element.setAttribute(name, `${value}`);
    return readPart(part.element, part.index) ?? [];
  });
}

function readSize(text: string | undefined, otherwise?: Size): Size | undefined {
  if (text === undefined) return undefined;
  const [width, height] = text
    .split(/[\s,]+/)
    .map(Number.parseFloat)
    .filter(Number.isFinite);
  return width !== undefined && height !== undefined ? { width, height } : otherwise;
}

/** The one marked as default comes first. */
function readMagnets(magnets: Element): Magnet[] {
  const elements = findDiagramElements(magnets, "magnet");
  const chosen = elements.find((element) => diagramAttribute(element, "default")?.toLowerCase() === "yes");
  const ordered = chosen ? [chosen, ...elements.filter((element) => element !== chosen)] : elements;
  return ordered.map((element) => ({ place: readPlace(element), anchors: readAnchors(element) }));
}

const readPlace = (element: Element): Point => ({
  x: Number.parseFloat(diagramAttribute(element, "cx") ?? "") || 0,
  y: Number.parseFloat(diagramAttribute(element, "cy") ?? "") || 0,
});

function readFitSizes(
  drawing: Element,
  labels: readonly FigureLabel[],
  parts: readonly SVGShape[],
  size: Size,
): NodeFigure["fitSizes"] {
  const sizes = new Map<string, (node: Size) => Size>();
  for (const element of elementsIn(drawing)) {
    const id = element.getAttribute("id") ?? "";
    if (!labels.some(({ fit }) => fit === id)) continue;
    const inside = parts.filter((part) => elementsIn(element).includes(part.element));
    // An element without complete geometry is no part, and keeps the size that it states.
    const stated = (name: string) => Number.parseFloat(element.getAttribute(name) ?? "") || Infinity;
    const fixed = { width: stated("width"), height: stated("height") };
    sizes.set(id, (node) =>
      inside.length === 0
        ? fixed
        : inside.map((part) => resizePart(part, size, node)).reduce((a, b) => a.include(b)),
    );
  }
  return sizes;
}

export function readEdgeFigure(view: Element): EdgeFigure {
  const [group] = findSvgElements(view, "g");
  if (!group) throw new Error("Edge: No g element found.");
  const [definitions] = findSvgElements(view, "defs");
  const paths = childElements(group).filter(({ localName }) => localName === "path");
  const lines = paths.map((path) => {
    const points = pathPoints(parsePath(path.getAttribute("d") ?? ""));
    if (points.length < 2) throw new Error("Edge: Path has to have two or more points specified.");
    return points;
  });
  const labels = findSvgElements(view, "text").map((text) => readLabel(text, text));
  for (const { root } of labels) root.parentNode?.removeChild(root);
  return {
    kind: "edge",
    paths,
    markers: definitions ? findSvgElements(definitions, "marker") : [],
    labels,
    points: lines.flatMap((points, index) => (index === 0 ? points : points.slice(1))),
    bendable: paths.every((path) => diagramAttribute(path, "allowDockers")?.toLowerCase() !== "no"),
  };
}

/** The size closest to the wanted one that the figure can take. */
export function fittingSize(figure: NodeFigure, { width, height }: Size): Size {
  const { minimumSize, maximumSize } = figure;
  const limited = (value: number, resizable: boolean, size: "width" | "height") =>
    resizable
      ? Math.min(maximumSize?.[size] ?? Infinity, Math.max(minimumSize?.[size] ?? 0, value))
      : figure.size[size];
  return {
    width: limited(width, figure.resizableX, "width"),
    height: limited(height, figure.resizableY, "height"),
  };
}

/** Where a magnet or a label stands on a node of the given size. */
export const placeOnFigure = (figure: NodeFigure, { place, anchors }: Magnet, size: Size): Point =>
  resizePoint(place, anchors, figure.size, size);

/** The length that the lines of a label may take up on a node of the size; nothing if they needn't fit. */
export function getReferencedElementWidth(
  figure: NodeFigure,
  { fit, rotation }: FigureLabel,
  size: Size,
): number | undefined {
  return figure.fitSizes.get(fit ?? "")?.(size)[isRotatedSideways(rotation) ? "height" : "width"];
}
