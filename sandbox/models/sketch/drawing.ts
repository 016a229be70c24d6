/*
 * Turns a sketch, whose steps lie in grid cells, into the JSON of a diagram. The constructor of
 * Drawing gives each step a box in canvas coordinates, and shapes() then nests the records in
 * lanes and sub-processes, where bounds are relative to the holder. Flows stay at the top level
 * and find their ends by the ids of steps. A step must come after the sub-process it is in and the
 * activity it sits on, as both are looked up when it is placed.
 */
import type { BoundsJson, DiagramJson, ShapeJson } from "#sandbox/models/bpmn";
import {
  type Box,
  bottom,
  boundingBox,
  center,
  centeredAt,
  isBoundaryEvent,
  type Point,
  right,
  rootStencil,
  stencilNamespace,
  stencils,
} from "#sandbox/models/bpmn";
import type { Cell, Flow, Sketch, Step } from "./sketch.ts";

const cell = { width: 150, height: 110 };
const corner: Point = { x: 40, y: 40 };
/** What a sub-process takes on top of its grid. */
const titleRoom = 25;
/** The bands with the names of a pool and of its lanes. */
const band = 30;

/** Draws a sketch as the modeler stores it. */
export function drawModel(sketch: Sketch): DiagramJson {
  const { key, name, properties } = sketch;
  const childShapes = new Drawing(sketch).shapes();
  // Only the lower right corners matter, as the canvas begins at 0. It grows beyond its least size
  // if a shape comes closer than 100 to the edge.
  const extent = boundingBox(childShapes.flatMap(({ bounds }) => (bounds ? [bounds.lowerRight] : [])));
  return {
    modelId: key,
    resourceId: "canvas",
    stencil: { id: rootStencil },
    stencilset: { namespace: stencilNamespace, url: "../editor/stencilsets/bpmn2.0/bpmn2.0.json" },
    properties: { process_id: key, name, isexecutable: true, ...properties },
    bounds: boundsOf({
      x: 0,
      y: 0,
      width: Math.max(1600, extent ? right(extent) + 100 : 0),
      height: Math.max(1050, extent ? bottom(extent) + 100 : 0),
    }),
    childShapes,
  };
}

class Drawing {
  readonly #sketch: Sketch;
  /** Where the grid begins. */
  readonly #origin: Point;
  /** Steps on the canvas. */
  readonly #boxes = new Map<string, Box>();

  constructor(sketch: Sketch) {
    this.#sketch = sketch;
    // With lanes the grid moves right by two bands, one for the name of the pool and one for those
    // of the lanes. The height stays, so the rows of the grid match those of the lanes.
    this.#origin = sketch.lanes ? { ...corner, x: corner.x + 2 * band } : corner;
    // The last cell taken in each sub-process, with an empty id for the top level.
    const last = new Map<string, Cell>();
    for (const step of sketch.steps) {
      const { at, on, inside = "", size = [1, 1] } = step;
      // A step without a cell goes right of the one before it in the same holder, and the first to
      // [0, 0]. After a step of two columns at column 1, the next gets column 3.
      const [column, row] = at ?? [(last.get(inside)?.[0] ?? -1) + 1, last.get(inside)?.[1] ?? 0];
      // Events on a border take no cell, so they don't move the steps that follow.
      if (!on) last.set(inside, [column + size[0] - 1, row]);
      this.#boxes.set(step.id, on ? this.#onBorder(step, this.#box(on)) : this.#inGrid(step, [column, row]));
    }
  }

