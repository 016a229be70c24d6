import {
  add,
  Bounds,
  fittingSize,
  getPointBetweenTwoPoints,
  type Point,
  type Rules,
  subtract,
} from "#diagram/core";
import type { Canvas } from "./canvas.ts";
import { Changes } from "./changes.ts";
import type { Dock, Docker } from "./docker.ts";
import { borderPlace, dockEnds } from "./docking.ts";
import { Edge } from "./edge.ts";
import { followLabels, followSegment, nearestOnLine } from "./follow-line.ts";
import type { LabelJson } from "./model-json.ts";
import { Node } from "./node.ts";
import { type AbstractShape, type Parent, Shape } from "./shape.ts";
import type { StencilHooks } from "./stencil-hooks.ts";
import { resizeLabels } from "./stored-labels.ts";

export type EdgeEnd = "source" | "target";

/** A change that hosts and plugins hand over. The edit records what it does, so that the diagram needs no way back. */
export interface EditCommand {
  execute(edit: Edit): void;
  /** For a command that also changes something else. Undo calls it, and redo calls `execute` again. */
  rollback?(): void;
}

/** Space that the canvas keeps right of and below its shapes. */
const canvasMargin = 100;

/** Ends the settling of edges that are docked to each other in a cycle. */
const maxSettleRounds = 20;

/**
 * All that can be done to a diagram. What follows from a change, such as the ends of docked edges, is updated
 * by `settle`, which also runs at the end; commands call it when they need the result before that.
 */
export class Edit {
  readonly changes = new Changes();
  /** Those that were executed, in their order. */
  readonly commands: EditCommand[] = [];
  /** The types of events that tell of the whole edit, when it is done and whenever it is done again. */
  readonly announced: string[] = [];
  /** Values that were stored again although they are the same object, as it was changed in place. */
  readonly forced: { shape: AbstractShape; key: string }[] = [];
  /** Shapes whose outline may lie elsewhere since the last settling. */
  readonly #moved = new Set<Shape>();
  /** While commands run: these and those that follow. */
  #waiting: EditCommand[] | undefined;

  constructor(
    readonly canvas: Canvas,
    readonly rules: Rules,
    readonly hooks: StencilHooks,
    /** What is selected when the edit is done. */
    public selection: readonly Shape[] = [],
  ) {}

  /** Runs the commands in order. Those that they hand over themselves come after all that wait. */
  execute(commands: readonly EditCommand[]): void {
    if (this.#waiting) {
      this.#waiting.push(...commands);
      return;
    }
    const waiting = [...commands];
    this.#waiting = waiting;
    try {
      for (const command of waiting) {
        command.execute(this);
        this.commands.push(command);
      }
    } finally {
      this.#waiting = undefined;
    }
  }

  /** For commands that run again: those that they hand over do so by themselves. */
  ignoreCommands(): void {
    this.#waiting = [];
  }

  /** Puts the shape into the parent, or at another place within it. A node keeps its bounds, not its place. */
  add(shape: Shape, parent: Parent, index?: number): void {
    this.addAll([shape], parent, index);
  }

  addAll(shapes: readonly Shape[], parent: Parent, index = Number.POSITIVE_INFINITY): void {
    for (const shape of shapes) {
      if (shape instanceof Edge && parent !== this.canvas) throw new Error("Edges stand on the canvas.");
      if (shape.contains(parent)) throw new Error("A shape can't be inside itself.");
      if (shape.parent) this.#leaveParent(shape, shape.parent);
      this.changes.write(shape, "parent", parent);
      this.#moved.add(shape);
    }
    const children = [...parent.children.slice(0, index), ...shapes, ...parent.children.slice(index)];
    this.changes.write<AbstractShape, "children">(parent, "children", children);
  }

  /** Hands a node over to another parent and leaves it where it is on the canvas. */
  moveInto(node: Node, parent: Parent): void {
    const place = node.absoluteXY;
    this.add(node, parent);
    this.setBounds(node, node.bounds.moveTo(subtract(place, parent.absoluteXY)));
  }

  /**
   * Takes the shape out, with all that is inside it. Edges that led to it stay with free ends where they were, and
   * nodes on its border stay on the canvas.
   */
  remove(shape: Shape): void {
    this.removeAll([shape]);
  }

