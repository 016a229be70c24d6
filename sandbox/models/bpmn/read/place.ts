/*
 * Transfers the positions in a file's diagrams to the pieces, which are changed in place.
 * `placeDrawn` first finds a shift for each plane, then sets order, labels and boxes, then decides
 * which sub-processes are collapsed, and docks the edges last. This sequence matters, because both
 * the collapse test and the docking read the node boxes set before them.
 */
import {
  type EdgePiece,
  type End,
  isEdgePiece,
  isNode,
  type NodePiece,
  type Piece,
} from "../layout/piece.ts";
import {
  type Box,
  bottom,
  boundingBox,
  covers,
  holds,
  moved,
  near,
  type Point,
  rounded,
} from "../model/geometry.ts";
import { aimOf } from "../model/outline.ts";
import type { Drawn } from "./drawing.ts";

/** Between drawings that the file keeps apart. */
const gap = 60;

/** Applies the file's diagram information. Elements without any stay unpositioned. */
export function placeDrawn(pieces: readonly Piece[], drawings: ReadonlyMap<string, Drawn>): void {
  const nodes = pieces.filter(isNode);
  const shifts = shiftPlanes(nodes, drawings);
  for (const piece of pieces) {
    // Undrawn pieces keep their order among themselves: with 10 drawings, an undrawn piece of
    // order 3 gets 13, behind the highest drawn order of 9.
    const drawn = drawings.get(piece.element.id ?? "");
    // What isn't drawn comes last.
    piece.order = drawn ? drawn.order : drawings.size + piece.order;
    if (!drawn) continue;
    // Planes without a shift, such as the inside of a sub-process, keep the coordinates of the
    // file.
    const shift = shifts.get(drawn.plane) ?? { x: 0, y: 0 };
    if (drawn.label) piece.label = movedBox(drawn.label, shift);
    if (piece.isNode && drawn.box) piece.box = movedBox(drawn.box, shift);
  }
  for (const node of nodes) {
    if (/SubProcess$/.test(node.kind)) node.isCollapsed = isCollapsed(node, nodes, drawings);
  }
  for (const edge of pieces.filter(isEdgePiece)) {
    const drawn = drawings.get(edge.element.id ?? "");
    // A single waypoint doesn't make a line, so such an edge isn't placed here.
    if (drawn && drawn.line.length > 1) {
      const shift = shifts.get(drawn.plane) ?? { x: 0, y: 0 };
      placeLine(
        edge,
        withoutRepeats(drawn.line).map((point) => moved(point, shift)),
      );
    }
  }
}

const movedBox = (box: Box, shift: Point): Box => ({
  ...moved(box, shift),
  width: rounded(box.width),
  height: rounded(box.height),
});

/** Diagrams of several processes would overlap. The content of a sub-process is positioned later. */
function shiftPlanes(nodes: readonly NodePiece[], drawings: ReadonlyMap<string, Drawn>): Map<string, Point> {
  // A plane that shows the inside of a sub-process bears its id. Such planes take no part in the
  // stacking.
  const insides = new Set(
    nodes.filter(({ kind }) => /SubProcess$/.test(kind)).map(({ element }) => element.id),
  );
  // A map keeps the order of insertion, so planes are stacked in the order in which their first
  // boxed nodes occur.
  const planes = new Map<string, Box[]>();
  for (const { element } of nodes) {
    const { plane, box } = drawings.get(element.id ?? "") ?? {};
    if (plane === undefined || !box || insides.has(plane)) continue;
    const boxes = planes.get(plane);
    if (boxes) boxes.push(box);
    else planes.set(plane, [box]);
  }
  const shifts = new Map<string, Point>();
  let low: number | undefined;
  for (const [plane, boxes] of planes) {
    const area = boundingBox(boxes);
    if (!area) continue;
    // The first plane stays in place and the others go below it. If the previous one ends at 300
    // and this one begins at 80, it moves by 300 + 60 - 80 = 280.
    const y = low === undefined ? 0 : low + gap - area.y;
    shifts.set(plane, { x: 0, y });
    // Includes the shift, because the next plane must clear the moved position and not the one in
    // the file.
    low = bottom(area) + y;
  }
  return shifts;
}

/** If the file doesn't say, a sub-process counts as expanded when its steps lie within its bounds. */
function isCollapsed(
  node: NodePiece,
  nodes: readonly NodePiece[],
  drawings: ReadonlyMap<string, Drawn>,
): boolean {
  const drawn = drawings.get(node.element.id ?? "");
  // A sub-process that isn't drawn counts as expanded, since `undefined === false` is false.
  if (!drawn || drawn.isExpanded !== undefined) return drawn?.isExpanded === false;
  const steps = nodes.filter(({ parent }) => parent === node);
  // A single step within the bounds is enough. With no steps there, the sub-process counts as
  // collapsed.
  return !steps.some(({ box }) => box && node.box && holds(node.box, box));
}

const withoutRepeats = (line: readonly Point[]): Point[] =>
  line.filter((point, index) => {
    // Compares with the preceding point of the file's line, even if that point was dropped. A line
    // of two points stays whole, so that both ends remain.
    const before = line[index - 1];
    return index === 0 || line.length === 2 || !before || !near(point, before, 0.01);
  });

function placeLine(edge: EdgePiece, line: readonly Point[]): void {
  const [first, last] = [line[0], line.at(-1)];
  if (!first || !last) return;
  // An aim at a node depends on the node's box. If either box is missing, the edge stays untouched
  // rather than half placed.
  const isPlaced = ({ piece }: End) => !piece?.isNode || piece.box !== undefined;
  if (!isPlaced(edge.source) || !isPlaced(edge.target)) return;
  // The neighboring point shows from which side the line arrives. In a line of two points, each
  // end is the other's neighbor.
  edge.source = aimAt(edge.source, first, line[1] ?? last);
  edge.target = aimAt(edge.target, last, line.at(-2) ?? first);
  edge.bends = line.slice(1, -1);
  edge.isDrawn = true;
}

/**
 * The aim at a node is relative to the corner of its box: within a box at (100, 50), the point
 * (150, 80) gives (50, 30). An end without a piece keeps its point on the canvas, and an end at
 * another edge stays as it is.
 */
function aimAt(end: End, point: Point, before: Point): End {
  const { piece } = end;
  if (!piece) return { aim: point };
  if (!piece.isNode || !piece.box) return end;
  // Lines may run through a pool to its border from within.
  const isInside = covers(piece.box, before) && !near(before, point, 0.01);
  return {
    piece,
    aim: isInside ? moved(point, { x: -piece.box.x, y: -piece.box.y }) : aimOf(piece.box, point, before),
  };
}
