/*
 * Writes the diagram part of a BPMN document: one plane with a shape or an edge for each model
 * shape that has become an element. It looks these elements up in the draft, so they have to exist
 * before it runs. Nodes get bounds, while edges get waypoints from Lines, which cuts a line where
 * it meets the outlines of its ends. Lines remembers its results, because an edge can be docked to
 * another edge and needs that one's line first.
 */
import { type Box, center, middleOf, moved, type Point, rounded } from "../model/geometry.ts";
import { defaultEdgeLabel, defaultNodeLabel, hasOuterLabel, storedLabel } from "../model/label-place.ts";
import { readPoint, type Shape } from "../model/model.ts";
import { outlineCrossing } from "../model/outline.ts";
import { isEdge, stencils } from "../model/stencils.ts";
import { XmlElement } from "../xml/index.ts";
import type { Draft } from "./draft.ts";

/** Adds the diagram interchange section. The order of the shapes is their z-order. */
export function addDiagram({ file, process, elements }: Draft, shapes: readonly Shape[]): void {
  // Pools and message flows create the collaboration on demand, so they must have been added by
  // now. Otherwise the plane would refer to the process alone.
  const whole = file.roots("collaboration")[0] ?? process;
  const plane = new XmlElement("bpmndi:BPMNPlane", {
    id: file.claimId("plane"),
    bpmnElement: whole.id,
  });
  const lines = new Lines();
  for (const shape of shapes) {
    const element = elements.get(shape);
    // Shapes that were left out of the document have no element, and a diagram entry would refer
    // to nothing.
    if (!element?.id) continue;
    const ids = { id: file.claimId(`${element.id}_di`), bpmnElement: element.id };
    plane.add(isEdge(shape.kind) ? edgeIn(shape, ids, lines.of(shape)) : shapeIn(shape, ids));
  }
  file.definitions.add(new XmlElement("bpmndi:BPMNDiagram", { id: file.claimId("diagram") }, plane));
}

type Ids = Record<string, string>;

function shapeIn(shape: Shape, ids: Ids): XmlElement {
  const { kind } = shape;
  const box = boxOf(shape);
  const name = nameOf(shape);
  const [stored] = shape.record.labels ?? [];
  const label = stored ? storedLabel(kind, stored, box, name) : defaultNodeLabel(kind, box, name);
  return new XmlElement(
    "bpmndi:BPMNShape",
    {
      ...ids,
      isHorizontal: stencils.get(kind)?.group === "swimlane" ? "true" : undefined,
      isExpanded: stencils.get(kind)?.group === "container" ? "true" : undefined,
      isMarkerVisible: kind === "ExclusiveGateway" ? "true" : undefined,
    },
    bounds(box),
    ...(name && hasOuterLabel(kind) ? [new XmlElement("bpmndi:BPMNLabel", {}, bounds(label))] : []),
  );
}

function edgeIn(shape: Shape, ids: Ids, line: readonly Point[]): XmlElement {
  const name = nameOf(shape);
  const [stored] = shape.record.labels ?? [];
  const hasPlace = typeof stored?.x === "number" && typeof stored.y === "number";
  // An edge has no box, so the origin is passed where a node passes its own box.
  const label = hasPlace
    ? storedLabel(shape.kind, stored, { x: 0, y: 0 }, name)
    : defaultEdgeLabel(shape.kind, line, name);
  return new XmlElement(
    "bpmndi:BPMNEdge",
    ids,
    ...line.map(({ x, y }) => new XmlElement("di:waypoint", { x: `${x}`, y: `${y}` })),
    ...(name ? [new XmlElement("bpmndi:BPMNLabel", {}, bounds(label))] : []),
  );
}

const nameOf = ({ properties: { name } }: Shape): string => (typeof name === "string" ? name : "");

const bounds = ({ x, y, width, height }: Box): XmlElement =>
  new XmlElement("dc:Bounds", {
    x: `${rounded(x)}`,
    y: `${rounded(y)}`,
    width: `${rounded(width)}`,
    height: `${rounded(height)}`,
  });

/** A shape without bounds goes to its parent's corner, as in the editor. */
const boxOf = ({ box, parent, kind }: Shape): Box => {
  const { x, y } = parent?.box ?? { x: 0, y: 0 };
  return box ?? { x, y, ...(stencils.get(kind)?.size ?? { width: 0, height: 0 }) };
};

/** The lines of edges from border to border. */
class Lines {
  readonly #known = new Map<Shape, readonly Point[]>();

  of(edge: Shape): readonly Point[] {
    const known = this.#known.get(edge);
    if (known) return known;
    // Guards against endless recursion when two edges are docked to each other.
    this.#known.set(edge, [{ x: 0, y: 0 }]);
    // If A and B are docked to each other, drawing A draws B, which then gets the placeholder
    // point for A. B's line stays cached that way, so the result depends on which edge is asked
    // for first.
    const line = this.#draw(edge);
    this.#known.set(edge, line);
    return line;
  }

  #draw({ record, source, target }: Shape): readonly Point[] {
    const points = (record.dockers ?? []).flatMap((point) => readPoint(point) ?? []);
    // The first and last dockers are relative to the shapes at the ends, those between are on the
    // canvas. Of four points, the second and third are thus the bends. With fewer than two points
    // they are ignored, and the line runs from center to center.
    const isWhole = points.length > 1;
    const bends = isWhole ? points.slice(1, -1) : [];
    const from = this.#aim(source, isWhole ? points[0] : undefined);
    const to = this.#aim(target, isWhole ? points.at(-1) : undefined);
    // Each end is cut towards its neighbor on the line, which is the nearest bend or, without
    // bends, the other end.
    return [
      this.#border(source, from, bends[0] ?? to),
      ...bends.map(({ x, y }) => ({ x: rounded(x), y: rounded(y) })),
      this.#border(target, to, bends.at(-1) ?? from),
    ];
  }

  #aim(shape: Shape | undefined, reference: Point | undefined): Point {
    if (!shape) return reference ?? { x: 0, y: 0 };
    // A line that ends at another edge aims at the middle of that edge, whatever its docker says.
    if (isEdge(shape.kind)) return middleOf(this.of(shape));
    const box = boxOf(shape);
    return reference ? moved(reference, box) : center(box);
  }

  #border(shape: Shape | undefined, aim: Point, towards: Point): Point {
    // Edges have no outline to cross, so a line that ends at one, or at nothing, keeps its aim.
    return shape && !isEdge(shape.kind) ? outlineCrossing(shape.kind, boxOf(shape), aim, towards) : aim;
  }
}
