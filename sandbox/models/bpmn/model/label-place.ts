import { type Box, bottom, center, type Point, right, rounded, type Size } from "./geometry.ts";
import type { LabelJson } from "./model-json.ts";
import { isBoundaryEvent, stencils } from "./stencils.ts";

/** Font size of labels in the stencil views. */
const ref = "text_name";

const lineHeight = 15;
const letterWidth = 6.8;
/** Width at which the label of a small shape wraps. */
const maxWidth = 90;

/** Estimated size of a label. */
function textSize(text: string, width = maxWidth): Size {
  const lines = text.split("\n").flatMap((line) => {
    const words: string[] = [];
    for (const word of line.split(" ")) {
      const last = words.at(-1);
      if (last !== undefined && (last.length + word.length + 1) * letterWidth <= width) {
        words[words.length - 1] = `${last} ${word}`;
      } else words.push(word);
    }
    return words;
  });
  const longest = Math.max(...lines.map(({ length }) => length));
  return { width: Math.ceil(longest * letterWidth), height: lines.length * lineHeight };
}

/** Whether the label lies outside the shape, so that the file needs bounds for it. */
export const hasOuterLabel = (kind: string): boolean =>
  ["event", "gateway", "edge"].includes(stencils.get(kind)?.group ?? "") ||
  ["DataObject", "DataStore", "Group"].includes(kind);

/** Default bounds of a node's label. */
export function defaultNodeLabel(kind: string, box: Box, text: string): Box {
  const size = textSize(text);
  if (kind === "Group") return { x: box.x + 4, y: box.y - 5 - size.height, ...size };
  // A flow leaves a boundary event at the bottom.
  const x = center(box).x + (isBoundaryEvent(kind) ? 5 : -size.width / 2);
  const isAbove = stencils.get(kind)?.group === "gateway";
  return { x, y: isAbove ? box.y - 6 - size.height : bottom(box) + 3, ...size };
}

/** A shorter segment only makes a jog, which has no room for a name. */
const minNamedSegment = 40;

/**
 * Messages have their names in the middle. Sequence flows have them behind the first bend, since those that leave a
 * shape on the same side run on top of each other before it.
 */
export function defaultEdgeLabel(kind: string, line: readonly Point[], text: string): Box {
  const [, bend, next] = line;
  const isRoomy = bend && next && Math.hypot(next.x - bend.x, next.y - bend.y) >= minNamedSegment;
  return kind === "MessageFlow"
    ? edgeLabelAt(Math.floor(line.length / 2), true, line, text)
    : edgeLabelAt(isRoomy ? 2 : 1, false, line, text);
}

/** Where earlier versions wrote the name of a sequence flow. */
export const formerEdgeLabel = (line: readonly Point[], text: string): Box =>
  edgeLabelAt(1, false, line, text);

/** @param index of the point where the label's segment ends */
function edgeLabelAt(index: number, isMessage: boolean, line: readonly Point[], text: string): Box {
  const size = textSize(text, Infinity);
  const [from, to] = [line[index - 1] ?? { x: 0, y: 0 }, line[index] ?? { x: 0, y: 0 }];
  const isVertical = Math.abs(to.y - from.y) > Math.abs(to.x - from.x);
  const share = isMessage ? 0.5 : 0;
  const at = { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
  if (isVertical) {
    const y = isMessage ? at.y - size.height / 2 : to.y > from.y ? at.y + 4 : at.y - 4 - size.height;
    return { x: at.x + 6, y, ...size };
  }
  const x = isMessage ? at.x - size.width / 2 : to.x > from.x ? at.x + 8 : at.x - 8 - size.width;
  return { x, y: at.y - 6 - size.height, ...size };
}

/** Bounds of a label with a place of its own. The names of gateways are centered if it doesn't say otherwise. */
export function storedLabel(
  kind: string,
  { x = 0, y = 0, valign, align }: LabelJson,
  origin: Point,
  text: string,
): Box {
  const size = textSize(text);
  const usual = stencils.get(kind)?.group === "gateway" ? "center" : "left";
  const left = { left: 0, center: 0.5, right: 1 }[align ?? usual] ?? 0;
  const top = { top: 0, middle: 0.5, bottom: 1 }[valign ?? "bottom"] ?? 1;
  return { x: origin.x + x - size.width * left, y: origin.y + y - size.height * top, ...size };
}

/** The stored position for a label with these bounds. The label is anchored at the side that faces the shape. */
export function nodeLabel(box: Box, label: Box): LabelJson {
  const isBelow = label.y >= center(box).y;
  const isAbove = bottom(label) <= center(box).y;
  const valign = isBelow ? "top" : isAbove ? "bottom" : "middle";
  const y = isBelow ? label.y : isAbove ? bottom(label) : center(label).y;
  return { x: rounded(center(label).x - box.x), y: rounded(y - box.y), valign, align: "center", ref };
}

export const edgeLabel = (label: Box): LabelJson => ({
  x: rounded(center(label).x),
  y: rounded(center(label).y),
  valign: "middle",
  align: "center",
  ref,
});

/** Whether the file's label bounds are close to the default ones. */
export function isDefaultNodeLabel(kind: string, box: Box, label: Box): boolean {
  const isCentred = Math.abs(center(label).x - center(box).x) <= 8;
  const distance = stencils.get(kind)?.group === "gateway" ? box.y - bottom(label) : label.y - bottom(box);
  return isCentred && distance >= 0 && distance <= 12 && right(label) > box.x;
}