  shapes(): ShapeJson[] {
    const { steps, flows, lanes } = this.#sketch;
    const pool = lanes && this.#pool(lanes);
    const shapes = pool ? [pool] : [];
    // The boxes are kept in canvas coordinates beside the records, so the bounds of nested steps
    // can be computed from them at any depth.
    const holders = new Map<string, { record: ShapeJson; box: Box }>();
    for (const step of steps) {
      const box = this.#box(step.id);
      // An event on a border belongs where its activity does.
      const holder =
        holders.get(step.inside ?? "") ?? laneAt(pool, center(step.on ? this.#box(step.on) : box));
      const record = this.#step(step, box, holder?.box ?? { x: 0, y: 0 });
      (holder?.record.childShapes ?? shapes).push(record);
      // Steps that come later are added to the childShapes of this same record.
      holders.set(step.id, { record, box });
    }
    return [...shapes, ...flows.map((flow) => this.#flow(flow))];
  }

  #box(id: string): Box {
    const box = this.#boxes.get(id);
    // This also catches steps in the wrong order and flows to unknown ids.
    if (!box) throw new Error(`No step before has the id ${id}`);
    return box;
  }

  #onBorder({ id, on, kind }: Step, host: Box): Box {
    const events = this.#sketch.steps.filter((other) => other.on === on);
    // Two events sit at a third and two thirds of the lower border. A single one sits at three
    // quarters, so 75 from the left of an activity 100 wide.
    const share = (events.findIndex((other) => other.id === id) + 1) / (events.length + 1);
    const x = host.x + host.width * (events.length > 1 ? share : 0.75);
    return centeredAt({ x, y: bottom(host) }, sizeOf(kind));
  }

  #inGrid({ kind, inside, size }: Step, [column, row]: Cell): Box {
    const outer = inside && this.#box(inside);
    // Half of the title room is above the cells of a sub-process, so its inner grid meets the
    // outer one. With the grid at (40, 40), a size of [2, 1] at [1, 0] gives a box from (190,
    // 27.5) to (490, 162.5), and its inner grid begins at (190, 40).
    const { x, y } = outer ? { x: outer.x, y: outer.y + titleRoom / 2 } : this.#origin;
    const [columns, rows] = size ?? [1, 1];
    const middle = {
      x: x + (column + columns / 2) * cell.width,
      y: y + (row + rows / 2) * cell.height,
    };
    const own = size && { width: columns * cell.width, height: rows * cell.height + titleRoom };
    return centeredAt(middle, own ?? sizeOf(kind));
  }

  #step({ id, kind, name, properties, on }: Step, box: Box, origin: Point): ShapeJson {
    const { steps, flows } = this.#sketch;
    // An activity lists the events on its border in "outgoing" too, ahead of its flows.
    const events = steps.filter((other) => other.on === id).map((other) => other.id);
    const own = flows.filter(({ from }) => from === id).map(flowId);
    // The docker of such an event is relative to the upper left corner of its activity, unlike the
    // bounds, which are relative to the holder.
    const host = on && this.#box(on);
    const { x, y } = center(box);
    return {
      resourceId: id,
      stencil: { id: kind },
      properties: { overrideid: id, name, ...properties },
      bounds: boundsOf({ ...box, x: box.x - origin.x, y: box.y - origin.y }),
      childShapes: [],
      outgoing: [...events, ...own].map((resourceId) => ({ resourceId })),
      dockers: host ? [{ x: x - host.x, y: y - host.y }] : [],
      // Beside the flow that leaves the event downwards.
      ...(host && name && { labels: [{ ref: "text_name", x: 20, y: 32, valign: "top", align: "left" }] }),
    };
  }

  #flow(flow: Flow): ShapeJson {
    const [from, to] = [this.#box(flow.from), this.#box(flow.to)];
    // Given bends are cells of the main grid, even for flows within a sub-process. An empty list
    // forces a straight line, as only a missing one leads to #corner().
    const bends = flow.via?.map((place) => this.#pointAt(place)) ?? this.#corner(flow);
    const target = { resourceId: flow.to };
    // The marker is for conditions on flows that leave something other than a gateway.
    const hasDiamond = flow.properties.conditiontype && !this.#kindOf(flow.from).endsWith("Gateway");
    return {
      resourceId: flowId(flow),
      stencil: { id: flow.kind },
      properties: { name: flow.name, ...flow.properties, ...(hasDiamond ? { showdiamondmarker: true } : {}) },
      bounds: boundsOf(boundingBox([center(from), ...bends, center(to)]) ?? from),
      childShapes: [],
      outgoing: [target],
      dockers: [half(from), ...bends, half(to)],
      target,
    };
  }

  #kindOf(stepId: string): string {
    return this.#sketch.steps.find(({ id }) => id === stepId)?.kind ?? "";
  }

