/*
 * Turns a short description of a process into the diagram JSON that the modeler stores. Steps are
 * first placed as boxes in canvas coordinates; flows and the pool are then derived from those
 * boxes, and at last each step is drawn into its holder, with bounds relative to it. The order of
 * the steps counts: a sub-process must come before the steps inside it, and an activity before the
 * events on its border.
 */
import { isBoundaryEvent, rootStencil, stencilNamespace, stencils } from "../bpmn/language/stencils.ts";
import { around, type Box, bottom, center, centeredAt, type Point, right } from "../bpmn/model/geometry.ts";
import type { BoundsJson, DiagramJson, Properties, ShapeJson } from "../bpmn/model/model-json.ts";

/** A model in a few words. Steps stand in the columns and rows of a grid. */
export interface Sketch {
  key: string;
  name: string;
  /** Further settings of the process. */
  properties?: Properties;
  /** From the top, each with a number of rows. */
  lanes?: { name: string; rows: number }[];
  steps: Step[];
  flows: Flow[];
}

export interface Step {
  kind: string;
  id: string;
  name: string;
  properties: Properties;
  /** Column and row; without them it stands behind the step before it. */
  at?: readonly [number, number];
  /** The activity on whose border it sits. */
  on?: string;
  /** The sub-process that holds it, with a grid of its own. */
  inside?: string;
  /** Columns and rows that a sub-process takes. */
  size?: readonly [number, number];
}

export interface Flow {
  kind: string;
  from: string;
  to: string;
  name: string;
  properties: Properties;
  /** Columns and rows where it bends, if not where it would by itself. */
  via?: (readonly [number, number])[];
}

type Place = Pick<Step, "at" | "on" | "inside" | "size">;

export const step = (
  kind: string,
  id: string,
  name = "",
  properties: Properties = {},
  place: Place = {},
): Step => ({ kind, id, name, properties, ...place });

/** A setting that an expression gives. */
export const fill = (expression: string): string => `\${${expression}}`;

/**
 * The condition is written without the dollar sign and braces, as fill adds them. An empty
 * condition gives a plain flow.
 */
export const flow = (from: string, to: string, name = "", condition = ""): Flow => ({
  kind: "SequenceFlow",
  from,
  to,
  name,
  properties: condition
    ? {
        conditionexpression: { expression: { type: "static", staticValue: fill(condition) } },
        conditiontype: "Expression",
        showdiamondmarker: true,
      }
    : {},
});

/** The same flow on another way. */
export const through = (each: Flow, ...via: (readonly [number, number])[]): Flow => ({ ...each, via });

/** Taken when no condition holds. */
export const otherwise = (from: string, to: string, name = ""): Flow => ({
  ...flow(from, to, name),
  properties: { defaultflow: true },
});

/**
 * With a step of 100 by 80 in column 1, row 0 and no lanes, the center is at x = 40 + 1.5 * 150 =
 * 265, y = 40 + 55 = 95.
 */
const cell = { width: 150, height: 110 };
const corner: Point = { x: 40, y: 40 };
/** What a sub-process takes on top of its grid. */
const titleRoom = 25;
/** The bands with the names of a pool and of its lanes. */
const band = 30;

/** Draws a sketch as the modeler stores it. */
export function drawModel({ key, name, properties, lanes = [], steps, flows }: Sketch): DiagramJson {
  // This offset leaves out the corner, which placeSteps adds itself; the left below includes it.
  // With lanes, the grid begins at 40 + 60 = 100.
  const boxes = placeSteps(steps, lanes.length > 0 ? 2 * band : 0);
  const left = corner.x + (lanes.length > 0 ? 2 * band : 0);
  const edges = flows.map((each) => drawFlow(each, boxes, steps, left));
  const pool = lanes.length > 0 ? drawPool(key, name, lanes, around(boxes.values())) : undefined;
  const shapes: ShapeJson[] = pool ? [pool] : [];

  // Steps drawn so far, by id, so that later ones can be put inside them. An event on the border
  // of a step in a sub-process has to name that sub-process as inside too, because only inside is
  // looked up here.
  const holders = new Map<string, { record: ShapeJson; box: Box }>();
  for (const each of steps) {
    const box = boxes.get(each.id) as Box;
    // An event on a border belongs where its activity does.
    const holder = holders.get(each.inside ?? "") ?? laneAt(pool, center(boxes.get(each.on ?? "") ?? box));
    // Without a sub-process or lane, the origin is zero and the step goes straight onto the
    // canvas.
    const record = drawStep(each, box, holder?.box ?? { x: 0, y: 0 }, steps, flows, boxes);
    (holder?.record.childShapes ?? shapes).push(record);
    holders.set(each.id, { record, box });
  }

  const extent = around([...boxes.values(), ...(pool?.bounds ? [boxOf(pool.bounds)] : [])]);
  // The sketch's properties come last and can override the defaults. Flows stay children of the
  // canvas even between steps in a lane, so their bends need no conversion.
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
    childShapes: [...shapes, ...edges],
  };
}

