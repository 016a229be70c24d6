import { type Box, boxOf, type DrdNode, getNodeById, isDecision, type Size, sections } from "./drd-json.ts";

/** The upper corners belong to the output section, the lower ones to the encapsulated section. */
export type Corner = "top-left" | "top-right" | "bottom-left" | "bottom-right";

export const minSectionSize: Size = { width: 100, height: 75 };

/**
 * One step of a corner drag, from the box `start` that the corner's section had at the press to the box `proposal`.
 * The three sections stay one block, and come first in the result. A side that would cut through a decision
 * returns to `start`. Gives `undefined` for a diagram that lacks a section.
 */
export function resizeSections(
  nodes: readonly DrdNode[],
  corner: Corner,
  start: Box,
  proposal: Box,
): DrdNode[] | undefined {
  const expanded = getNodeById(sections.expanded.id, nodes);
  const output = getNodeById(sections.output.id, nodes);
  const encapsulated = getNodeById(sections.encapsulated.id, nodes);
  if (!expanded || !output || !encapsulated) return undefined;
  const decisions = nodes.filter(isDecision);
  const boxesIn = ({ id }: DrdNode) => decisions.filter(({ parent }) => parent === id).map(boxOf);
  const boxes = decisions.map(boxOf);

  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const fitsAcross = corner.endsWith("right")
    ? proposal.x + proposal.width >= right
    : boxes.every((box) => proposal.x <= box.x);
  const { x, width } = fitsAcross ? proposal : start;

  let { y, height } = boxOf(output);
  let lowerHeight = encapsulated.height;
  if (corner.startsWith("top")) {
    ({ y, height } = boxesIn(output).every((box) => proposal.y < box.y) ? proposal : start);
  } else {
    const bottom = y + height + proposal.height;
    lowerHeight = (boxesIn(encapsulated).every((box) => box.y + box.height <= bottom) ? proposal : start)
      .height;
  }

  const frameOffset = boxes.length > 0 ? Math.min(proposal.x, right - proposal.width) : proposal.x;
  return [
    place(expanded, { x, y, width, height: height + lowerHeight }, frameOffset),
    place(output, { x, y, width, height }),
    place(encapsulated, { x, y: y + height, width, height: lowerHeight }),
    ...decisions,
  ];
}

/** `transform` is only stored; the canvas draws a section at its `position`. */
const place = (section: DrdNode, { x, y, width, height }: Box, offset = x): DrdNode => ({
  ...section,
  width,
  height,
  style: { ...section.style, width, height },
  position: { x, y },
  selected: false,
  transform: `translate(${offset}px,${y}px)`,
});