  /** Like `remove` for each shape, but rewrites each parent's list of children only once. */
  removeAll(shapes: readonly Shape[]): void {
    const parents = new Set(shapes.flatMap(({ parent }) => parent ?? []));
    for (const shape of shapes) {
      this.#disconnect(shape);
      this.changes.write(shape, "parent", undefined);
    }
    for (const parent of parents) {
      const children = parent.children.filter((child) => child.parent === parent);
      this.changes.write<AbstractShape, "children">(parent, "children", children);
    }
  }

  moveBy(node: Node, offset: Point): void {
    this.setBounds(node, node.bounds.moveBy(offset));
  }

  /** Moves or resizes a node, within the limits of its stencil. Its dockers and moved labels follow in proportion. */
  setBounds(node: Node, wanted: Bounds): void {
    const size = fittingSize(node.stencil.figure, wanted);
    const fits = Math.abs(size.width - wanted.width) + Math.abs(size.height - wanted.height) < 1e-6;
    const bounds = fits ? wanted : wanted.resize(size);
    const scale = {
      x: bounds.width / (node.bounds.width || bounds.width || 1),
      y: bounds.height / (node.bounds.height || bounds.height || 1),
    };
    if (Math.abs(scale.x - 1) + Math.abs(scale.y - 1) > 1e-9) {
      this.#scaleDocks(node, scale);
      if (node.labels.length > 0) this.setLabels(node, resizeLabels(node, node.labels, node.bounds, bounds));
    }
    if (bounds.equals(node.bounds)) return;
    this.changes.write<AbstractShape, "bounds">(node, "bounds", bounds);
    this.#moved.add(node);
  }

  /** A key that the stencil doesn't know keeps its value beside the others; without a value it goes. */
  setProperty(shape: AbstractShape, key: string, value: unknown, isForced = false): void {
    const field = shape.stencil.properties.has(key) ? "properties" : "hiddenProperties";
    if (Object.is(shape[field].get(key), value)) {
      if (!isForced) return;
      this.forced.push({ shape, key });
    }
    const values = new Map(shape[field]);
    if (value === undefined) values.delete(key);
    else values.set(key, value);
    const outline = shape instanceof Node ? shape.outline : undefined;
    this.changes.write(shape, field, values);
    // A value may show or hide a part of the outline, at which edges end.
    if (shape instanceof Node && shape.outline !== outline) this.#moved.add(shape);
  }

  /**
   * Docks an end of the edge to a shape, aiming at a point on it, or frees it. The end keeps its place until the
   * edit settles.
   */
  dock(edge: Edge, end: EdgeEnd, shape: Shape | undefined, referencePoint?: Point): void {
    const index = end === "source" ? 0 : edge.dockers.length - 1;
    const docker = edge.dockers[index];
    if (!docker) return;
    const [own, others] =
      end === "source" ? (["incoming", "outgoing"] as const) : (["outgoing", "incoming"] as const);
    const before = docker.dock?.shape;
    if (before && before !== shape) this.#unlink(edge, own, before, others);
    if (shape && before !== shape) this.#link(edge, own, shape, others);
    const dock = shape && {
      shape,
      referencePoint: referencePoint ?? subtract(docker.point, shape.absoluteXY),
    };
    this.#setDockers(edge, edge.dockers.with(index, { point: docker.point, dock }));
  }

  /** Moves a free end of the edge. */
  moveEnd(edge: Edge, end: EdgeEnd, point: Point): void {
    const index = end === "source" ? 0 : edge.dockers.length - 1;
    this.#setDockers(edge, edge.dockers.with(index, { ...edge.dockers[index], point }));
  }

  /** Puts the edge's line through these points, between its ends. */
  bend(edge: Edge, points: readonly Point[]): void {
    const last = edge.dockers.at(-1) ?? edge.dockers[0];
    this.#setDockers(edge, [edge.dockers[0], ...points.map((point) => ({ point })), last]);
  }

  /** Puts a node on the border of another shape, near a point on that shape, or takes it off. */
  attach(node: Node, host: Shape | undefined, referencePoint?: Point): void {
    if (node.dock) this.#unlink(node, "incoming", node.dock.shape, "outgoing");
    if (host) this.#link(node, "incoming", host, "outgoing");
    const dock: Dock | undefined = host && {
      shape: host,
      referencePoint: referencePoint ?? subtract(node.absoluteBounds.center, host.absoluteXY),
    };
    this.changes.write(node, "dock", dock);
    this.#moved.add(node);
  }