function placeSteps(steps: Step[], left: number): Map<string, Box> {
  const boxes = new Map<string, Box>();
  // The last column and row taken in each grid, by the id of the sub-process; the empty string is
  // the canvas.
  const last = new Map<string, readonly [number, number]>();
  for (const { id, kind, at, on, inside = "", size } of steps) {
    const host = boxes.get(on ?? "");
    if (host) {
      const events = steps.filter((other) => other.on === on);
      // Events share the lower border evenly: two sit at 1/3 and 2/3 of the width, a single one at
      // 3/4.
      const share = (events.findIndex((other) => other.id === id) + 1) / (events.length + 1);
      const middle = { x: host.x + host.width * (events.length > 1 ? share : 0.75), y: bottom(host) };
      boxes.set(id, centeredAt(middle, sizeOf(kind)));
      // Skips the update of last, so an event on a border takes no cell.
      continue;
    }
    // The first step of a grid lands in column 0, row 0; the one after a step at [2, 1] in [3, 1].
    const [column, row] = at ?? [(last.get(inside)?.[0] ?? -1) + 1, last.get(inside)?.[1] ?? 0];
    const outer = boxes.get(inside);
    // A sub-process is taller than its cells by titleRoom and centered on them, so it begins half
    // of that above them. Adding the half here lines up the inner rows with the outer ones.
    const start = outer ? { x: outer.x, y: outer.y + titleRoom / 2 } : { x: corner.x + left, y: corner.y };
    const [columns, rows] = size ?? [1, 1];
    const middle = {
      x: start.x + (column + columns / 2) * cell.width,
      y: start.y + (row + rows / 2) * cell.height,
    };
    const own = size && { width: columns * cell.width, height: rows * cell.height + titleRoom };
    boxes.set(id, centeredAt(middle, own ?? sizeOf(kind)));
    // A sub-process of 3 columns at column 1 ends in column 3, so the next step goes to column 4.
    last.set(inside, [column + columns - 1, row]);
  }
  return boxes;
}

const sizeOf = (kind: string) => stencils.get(kind)?.size ?? { width: 100, height: 80 };

function drawStep(
  { id, kind, name, properties, on }: Step,
  box: Box,
  origin: Point,
  steps: Step[],
  flows: Flow[],
  boxes: Map<string, Box>,
): ShapeJson {
  const host = boxes.get(on ?? "");
  // Events on the step's border are listed as outgoing next to its flows.
  const events = steps.filter((other) => other.on === id).map((other) => other.id);
  const own = flows.filter(({ from }) => from === id).map(flowId);
  return {
    resourceId: id,
    stencil: { id: kind },
    properties: { overrideid: id, name, ...properties },
    bounds: boundsOf({ ...box, x: box.x - origin.x, y: box.y - origin.y }),
    childShapes: [],
    outgoing: [...events, ...own].map((resourceId) => ({ resourceId })),
    dockers: host && isBoundaryEvent(kind) ? [{ x: center(box).x - host.x, y: center(box).y - host.y }] : [],
    // Beside the flow that leaves the event downwards.
    ...(host && name && { labels: [{ ref: "text_name", x: 20, y: 32, valign: "top", align: "left" }] }),
  };
}

/**
 * Used for the flow itself and for the reference in its source, which must agree. Two flows from
 * one step to the same other step would share an id.
 */
