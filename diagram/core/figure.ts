import { Bounds } from "./bounds.ts";
import { type FigureLabel, isUpright, readLabel } from "./figure-label.ts";
import {
  type Anchors,
  type FigurePart,
  readAnchors,
  readPart,
  resizePart,
  resizePoint,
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

/** A place on a node at which edges like to dock. */
export interface Magnet {
  readonly place: Point;
  readonly anchors: Anchors;
}

/** What the view of a node's stencil says: its drawing and how that behaves. */
export interface NodeFigure {
  readonly kind: "node";
  /** The group to copy for each node; its upper left corner lies at 0, 0. */
  readonly drawing: Element;
  readonly size: Size;
  readonly minimumSize: Size | undefined;
  readonly maximumSize: Size | undefined;
  readonly resizableX: boolean;
  readonly resizableY: boolean;
  readonly parts: readonly FigurePart[];
  /** The parts that make up the figure's surface: those that show whatever the shape's values are. */
  readonly outline: readonly FigurePart[];
  readonly labels: readonly FigureLabel[];
  /** New edges dock at the first one. */
  readonly magnets: readonly Magnet[];
  /** The point by which the node sits on the border of another one. */
  readonly docker: Point | undefined;
}

/** What the view of an edge's stencil says. */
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
  drawing.setAttribute("title", title);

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
    throw new Error(`The least size of ${title} exceeds its greatest.`);
  }

  const outside = (name: string) =>
    findDiagramElements(view, name).find((element) => !elementsIn(drawing).includes(element));
  const magnets = outside("magnets");
  const docker = outside("docker");
  const labels = findSvgElements(drawing, "text").map(readLabel);
  const moved = origin.x === 0 && origin.y === 0 ? parts : moveToOrigin(parts, origin);
  return {
    kind: "node",
    drawing,
    size,
    minimumSize,
    maximumSize,
    resizableX: parts.some(({ stretchesX, anchors }) => stretchesX || (anchors.left && anchors.right)),
    resizableY: parts.some(({ stretchesY, anchors }) => stretchesY || (anchors.top && anchors.bottom)),
    parts: moved,
    outline: moved.filter(({ element }) => shows(element, drawing)),
    labels: labels.map((label) => ({ ...label, place: shifted(label.place) })),
    magnets: magnets
      ? readMagnets(magnets).map(({ place, anchors }) => ({ place: shifted(place), anchors }))
      : [{ place: { x: size.width / 2, y: size.height / 2 }, anchors: readAnchors(drawing) }],
    docker: docker && shifted(readPlace(docker)),
  };
}

function moveToOrigin(parts: readonly FigurePart[], origin: Point): FigurePart[] {
  return parts.flatMap((part) => {
    const box = part.box.moveBy({ x: -origin.x, y: -origin.y });
    for (const [name, value] of Object.entries(part.place(box))) part.element.setAttribute(name, `${value}`);
    return readPart(part.element, part.index) ?? [];
  });
}

function readSize(text: string | undefined, otherwise?: Size): Size | undefined {
  if (text === undefined) return undefined;
  const [width, height] = text.split(/[\s,]+/).flatMap((word) => Number.parseFloat(word) || []);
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

/** Whether the element shows in a new drawing: painted, and neither hidden nor inside something hidden. */
function shows(element: Element, drawing: Element): boolean {
  if (element.getAttribute("fill") === "none" && element.getAttribute("stroke") === "none") return false;
  const display = element.getAttribute("display");
  if (display) return display !== "none";
  const parent = element.parentNode;
  return element === drawing || parent?.nodeType !== 1 || shows(parent as Element, drawing);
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
  const labels = findSvgElements(view, "text").map(readLabel);
  for (const { element } of labels) element.parentNode?.removeChild(element);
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

/** Whether the figure's surface covers a point, given relative to the node's upper left corner. */
export function coversPoint(figure: NodeFigure, size: Size, point: Point): boolean {
  const asDrawn = size.width === figure.size.width && size.height === figure.size.height;
  return figure.outline.some((part) =>
    part.covers(point, asDrawn ? part.box : resizePart(part, figure.size, size)),
  );
}

/** The length that the lines of a label may take up; nothing if they needn't fit. */
export function labelWidth(figure: NodeFigure, label: FigureLabel, size: Size): number | undefined {
  if (label.fit === undefined) return undefined;
  const part = figure.parts.find(({ id }) => id === label.fit);
  if (part) {
    const box = resizePart(part, figure.size, size);
    return isUpright(label.rotation) ? box.height : box.width;
  }
  const element = elementsIn(figure.drawing).find((inside) => inside.getAttribute("id") === label.fit);
  const length = element?.getAttribute(isUpright(label.rotation) ? "height" : "width");
  return length ? Number.parseFloat(length) : undefined;
}
