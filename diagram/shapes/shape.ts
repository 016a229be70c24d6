import { newId } from "#base/id";
import type { Bounds, FigureLabel, Point, Stencil } from "#diagram/core";
import type { Canvas } from "./canvas.ts";
import type { Edge } from "./edge.ts";
import type { LabelJson } from "./model-json.ts";
import type { Node } from "./node.ts";

/** What can hold nodes. Edges hold the nodes that sit on their line; only the canvas holds edges. */
export type Parent = Canvas | Node | Edge;

export type Values = ReadonlyMap<string, unknown>;

export const provideId = (): string => `sid-${newId().toUpperCase()}`;

const none: readonly never[] = [];
const noValues: Values = new Map();

/**
 * What the canvas, nodes and edges have in common. Their fields hold immutable values, which only an
 * `Edit` replaces, so that every change can be undone.
 */
export abstract class AbstractShape {
  abstract readonly stencil: Stencil;
  /** Relative to the parent's upper left corner. */
  readonly bounds: Bounds;
  readonly children: readonly Shape[] = none;
  /** The stencil's properties by key, such as "diagram-name". */
  readonly properties: Values;
  /** Values that a model carries under keys that the stencil doesn't know. They are written back with it. */
  readonly hiddenProperties: Values = noValues;

  constructor(
    /** Identifies the shape in the model. */
    readonly resourceId: string,
    /** With a super stencil, the shape is of that one and takes only this one's default values. */
    stencil: Stencil,
    bounds: Bounds,
  ) {
    this.bounds = bounds;
    const { defaults } = stencil.shapeStencil;
    this.properties = defaults;
    if (defaults === stencil.defaults) return;
    const overrides = [...stencil.defaults];
    this.properties = new Map([...defaults, ...overrides.filter(([key]) => defaults.has(key))]);
    this.hiddenProperties = new Map(overrides.filter(([key]) => !defaults.has(key)));
  }

  /** The upper left corner in canvas units. */
  abstract get absoluteXY(): Point;

  /** In canvas units. */
  get absoluteCenterXY(): Point {
    return this.absoluteBounds.center;
  }

  get absoluteBounds(): Bounds {
    return this.bounds.moveTo(this.absoluteXY);
  }

  property(key: string): unknown {
    return this.properties.get(key) ?? this.hiddenProperties.get(key);
  }

  /** The shapes inside, in their order; with `deep` at every depth, each before its own content. */
  getChildShapes(deep = false): Shape[] {
    if (!deep || this.children.length === 0) return [...this.children];
    const found: Shape[] = [];
    const collect = (parent: AbstractShape) => {
      for (const child of parent.children) {
        found.push(child);
        collect(child);
      }
    };
    collect(this);
    return found;
  }

  getChildNodes(deep = false): Node[] {
    return this.getChildShapes(deep).filter(({ stencil }) => stencil.type === "node") as Node[];
  }

  getChildEdges(deep = false): Edge[] {
    return this.getChildShapes(deep).filter(({ stencil }) => stencil.type === "edge") as Edge[];
  }

  /** Whether the shape lies inside this one, at any depth. */
  hasChildShape(shape: Shape): boolean {
    return shape.getParents().includes(this);
  }

  getChildById(resourceId: string, deep = false): Shape | undefined {
    return this.getChildShapes(deep).find((child) => child.resourceId === resourceId);
  }

  /** At any depth. The id may be a reference, which begins with "#". */
  getChildShapeByResourceId(resourceId: string): Shape | undefined {
    return this.getChildById(resourceId.replace(/^#/, ""), true);
  }

  /** Nothing while the shape isn't in a diagram. */
  abstract getCanvas(): Canvas | undefined;

  /**
   * For hosts and plugins: changes a value as part of the edit that is running, or in a step of its own.
   * @param force tells listeners also of a value that is held already, such as a list that was changed in place
   */
  setProperty(key: string, value: unknown, force?: boolean): void {
    const isForced = force === true;
    this.getCanvas()?.apply("Change property", (edit) => edit.setProperty(this, key, value, isForced));
  }

  /** What holds this one, from the innermost to the canvas. */
  getParents(): AbstractShape[] {
    return [];
  }
}

/** A node or an edge: all that users draw, select and connect. */
export abstract class Shape extends AbstractShape {
  /** Nothing while the shape isn't in the diagram. */
  readonly parent: Parent | undefined = undefined;
  /** The shapes at which this one begins: the source of an edge, the host of a node on a border; and edges that end here. */
  readonly incoming: readonly Shape[] = none;
  /** Edges and border nodes that begin here; and the target of an edge. */
  readonly outgoing: readonly Shape[] = none;
  /** Labels that were moved from where the stencil puts them. */
  readonly labels: readonly LabelJson[] = none;

  /** The first label whose id in the stencil's view ends so. */
  getLabel(ref: string): FigureLabel | undefined {
    return ref ? this.stencil.figure.labels.find(({ id }) => id.endsWith(ref)) : undefined;
  }

  get absoluteXY(): Point {
    const corner = this.bounds.upperLeft;
    if (!this.parent) return corner;
    const { x, y } = this.parent.absoluteXY;
    return { x: x + corner.x, y: y + corner.y };
  }

  override getParents(): AbstractShape[] {
    return this.parent ? [this.parent, ...this.parent.getParents()] : [];
  }

  override getCanvas(): Canvas | undefined {
    return this.parent?.getCanvas();
  }

  getIncomingNodes(): Node[] {
    return this.incoming.filter(({ stencil }) => stencil.type === "node") as Node[];
  }

  getOutgoingNodes(): Node[] {
    return this.outgoing.filter(({ stencil }) => stencil.type === "node") as Node[];
  }

  getAllDockedShapes(): Shape[] {
    return [...this.incoming, ...this.outgoing];
  }

  /** Whether the other one is this shape or lies inside it. */
  contains(other: AbstractShape | undefined): boolean {
    for (let shape = other; shape; shape = shape instanceof Shape ? shape.parent : undefined) {
      if (shape === this) return true;
    }
    return false;
  }
}