const flowId = ({ from, to }: Flow): string => `${from}-${to}`;

function drawFlow(each: Flow, boxes: Map<string, Box>, steps: Step[], left: number): ShapeJson {
  const [from, to] = [boxes.get(each.from), boxes.get(each.to)];
  // If neither end is known, the message names the source.
  if (!from || !to) throw new Error(`No step has the id ${from ? each.to : each.from}`);
  const [start, end] = [center(from), center(to)];
  // Gateways and events on a border are left upwards or downwards, all else sideways.
  const kind = steps.find(({ id }) => id === each.from)?.kind ?? "";
  const isUpright = kind.endsWith("Gateway") || isBoundaryEvent(kind);
  // From (100, 100) to (400, 300), a gateway's flow bends at (100, 300), a task's at (400, 100).
  const corners = [isUpright ? { x: start.x, y: end.y } : { x: end.x, y: start.y }];
  const isStraight = start.x === end.x || start.y === end.y;
  // Cells in via count on the canvas grid, even for steps in a sub-process. An empty list counts
  // as given and yields a direct line.
  const bends =
    each.via?.map(([column, row]) => ({
      x: left + (column + 0.5) * cell.width,
      y: corner.y + (row + 0.5) * cell.height,
    })) ?? (isStraight ? [] : corners);
  const target = { resourceId: each.to };
  // The first and last docker are relative to the shapes they touch, the bends between them to the
  // canvas.
  return {
    resourceId: flowId(each),
    stencil: { id: each.kind },
    properties: { name: each.name, ...each.properties },
    bounds: boundsOf(around([start, ...bends, end]) ?? from),
    childShapes: [],
    outgoing: [target],
    dockers: [half(from), ...bends, half(to)],
    target,
  };
}

const half = ({ width, height }: Box): Point => ({ x: width / 2, y: height / 2 });

function drawPool(
  key: string,
  name: string,
  lanes: { name: string; rows: number }[],
  steps: Box | undefined,
): ShapeJson {
  // Leaves 40 to the right of the last step: steps that end at 940 give a width of 940 from x =
  // 40, so up to 980.
  const width = (steps ? right(steps) : 600) - corner.x + 40;
  let top = 0;
  // Lanes are stacked in pool coordinates: with 2 rows and 1 row they begin at 0 and 220, and the
  // pool is 330 high. The height follows from the rows alone, so these have to cover the steps.
  const childShapes = lanes.map((lane, index): ShapeJson => {
    const y = top;
    top += lane.rows * cell.height;
    return {
      resourceId: `${key}-lane-${index + 1}`,
      stencil: { id: "Lane" },
      properties: { name: lane.name, showcaption: true },
      bounds: boundsOf({ x: band, y, width: width - band, height: lane.rows * cell.height }),
      childShapes: [],
      outgoing: [],
      dockers: [],
    };
  });
  return {
    resourceId: `${key}-pool`,
    stencil: { id: "Pool" },
    properties: { name },
    bounds: boundsOf({ ...corner, width, height: top }),
    childShapes,
    outgoing: [],
    dockers: [],
  };
}

/** The lane at a point of the canvas. */
function laneAt(pool: ShapeJson | undefined, { y }: Point): { record: ShapeJson; box: Box } | undefined {
  for (const record of pool?.childShapes ?? []) {
    const box = boxOf(record.bounds as BoundsJson);
    // A lane's bounds are relative to the pool, which stands at the corner.
    const placed = { ...box, x: box.x + corner.x, y: box.y + corner.y };
    // The lower edge is excluded, so a point on the border of two lanes belongs to the lower one.
    if (y >= placed.y && y < bottom(placed)) return { record, box: placed };
  }
  return undefined;
}

const boundsOf = ({ x, y, width, height }: Box): BoundsJson => ({
  lowerRight: { x: x + width, y: y + height },
  upperLeft: { x, y },
});

/**
 * The inverse of boundsOf.
 */
const boxOf = ({ upperLeft, lowerRight }: BoundsJson): Box => ({
  ...upperLeft,
  width: lowerRight.x - upperLeft.x,
  height: lowerRight.y - upperLeft.y,
});
