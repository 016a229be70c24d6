import { type FigureLabel, labelText, lineOffset } from "#diagram/core";
import { type Edit, Node, type Shape } from "#diagram/shapes";
import { labelLines } from "./label-view.ts";
import { labelFrameHeight, nodeLabelLayout } from "./node-view.ts";
import type { TextMeter } from "./text-meter.ts";

/** How far letters reach below their baseline, for a font size of 1. */
const descent = 0.25;

/** How much higher the lines of a label are than the element that they fit; 0 if they aren't. */
export function labelOverflow(node: Node, label: FigureLabel, meter: TextMeter): number {
  return Math.max(0, lineCount(node, label, meter) * label.fontSize - labelFrameHeight(node, label));
}

/** The layout rule of form elements: the node ends with its lowest label, or at its minimum height. */
export function fitToLabels(edit: Edit, node: Shape, meter: TextMeter): void {
  if (!(node instanceof Node) || !node.stencil.figure.minimumSize) return;
  const bottoms = node.stencil.figure.labels.map((label) => {
    const { at, verticalAlign } = nodeLabelLayout(node, label);
    const count = lineCount(node, label, meter);
    const baseline = at.y + lineOffset(count - 1, count, verticalAlign, label.fontSize);
    return count === 0 ? 0 : baseline + descent * label.fontSize;
  });
  const height = Math.ceil(Math.max(0, ...bottoms));
  edit.setBounds(node, node.bounds.resize({ width: node.bounds.width, height }));
}

function lineCount(node: Node, label: FigureLabel, meter: TextMeter): number {
  const text = labelText(node.stencil, node.properties, label);
  return labelLines(label, text, nodeLabelLayout(node, label).width, meter).length;
}
