/*
 * Connected nodes without a place are turned into grid cells, and the cells into coordinates, with
 * one band of rows for each leaf lane or a single band without lanes. This grid is used when the
 * scope has no placed flow node yet; what is still unplaced after it goes to placeAdditional.
 * Boundary events come last, because their positions are computed from the boxes of their hosts.
 */
import { bottom, type Point } from "../model/geometry.ts";
import { isFlowNode } from "../model/stencils.ts";
import { placeAdditional } from "./additional-steps.ts";
import { arrangeNotes, arrangeSteps, type Cell } from "./grid.ts";
import type { NodePiece, Piece } from "./piece.ts";
import { type Plan, sizeOf } from "./plan.ts";
import { gap, margin } from "./spacing.ts";

const emptyLane = 100;

/** Small shapes have their labels above or below. */
const minRow = 80;

/**
 * Lays out nodes that have no diagram information from left to right, with separate rows for each lane.
 *
 * @param at the corner from which they go on, unless lanes have places
 */
export function placeSteps(plan: Plan, scope: NodePiece | undefined, at: Point): void {
  const steps = plan.stepsOf(scope).filter(({ kind }) => kind !== "Pool");
  const isMissing = (node: NodePiece) => plan.unplaced.has(node) && !node.host;
  // Placed notes, groups and boundary events don't count. One placed flow node is enough to skip
  // the grid, which would otherwise be laid over the existing drawing.
  const isFresh = !steps.some((node) => isFlowNode(node.kind) && !node.host && !plan.unplaced.has(node));
  const lanes = scope?.kind === "Pool" ? plan.leafLanes(scope) : [];
  if (isFresh) placeGrid(plan, arrange(plan, scope, new Set(steps.filter(isMissing)), lanes), lanes, at);
  placeAdditional(plan, scope, steps.filter(isMissing), at);
  placeOnBorders(plan, steps);
}

interface Item extends Cell {
  readonly node: NodePiece;
  /** The lane, counted from the top. */
  readonly band: number;
}

/** Unconnected nodes, such as event sub-processes, are positioned afterwards. */
function arrange(
  plan: Plan,
  scope: NodePiece | undefined,
  missing: ReadonlySet<NodePiece>,
  lanes: readonly NodePiece[],
): Item[] {
  // A line at a boundary event counts as a line at its host, so the flow still orders the
  // activities.
  const nodeAt = (piece: Piece | undefined) => (piece?.isNode ? (piece.host ?? piece) : undefined);
  const pairs = plan.linesIn(scope).flatMap(({ source, target }) => {
    const [from, to] = [nodeAt(source.piece), nodeAt(target.piece)];
    return from && to && missing.has(from) && missing.has(to) ? [[from, to] as const] : [];
  });
  const isStep = ({ kind }: NodePiece) => isFlowNode(kind);
  const steps = [...new Set(pairs.flat())].filter(isStep);
  // In document order, not flow order.
  steps.sort((a, b) => a.order - b.order);
  // A step whose parent isn't one of the leaf lanes goes to the first band.
  const bands = steps.map(({ parent }) => (parent ? Math.max(0, lanes.indexOf(parent)) : 0));
  const indexes = new Map(steps.map((step, index) => [step, index]));
  const indexOf = (node: NodePiece) => indexes.get(node) ?? 0;

  const links = pairs.filter((pair) => pair.every(isStep));
  const cells = arrangeSteps(
    bands,
    links.map(([from, to]) => [indexOf(from), indexOf(to)]),
  );
  const notes = new Map<NodePiece, number>();
  for (const [from, to] of pairs) {
    // Pairs with exactly one flow node attach a note to it. A note with several lines keeps the
    // last host. The map's order also matches noteCells to their notes below, so both must be read
    // from the same map.
    if (isStep(from) !== isStep(to)) notes.set(isStep(from) ? to : from, indexOf(isStep(from) ? from : to));
  }
  const noteCells = arrangeNotes(cells, bands, [...notes.values()]);
  return [
    ...cells.map((cell, index) => ({ ...cell, node: steps[index], band: bands[index] ?? 0 })),
    ...[...notes].map(([node, host], index) => ({
      ...(noteCells[index] ?? { column: 0, row: 0 }),
      node,
      band: bands[host] ?? 0,
    })),
  ].flatMap((item) => (item.node ? [{ ...item, node: item.node }] : []));
}

function placeGrid(plan: Plan, items: readonly Item[], lanes: readonly NodePiece[], at: Point): void {
  const columns: number[] = [];
  // Widths are shared by all bands, so that columns line up across lanes.
  for (const { node, column } of items) columns[column] = Math.max(columns[column] ?? 0, sizeOf(node).width);
  const lefts = startsOf(columns, gap.column);
  // The last start includes a trailing gap. Two columns of 100 give the starts 0, 150 and 300, and
  // so a width of 60 + 300 + 40 = 400.
  const width = margin.left + (lefts.at(-1) ?? 0) + margin.right;

  let top = at.y;
  for (const band of lanes.length > 0 ? lanes.keys() : [0]) {
    const own = items.filter((item) => item.band === band);
    // Row -1 lies above the first row and needs index 0 in the arrays, so all rows of the band
    // shift by one. Rows below -1 would give negative indexes.
    const first = own.some(({ row }) => row < 0) ? -1 : 0;
    const rows: number[] = [];
    for (const { node, row } of own) {
      rows[row - first] = Math.max(rows[row - first] ?? minRow, sizeOf(node).height);
    }
    const tops = startsOf(rows, gap.row);
    // The trailing gap is taken off here: two rows of 80 end at 240, so the height is 30 + 240 -
    // 40 + 40 = 270.
    const height = own.length > 0 ? margin.top + (tops.at(-1) ?? 0) - gap.row + margin.bottom : emptyLane;

    const lane = lanes[band];
    // A lane that already has a box keeps it, and its steps are placed from that box. Without
    // lanes they start right at the given corner, with no margin.
    if (lane) lane.box ??= { x: at.x, y: top, width, height };
    const corner = lane?.box ? { x: lane.box.x + margin.left, y: lane.box.y + margin.top } : at;
    for (const { node, column, row } of own) {
      const size = sizeOf(node);
      plan.place(node, {
        x: corner.x + (lefts[column] ?? 0) + ((columns[column] ?? 0) - size.width) / 2,
        y: corner.y + (tops[row - first] ?? 0) + ((rows[row - first] ?? 0) - size.height) / 2,
      });
    }
    top = lane?.box ? bottom(lane.box) : top;
  }
}

/** The start offset of each cell in a row, followed by the row's end. */
function startsOf(sizes: readonly number[], between: number): number[] {
  const starts = [0];
  for (const size of sizes) starts.push((starts.at(-1) ?? 0) + (size ?? 0) + between);
  return starts;
}

/** Boundary events line up on the activity's bottom edge. */
function placeOnBorders(plan: Plan, steps: readonly NodePiece[]): void {
  const byHost = new Map<NodePiece, NodePiece[]>();
  for (const step of steps) {
    if (!step.host || !plan.unplaced.has(step)) continue;
    byHost.set(step.host, [...(byHost.get(step.host) ?? []), step]);
  }
  for (const [{ box }, events] of byHost) {
    for (const [index, event] of events.entries()) {
      if (!box) continue;
      const { width, height } = sizeOf(event);
      // Events split the edge into equal parts: two on a box from 100 to 400 have their middles at
      // 200 and 300.
      const x = box.x + (box.width * (index + 1)) / (events.length + 1);
      plan.place(event, { x: x - width / 2, y: bottom(box) - height / 2 });
    }
  }
}
