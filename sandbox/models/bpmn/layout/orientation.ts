import { type Box, center, type Point, type Size } from "../model/geometry.ts";
import type { Plan } from "./plan.ts";

/** Steps are wider than high, so the transposed diagram needs more horizontal space. */
const stretch = 1.4;

const turned = ({ x, y }: Point): Point => ({ x: y * stretch, y: x });

/** Models only have horizontal pools, so a diagram with vertical ones is transposed. */
export function makeHorizontal(plan: Plan): void {
  const isFrame = (kind: string) => /Pool|Lane|SubProcess|Group/.test(kind);
  for (const node of plan.nodes) {
    if (!node.box) continue;
    const { width, height } = node.box;
    const middle = turned(center(node.box));
    const size: Size = isFrame(node.kind) ? { width: height * stretch, height: width } : { width, height };
    node.box = boxAround(middle, size);
    delete node.label;
  }
  for (const edge of plan.edges) {
    edge.bends = edge.bends.map(turned);
    for (const end of [edge.source, edge.target]) {
      if (end.piece?.isNode && end.piece.box) {
        const { width, height } = end.piece.box;
        end.aim = { x: width / 2, y: height / 2 };
      } else end.aim = turned(end.aim);
    }
    delete edge.label;
  }
}

const boxAround = ({ x, y }: Point, { width, height }: Size): Box => ({
  x: x - width / 2,
  y: y - height / 2,
  width,
  height,
});