  /** Spreads an edge's bend points evenly on the straight line between its ends. */
  alignDockers(edge: Edge): void {
    const { length } = edge.dockers;
    this.bend(edge, []);
    this.settle();
    const [start, end] = edge.points;
    if (!start || !end) return;
    const fractions = Array.from({ length: length - 2 }, (_, index) => (index + 1) / (length - 1));
    this.bend(
      edge,
      fractions.map((fraction) => getPointBetweenTwoPoints(start, end, fraction)),
    );
  }

  /** Moves an edge's two ends along with their shapes, without waiting for all else that has to settle. */
  optimizedUpdate(edge: Edge): void {
    this.#setDockers(edge, dockEnds(edge.dockers));
  }

  setLabels(shape: Shape, labels: readonly LabelJson[]): void {
    this.changes.write(shape, "labels", labels);
  }

  resizeCanvas(bounds: Bounds): void {
    this.changes.write<AbstractShape, "bounds">(this.canvas, "bounds", bounds);
  }

  /**
   * Puts border nodes back on their hosts and the ends of edges on the outlines of their shapes. A model that is
   * read keeps its border nodes where they were stored.
   */
  settle({ keepsBorderNodes = false } = {}): void {
    for (let round = 0; this.#moved.size > 0 && round < maxSettleRounds; round++) {
      const moved = [...this.#moved];
      this.#moved.clear();
      if (!keepsBorderNodes) for (const shape of moved) this.#placeBorderNodes(shape);
      const affected = moved.flatMap((shape) => [shape, ...dockedTo(shape)]);
      const edges = new Set(affected.filter((shape) => shape instanceof Edge));
      for (const edge of edges) this.#setDockers(edge, dockEnds(edge.dockers));
    }
    this.#moved.clear();
  }

  /** Puts the shape, if it is a border node, and the border nodes on it and inside it back on their hosts. */
  #placeBorderNodes(shape: Shape): void {
    if (shape instanceof Node) {
      this.#placeOnBorder(shape);
      this.#placeOnLine(shape);
    }
    for (const docked of dockedTo(shape)) if (docked instanceof Node) this.#placeOnBorder(docked);
  }

  /** Where the shape was before the edit began, in canvas units. */
  boundsBefore(shape: Shape): Bounds {
    const bounds = this.changes.before<AbstractShape, "bounds">(shape, "bounds");
    const parent = this.changes.before(shape, "parent");
    return parent instanceof Shape ? bounds.moveBy(this.boundsBefore(parent).upperLeft) : bounds;
  }

  /** Grows the canvas until there is room right of and below all shapes. */
  updateSize(): void {
    this.#growCanvas(this.canvas.children, canvasMargin);
  }

