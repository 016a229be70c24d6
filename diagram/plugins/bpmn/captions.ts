import type { Edit, Node } from "#diagram/shapes";
import { bandWidth } from "../lanes/place-lanes.ts";
import { allLanesIn, captionKey, contentOf, showsCaption } from "../lanes/swimlanes.ts";
import { moveShapes } from "../shapes/move-shapes.ts";

/** The name of an event, a gateway or data is centered outside the shape, in lines of up to this width. */
const outerLabelWidth = 90;

/** Hides the caption of a pool's only lane while that has no name, so that the pool looks undivided. */
export function updateCaptions(edit: Edit, lanes: readonly Node[]): void {
  for (const lane of lanes) {
    const shows = lanes.length > 1 || hasName(lane);
    if (showsCaption(lane) !== shows) edit.setProperty(lane, captionKey, shows);
  }
}

/** Widens the pool and moves its content to the right where a caption band that is new would lie under it. */
export function clearNewCaptions(edit: Edit, pool: Node): void {
  const lanes = allLanesIn(pool);
  const overlaps = lanes
    .filter((lane) => showsCaption(lane) && isCaptionNew(edit, lane))
    .flatMap(contentOf)
    .map((node) => bandWidth - leftWithLabel(node));
  const x = Math.ceil(Math.max(0, ...overlaps));
  if (x === 0) return;
  for (const node of [pool, ...lanes]) {
    edit.setBounds(node, node.bounds.resize({ width: node.bounds.width + x, height: node.bounds.height }));
  }
  moveShapes(edit, lanes.flatMap(contentOf), { x, y: 0 });
}

const isCaptionNew = ({ changes }: Edit, lane: Node): boolean =>
  changes.before(lane, "parent") === undefined ||
  `${changes.before(lane, "properties").get(captionKey)}` === "false";

const hasName = (node: Node): boolean => `${node.property("diagram-name") ?? ""}`.trim() !== "";

function leftWithLabel(node: Node): number {
  const { left, center } = node.bounds;
  return hasName(node) ? Math.min(left, center.x - outerLabelWidth / 2) : left;
}
