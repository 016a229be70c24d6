import { type FigureLabel, isEdgePosition, type Point } from "#diagram/core";
import { type Edge, type LabelJson, placeBesideEdge, placeLevelOnEdge, placeOnEdge } from "#diagram/shapes";
import { draw } from "./drawing.ts";
import { linePath } from "./line-path.ts";
import { ShapeView } from "./shape-view.ts";
import { placeFreely } from "./stored-label.ts";
import type { TextMeter } from "./text-meter.ts";

/** How wide an edge can be hit. */
const hitWidth = 10;

export class EdgeView extends ShapeView {
  /** Each edge has markers of its own, since they can be coloured one by one. They stand in the canvas's definitions. */
  readonly #markers: SVGElement[];
  readonly #named = new Map<string, SVGElement>();
  readonly #lines: { path: SVGElement; hit: SVGElement }[];
  #dockers: Edge["dockers"] | undefined;
  #storedLabels: readonly LabelJson[] | undefined;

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
    this.#markers = figure.markers.map(copy);
    for (const marker of this.#markers) marker.dataset.edge = shape.resourceId;
    definitions.append(...this.#markers);

    this.#lines = figure.paths.map((element, index) => {
      const path = copy(element);
      path.id = `${prefix}_${index}`;
      return { path, hit: hitPath(path, title) };
    });
    const painted = document.createElementNS(this.root.namespaceURI, "g");
    painted.setAttribute("pointer-events", "painted");
    painted.append(
      ...this.#lines.map(({ path }) => path).reverse(),
      ...this.#lines.map(({ hit }) => hit).reverse(),
    );
    this.me.append(painted);
    for (const label of figure.labels) {
      const element = copy(label.element);
      this.me.append(element);
      this.addLabel(label, element, meter);
    }
  }

  draw(): void {
    const { dockers, labels, points, children, bounds } = this.shape;
    if (dockers !== this.#dockers) {
      this.#dockers = dockers;
      const last = points.at(-1) ?? { x: 0, y: 0 };
      for (const [index, { path, hit }] of this.#lines.entries()) {
        const data = index === 0 ? linePath(points) : `M${last.x} ${last.y}`;
        path.setAttribute("d", data);
        hit.setAttribute("d", data);
      }
      this.#placeLabels(points);
    }
    if (children.length > 0) {
      this.children.setAttribute("transform", `translate(${bounds.left}, ${bounds.top})`);
    }
    if (labels !== this.#storedLabels) this.#placeLabels(points);
    this.showValues(this.#named);
    for (const label of this.labels.values()) label.draw();
  }

  override remove(): void {
    super.remove();
    for (const marker of this.#markers) marker.remove();
  }

  #placeLabels(points: readonly Point[]): void {
    const { stencil, labels } = this.shape;
    this.#storedLabels = labels;
    for (const label of stencil.figure.labels) {
      const view = this.labels.get(label.id);
      const stored = labels.find(({ ref }) => label.id.endsWith(ref));
      if (view) view.place = placeOf(label, stored, points);
    }
  }
}

function placeOf(label: FigureLabel, stored: LabelJson | undefined, points: readonly Point[]) {
  const free = stored && (placeBesideEdge(stored, points) ?? placeFreely(label, stored));
  if (free) return { ...free, rotation: 0, around: free.at };
  const position = isEdgePosition(stored?.edge) ? stored.edge : label.edgePosition;
  if (position) return (label.isLevel ? placeLevelOnEdge : placeOnEdge)(position, points, label);
  return { ...label, at: label.place, around: label.place };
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