  /**
   * The middle of a cell: without lanes, [1, 0] is at (265, 95).
   */
  #pointAt([column, row]: Cell): Point {
    const { x, y } = this.#origin;
    return { x: x + (column + 0.5) * cell.width, y: y + (row + 0.5) * cell.height };
  }

  /** Gateways and events on a border are left upwards or downwards, all else sideways. */
  #corner({ from, to }: Flow): Point[] {
    const [start, end] = [center(this.#box(from)), center(this.#box(to))];
    // Steps in one row or column need no bend.
    if (start.x === end.x || start.y === end.y) return [];
    const kind = this.#kindOf(from);
    const isUpright = kind.endsWith("Gateway") || isBoundaryEvent(kind);
    // From (100, 100) to (300, 200) a gateway bends at (100, 200), a task at (300, 100).
    return [isUpright ? { x: start.x, y: end.y } : { x: end.x, y: start.y }];
  }

  #pool(lanes: NonNullable<Sketch["lanes"]>): ShapeJson {
    const { key, name } = this.#sketch;
    const extent = boundingBox(this.#boxes.values());
    // The pool begins at the corner, so it ends 40 to the right of the last step.
    const width = (extent ? right(extent) : 600) - corner.x + 40;
    // Lanes are placed relative to the pool. With 2 rows and 1 row they begin at 0 and 220, and
    // the pool is 330 high.
    let top = 0;
    const childShapes = lanes.map((lane, index) => {
      const box = { x: band, y: top, width: width - band, height: lane.rows * cell.height };
      top += box.height;
      return swimlane("Lane", `${key}-lane-${index + 1}`, lane.name, box);
    });
    return { ...swimlane("Pool", `${key}-pool`, name, { ...corner, width, height: top }), childShapes };
  }
}

const sizeOf = (kind: string) => stencils.get(kind)?.size ?? { width: 100, height: 80 };

/**
 * Steps list their flows by this id and the flows carry it, so both must get it from here.
 */
const flowId = ({ from, to }: Flow): string => `${from}-${to}`;

/**
 * The ends of a flow are docked at the centers of its steps, measured from their own corners,
 * while bends are in canvas coordinates.
 */
const half = ({ width, height }: Box): Point => ({ x: width / 2, y: height / 2 });

const swimlane = (kind: string, resourceId: string, name: string, box: Box): ShapeJson => ({
  resourceId,
  stencil: { id: kind },
  properties: { name, ...(kind === "Lane" && { showcaption: true }) },
  bounds: boundsOf(box),
  childShapes: [],
  outgoing: [],
  dockers: [],
});

/** The lane at a point of the canvas. */
function laneAt(pool: ShapeJson | undefined, { y }: Point): { record: ShapeJson; box: Box } | undefined {
  for (const record of pool?.childShapes ?? []) {
    const inPool = boxOf(record.bounds as BoundsJson);
    // The bounds of a lane are relative to the pool, so its corner is added to compare them with a
    // point on the canvas.
    const box = { ...inPool, x: inPool.x + corner.x, y: inPool.y + corner.y };
    // A point exactly between two lanes belongs to the lower one. Outside of all lanes there is no
    // holder, and the step goes to the top level.
    if (y >= box.y && y < bottom(box)) return { record, box };
  }
  return undefined;
}

const boundsOf = ({ x, y, width, height }: Box): BoundsJson => ({
  lowerRight: { x: x + width, y: y + height },
  upperLeft: { x, y },
});

const boxOf = ({ upperLeft, lowerRight }: BoundsJson): Box => ({
  ...upperLeft,
  width: lowerRight.x - upperLeft.x,
  height: lowerRight.y - upperLeft.y,
});