  /** Makes room right of and below all shapes, and what is inside them, that come nearer to the border than `room`. */
  #growCanvas(shapes: Iterable<Shape>, room: number): void {
    let bounds = this.canvas.bounds;
    for (const shape of [...shapes].flatMap((shape) => [shape, ...shape.getChildShapes(true)])) {
      const { right, bottom } = shape.absoluteBounds;
      if (right + room <= bounds.right && bottom + room <= bounds.bottom) continue;
      bounds = bounds.include(new Bounds(0, 0, right + canvasMargin, bottom + canvasMargin));
    }
    this.resizeCanvas(bounds);
  }

  /**
   * Settles, runs the layout rules of all shapes that changed or hold changed ones and those of the canvas, and grows
   * the canvas where something sticks out.
   */
  finish(): void {
    this.settle();
    const touched = new Set<Shape>();
    for (const target of this.changes.targets) {
      let shape = target instanceof Shape ? (target as Parent) : undefined;
      while (shape instanceof Shape && shape.parent) {
        if (shape.stencil.layout.length > 0) touched.add(shape);
        shape = shape.parent;
      }
    }
    const depth = (shape: Shape): number => (shape.parent instanceof Shape ? depth(shape.parent) + 1 : 0);
    for (const shape of [...touched].sort((a, b) => depth(b) - depth(a))) {
      for (const name of shape.stencil.layout) this.hooks.layout.get(name)?.(this, shape);
    }
    for (const name of this.canvas.stencil.layout) this.hooks.canvasLayout.get(name)?.(this, this.canvas);
    this.settle();
    const moved = [...this.changes.targets].filter((target) => target instanceof Shape);
    const hasMoved = (shape: Shape) =>
      this.changes.has<AbstractShape>(shape, "bounds") || this.changes.has(shape, "parent");
    this.#growCanvas(
      moved.filter((shape) => shape.parent && hasMoved(shape)),
      0,
    );
  }

  #setDockers(edge: Edge, dockers: readonly Docker[]): void {
    if (dockers === edge.dockers) return;
    const { points, absoluteXY, labels } = edge;
    this.changes.write(edge, "dockers", dockers as Edge["dockers"]);
    this.changes.write<AbstractShape, "bounds">(edge, "bounds", Bounds.around(edge.points));
    this.#moved.add(edge);
    if (labels.length > 0) this.setLabels(edge, followLabels(labels, points, edge.points));
    for (const node of edge.children) {
      const place = followSegment(add(absoluteXY, node.bounds.center), points, edge.points);
      if (node instanceof Node) this.#centerAt(node, place);
    }
  }

  #placeOnBorder(node: Node): void {
    if (node.dock) this.#centerAt(node, borderPlace(node.dock));
  }

  /** Nodes that an edge holds stand on its line. */
  #placeOnLine(node: Node): void {
    if (!(node.parent instanceof Edge)) return;
    this.#centerAt(node, nearestOnLine(node.parent.points, node.absoluteBounds.center).point);
  }

  /** @param place in canvas units */
  #centerAt(node: Node, place: Point): void {
    if (!node.parent) return;
    const center = subtract(place, node.parent.absoluteXY);
    const { x, y } = node.bounds.center;
    // A rounding error must not count as a move.
    if (Math.abs(center.x - x) + Math.abs(center.y - y) > 1e-6)
      this.setBounds(node, node.bounds.centerMoveTo(center));
  }

  #scaleDocks(node: Node, scale: Point): void {
    const scaled = ({ shape, referencePoint: { x, y } }: Dock): Dock => ({
      shape,
      referencePoint: { x: x * scale.x, y: y * scale.y },
    });
    for (const docked of new Set(node.getAllDockedShapes())) {
      if (docked instanceof Node && docked.dock?.shape === node)
        this.changes.write(docked, "dock", scaled(docked.dock));
      if (!(docked instanceof Edge)) continue;
      const dockers = docked.dockers.map((docker) =>
        docker.dock?.shape === node ? { ...docker, dock: scaled(docker.dock) } : docker,
      );
      this.#setDockers(docked, dockers);
    }
  }

  /** Frees whatever docks one of the two shapes to the other. */
  #undock(a: Shape, b: Shape): void {
    for (const [shape, other] of [
      [a, b],
      [b, a],
    ] as const) {
      if (shape instanceof Edge && shape.getSource() === other) this.dock(shape, "source", undefined);
      if (shape instanceof Edge && shape.getTarget() === other) this.dock(shape, "target", undefined);
      if (shape instanceof Node && shape.dock?.shape === other) this.attach(shape, undefined);
    }
  }

  /** Frees all connections between the shape or its content and the rest of the diagram. */
  #disconnect(shape: Shape): void {
    const leaving = new Set<AbstractShape>([shape, ...shape.getChildShapes(true)]);
    for (const member of leaving) {
      if (!(member instanceof Shape)) continue;
      if (member instanceof Edge) {
        this.dock(member, "source", undefined);
        this.dock(member, "target", undefined);
      }
      for (const other of member.getAllDockedShapes()) {
        if (!leaving.has(other)) this.#undock(member, other);
      }
    }
  }

  #leaveParent(shape: Shape, parent: Parent): void {
    const children = parent.children.filter((child) => child !== shape);
    this.changes.write<AbstractShape, "children">(parent, "children", children);
  }

  #link(shape: Shape, own: "incoming" | "outgoing", other: Shape, its: "incoming" | "outgoing"): void {
    this.changes.write(shape, own, [...shape[own], other]);
    this.changes.write(other, its, [...other[its], shape]);
  }

  #unlink(shape: Shape, own: "incoming" | "outgoing", other: Shape, its: "incoming" | "outgoing"): void {
    this.changes.write(shape, own, without(shape[own], other));
    this.changes.write(other, its, without(other[its], shape));
  }
}

/** The edges that end at the shape or inside it, and the border nodes there. */
const dockedTo = (shape: Shape): Shape[] =>
  [shape, ...shape.getChildShapes(true)].flatMap((host) =>
    host
      .getAllDockedShapes()
      .filter((other) => other instanceof Edge || (other instanceof Node && other.dock?.shape === host)),
  );

/** Two shapes can be joined twice; then one of the entries stays. */
function without(shapes: readonly Shape[], shape: Shape): readonly Shape[] {
  const index = shapes.indexOf(shape);
  return index < 0 ? shapes : shapes.toSpliced(index, 1);
}
