import { type FigureLabel, getDistancePointToPoint, isEdgePosition } from "#diagram/core";
import {
  type Edge,
  edgeLabelWidth,
  placeBesideEdge,
  placeLevelOnEdge,
  placeOnEdge,
  storedAlignment,
} from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { draw } from "./drawing.ts";
import { type LabelLayout, LabelView } from "./label-view.ts";
import { roundedPath, sharpPath } from "./line-path.ts";
import { ShapeView } from "./shape-view.ts";
import type { TextMeter } from "./text-meter.ts";

/** How wide an edge can be hit. */
const hitWidth = 10;

export class EdgeView extends ShapeView {
  /** Each edge has markers of its own, since they can be colored one by one. They stand in the canvas's definitions. */
  readonly markers: SVGElement[];
  readonly #named = new Map<string, SVGElement>();
  readonly #lines: { path: SVGElement; hit: SVGElement }[];
  #dockers: Edge["dockers"] | undefined;
  #storedLabels: Edge["labels"] | undefined;

  constructor(
    override readonly shape: Edge,
    prefix: string,
    meter: TextMeter,
    definitions: SVGDefsElement,
  ) {
    super(shape);
    const { figure, title } = shape.stencil;
    const copy = (element: Element): SVGElement => {
      const { root, named } = draw(element, prefix);
      for (const [id, part] of named) this.#named.set(id, part);
      return root;
    };
    this.markers = figure.markers.map(copy);
    for (const marker of this.markers) marker.dataset.edge = shape.resourceId;
    definitions.append(...this.markers);

    this.#lines = figure.paths.map((element, index) => {
      const path = copy(element);
      path.id = `${prefix}_${index}`;
      return { path, hit: hitPath(path, textOf(title)) };
    });
    const painted = document.createElementNS(this.root.namespaceURI, "g");
    painted.setAttribute("pointer-events", "painted");
    painted.append(
      ...this.#lines.map(({ path }) => path).reverse(),
      ...this.#lines.map(({ hit }) => hit).reverse(),
    );
    this.me.append(painted);
    for (const label of figure.labels) {
      const element = copy(label.root);
      this.me.append(element);
      this.labels.push(new LabelView(label, element, meter));
    }
  }

  draw(): void {
    const { dockers, labels, children, bounds } = this.shape;
    if (dockers !== this.#dockers) this.#drawLines();
    if (dockers !== this.#dockers || labels !== this.#storedLabels) {
      for (const view of this.labels) view.layout = edgeLabelLayout(this.shape, view.label);
    }
    if (children.length > 0) {
      this.children.setAttribute("transform", `translate(${bounds.left}, ${bounds.top})`);
    }
    this.#dockers = dockers;
    this.#storedLabels = labels;
    this.showValues(this.#named);
  }

  #drawLines(): void {
    const { points } = this.shape;
    const last = points.at(-1) ?? { x: 0, y: 0 };
    for (const [index, { path, hit }] of this.#lines.entries()) {
      // A rounded corner has two vertices, and each would get the marker.
      const line = path.hasAttribute("marker-mid") ? sharpPath : roundedPath;
      const data = index === 0 ? line(points) : `M${last.x} ${last.y}`;
      path.setAttribute("d", data);
      hit.setAttribute("d", data);
    }
  }
}

function edgeLabelLayout(edge: Edge, label: FigureLabel): LabelLayout {
  const { labels, points } = edge;
  const stored = labels.find(({ ref }) => ref === label.id);
  if (stored?.x !== undefined && stored.y !== undefined) {
    const free = { ...storedAlignment(label, stored), at: { x: stored.x, y: stored.y } };
    const place = placeBesideEdge(stored, points) ?? free;
    return { ...place, rotation: 0, around: place.at, width: label.isLevel ? edgeLabelWidth : undefined };
  }
  const position = isEdgePosition(stored?.edge) ? stored.edge : label.edgePosition;
  if (!position) return { ...label, at: label.place, around: label.place };
  if (!label.isLevel) return placeOnEdge(position, points, label);
  const place = placeLevelOnEdge(position, points, label);
  const [, bend, next] = points;
  if (!bend || !next) return { ...place, fallback: placeAboveEnds(edge, label) };
  // Up to the first bend, edges that leave a shape on the same side run on top of each other.
  const isRoomy = position.startsWith("start") && getDistancePointToPoint(bend, next) >= minNamedSegment;
  return isRoomy ? { ...placeLevelOnEdge(position, points.slice(1), label), fallback: place } : place;
}

/** A shorter segment only makes a jog, which has no room for a name. */
const minNamedSegment = 40;

/** How far above its line a label may stand and still be read as the line's, in canvas units. */
const maxLift = 60;

/** A place clear of both shapes that a straight horizontal edge joins, for a name that has no room between them. */
function placeAboveEnds(edge: Edge, { offsetTop }: FigureLabel): LabelLayout | undefined {
  const [from, to, bend] = edge.points;
  const [source, target] = [edge.getSource(), edge.getTarget()];
  if (!from || !to || bend || !source || !target || Math.abs(from.y - to.y) > 1) return undefined;
  const top = Math.min(source.absoluteBounds.top, target.absoluteBounds.top);
  if (from.y - top > maxLift) return undefined;
  const at = { x: (from.x + to.x) / 2, y: top - offsetTop };
  return {
    at,
    around: at,
    rotation: 0,
    horizontalAlign: "center",
    verticalAlign: "bottom",
    width: edgeLabelWidth,
  };
}

/** A wide invisible copy of the line that takes the pointer. */
function hitPath(path: SVGElement, title: string): SVGElement {
  const hit = document.createElementNS(path.namespaceURI, "path") as SVGElement;
  hit.setAttribute("class", "hit");
  hit.setAttribute("title", title);
  hit.setAttribute("fill", "none");
  hit.setAttribute("stroke", "black");
  hit.setAttribute("stroke-width", `${hitWidth}`);
  hit.setAttribute("visibility", "hidden");
  return hit;
}
