import {
  type Alignment,
  type FigureLabel,
  isEdgePosition,
  isHorizontal,
  isVertical,
  resizePoint,
  type Size,
} from "#diagram/core";
import { Edge } from "./edge.ts";
import type { LabelJson } from "./model-json.ts";
import type { Node } from "./node.ts";
import type { Shape } from "./shape.ts";

const sides = ["left", "right", "top", "bottom"] as const;

/**
 * The label records of a model that place a label of the shape elsewhere than its stencil does, one for each label at
 * most and in the form in which they are written. Of several for one label the last counts.
 */
export function readLabels(shape: Shape, records: readonly LabelJson[]): LabelJson[] {
  const { labels } = shape.stencil.figure;
  const labelOf = ({ ref }: LabelJson) =>
    ref ? (labels.find(({ id }) => id === ref) ?? labels.find(({ id }) => id.endsWith(ref))) : undefined;
  return labels.flatMap((label) => {
    const record = records.findLast((each) => labelOf(each) === label);
    return (record && readLabel(shape, label, record)) ?? [];
  });
}

/** The alignment of a label at a stored position. */
export const storedAlignment = (label: Alignment, { valign, align }: LabelJson): Alignment => ({
  verticalAlign: isVertical(valign) ? valign : label.verticalAlign,
  horizontalAlign: isHorizontal(align) ? align : label.horizontalAlign,
});

/** Labels that were moved on a node follow its size as the others do: by their anchors, or else in proportion. */
export function resizeLabels(
  { stencil }: Node,
  records: readonly LabelJson[],
  from: Size,
  to: Size,
): LabelJson[] {
  return records.map((record) => {
    const { x, y, ref, left, right, top, bottom } = record;
    const label = stencil.figure.labels.find(({ id }) => id === ref);
    if (!label || x === undefined || y === undefined) return record;
    const anchors = {
      left: left ?? label.anchors.left,
      right: right ?? label.anchors.right,
      top: top ?? label.anchors.top,
      bottom: bottom ?? label.anchors.bottom,
    };
    return { ...record, ...resizePoint({ x, y }, anchors, from, to) };
  });
}

function readLabel(shape: Shape, label: FigureLabel, record: LabelJson): LabelJson | undefined {
  const ref = label.id;
  const { edge, from, to, orientation } = record;
  const [x = Number.NaN, y = Number.NaN, distance = Number.NaN] = [record.x, record.y, record.distance].map(
    (value) => Number.parseFloat(`${value}`),
  );
  if (!Number.isFinite(x + y)) {
    return shape instanceof Edge && isEdgePosition(edge) && edge !== label.edgePosition
      ? { ref, edge }
      : undefined;
  }

  const { verticalAlign: valign, horizontalAlign: align } = storedAlignment(label, record);
  const hasSegment = shape instanceof Edge && shape.dockers[from ?? -1] && shape.dockers[to ?? -1];
  if (hasSegment && from !== undefined && to !== undefined && Number.isFinite(distance)) {
    return { ref, distance, x, y, from, to, ...(orientation && { orientation }), valign, align };
  }
  const addedAnchors = sides.filter((side) => record[side] && !label.anchors[side]);
  return {
    ref,
    x,
    y,
    ...Object.fromEntries(addedAnchors.map((side) => [side, true])),
    ...(valign !== label.given.verticalAlign && { valign }),
    ...(align !== label.given.horizontalAlign && { align }),
  };
}
