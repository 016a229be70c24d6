import { type Box, bottom, boundingBox, center, covers, right, type Size } from "../model/geometry.ts";
import type { NodePiece } from "./piece.ts";
import type { Plan } from "./plan.ts";

/** Padding around the steps, including room for the name. */
const padding = { left: 30, top: 40, right: 30, bottom: 30 };

/** The editor's minimum size. */
const minSize = { width: 120, height: 100 };

/**
 * The size that a sub-process needs for its content. Collapsed ones are expanded, because models have no
 * collapsed form.
 */
export function fitSubProcess(plan: Plan, node: NodePiece): Size {
  const area = contentOf(plan, node);
  const needed = area
    ? {
        width: Math.max(minSize.width, area.width + padding.left + padding.right),
        height: Math.max(minSize.height, area.height + padding.top + padding.bottom),
      }
    : minSize;
  const { box } = node;
  if (!box) {
    const corner = area ? { x: area.x - padding.left, y: area.y - padding.top } : { x: 0, y: 0 };
    plan.frame(node, { ...corner, ...needed });
    return needed;
  }
  if (!area) return minSize;
  if (node.isCollapsed || !covers(box, center(area))) {
    plan.moveInside(node, { x: box.x + padding.left - area.x, y: box.y + padding.top - area.y });
    return needed;
  }
  return {
    width: Math.max(minSize.width, right(area) - box.x),
    height: Math.max(minSize.height, bottom(area) - box.y),
  };
}

/** All that the steps and the lines between them cover. */
const contentOf = (plan: Plan, holder: NodePiece): Box | undefined =>
  boundingBox([
    ...plan.inside(holder).flatMap(({ box }) => box ?? []),
    ...plan.linesIn(holder).flatMap(({ bends }) => bends),
  ]);
