import { around, bottom, center, moved, movedBack, near, type Point, type Size } from "../model/geometry.ts";
import type { End, NodePiece, Piece } from "../read/piece.ts";
import { putIntoLanes, settle } from "./holders.ts";
import { moveAlone, moveLine, Plan } from "./plan.ts";
import { makeRoom } from "./room.ts";
import { routeMissing } from "./route-missing.ts";
import { fitSizes } from "./sizes.ts";
import { placeSteps } from "./steps.ts";
import { fitSubProcess } from "./sub-process.ts";
import { alignLanes, fitPool } from "./swimlanes.ts";
import { layLevel } from "./upright.ts";

const corner: Point = { x: 60, y: 60 };
const poolGap = 50;

interface Options {
  /** All pools and lanes are drawn with their names on top. */
  readonly isUpright: boolean;
  /** A file of our own has the place of everything, to the last shape. */
  readonly isExact: boolean;
}

/** Gives all pieces places that the file leaves out, and opens what it shows closed. */
export function layOut(pieces: readonly Piece[], { isUpright, isExact }: Options): void {
  const plan = new Plan(pieces);
  settle(plan);
  if (!isExact) putIntoLanes(plan);
  if (!isExact || plan.unplaced.size > 0) {
    fitSizes(plan);
    if (isUpright) layLevel(plan);
    const followEnds = watchLinesAcross(plan);
    placeInside(plan, undefined);
    for (const node of plan.inside(undefined)) if (node.kind === "Pool") alignLanes(plan, node);
    followEnds();
    moveIntoView(plan);
  }
  settle(plan);
  routeMissing(plan);
}

/** From the inside out, since the size of a sub-process depends on its steps. */
function placeInside(plan: Plan, scope: NodePiece | undefined): void {
  const steps = plan.stepsOf(scope);
  const pools = steps.filter(({ kind }) => kind === "Pool");
  const sizes = new Map<NodePiece, Size>();
  for (const step of steps) {
    if (!/Pool|SubProcess/.test(step.kind)) continue;
    placeInside(plan, step);
    sizes.set(step, step.kind === "Pool" ? fitPool(plan, step) : fitSubProcess(plan, step));
  }
  for (const pool of pools) {
    const area = around(pools.flatMap((other) => (!plan.unplaced.has(other) && other.box) || []));
    if (plan.unplaced.has(pool)) {
      plan.place(pool, area ? { x: area.x, y: bottom(area) + poolGap } : corner);
    }
  }

  const poolArea = around(pools.flatMap(({ box }) => box ?? []));
  const { x, y } = scope?.box ?? (poolArea ? { x: poolArea.x, y: bottom(poolArea) + poolGap } : corner);
  placeSteps(plan, scope, { x, y });
  makeRoom(plan, scope, sizes);
}

/** Lines from one pool or sub-process to another have to follow when these change on their own. */
function watchLinesAcross(plan: Plan): () => void {
  const places = new Map<Piece | undefined, Point>(
    plan.nodes.flatMap((node) => (node.box ? [[node, center(node.box)]] : [])),
  );
  const wayOf = ({ piece }: End): Point | undefined => {
    const before = places.get(piece);
    return before && piece?.isNode && piece.box ? movedBack(center(piece.box), before) : undefined;
  };
  return () => {
    const inside = new Set([undefined, ...plan.nodes].flatMap((scope) => plan.linesIn(scope)));
    for (const edge of plan.edges) {
      const [from, to] = [wayOf(edge.source), wayOf(edge.target)];
      if (!edge.isDrawn || inside.has(edge) || !from || !to) continue;
      if (near(from, to, 0.01)) moveLine(edge, from);
      else edge.isDrawn = false;
    }
  };
}

/** The editor's canvas begins at zero. */
function moveIntoView(plan: Plan): void {
  const labels = [...plan.nodes, ...plan.edges].flatMap(({ label }) => label ?? []);
  const bends = plan.edges.flatMap((edge) => edge.bends);
  const area = around([...plan.nodes.flatMap(({ box }) => box ?? []), ...labels, ...bends]);
  if (!area || (area.x >= 0 && area.y >= 0)) return;
  const way = {
    x: area.x < 0 ? Math.ceil(20 - area.x) : 0,
    y: area.y < 0 ? Math.ceil(20 - area.y) : 0,
  };
  for (const node of plan.nodes) moveAlone(node, way);
  for (const edge of plan.edges) {
    moveLine(edge, way);
    for (const end of [edge.source, edge.target]) if (!end.piece) end.aim = moved(end.aim, way);
  }
}
