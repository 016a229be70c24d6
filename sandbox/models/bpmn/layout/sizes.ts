import { type Box, bottom, center, centeredAt, moved, type Point, type Size } from "../model/geometry.ts";
import { stencils } from "../model/stencils.ts";
import type { NodePiece, Piece } from "./piece.ts";
import type { Plan } from "./plan.ts";

/** Other tools draw events, gateways and data a little larger or smaller than the editor, which has one size for each. */
const hasFixedSize = (kind: string): boolean =>
  ["event", "gateway"].includes(stencils.get(kind)?.group ?? "") ||
  kind === "DataObject" ||
  kind === "DataStore";

const minSizes: Record<string, Size> = {
  activity: { width: 80, height: 60 },
  artifact: { width: 40, height: 24 },
};

/** Gives all small figures the sizes that the editor has for them. Their middles stay where they are. */
export function fitSizes(plan: Plan): void {
  const ways = new Map<Piece | undefined, Point>();
  for (const node of plan.nodes) {
    const size = fittingSize(node);
    if (!node.box || !size) continue;
    const old = node.box;
    node.box = centeredAt(center(old), size);
    ways.set(node, { x: old.x - node.box.x, y: old.y - node.box.y });
    if (node.label) node.label = atSameDistance(node.label, old, node.box);
  }
  for (const { source, target } of plan.edges) {
    for (const end of [source, target]) end.aim = moved(end.aim, ways.get(end.piece) ?? { x: 0, y: 0 });
  }
}

/** A name above or below stays as far away as it was. */
function atSameDistance(label: Box, old: Box, box: Box): Box {
  if (label.y >= bottom(old)) return moved(label, { x: 0, y: bottom(box) - bottom(old) });
  return bottom(label) <= old.y ? moved(label, { x: 0, y: box.y - old.y }) : label;
}

function fittingSize({ kind, box }: NodePiece): Size | undefined {
  const { group = "", size } = stencils.get(kind) ?? {};
  if (!box || !size) return undefined;
  if (hasFixedSize(kind)) return box.width === size.width && box.height === size.height ? undefined : size;
  const least = minSizes[group];
  if (!least || (box.width >= least.width && box.height >= least.height)) return undefined;
  return { width: Math.max(least.width, box.width), height: Math.max(least.height, box.height) };
}
