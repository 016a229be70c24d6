import { allViewEffects, type FigureLabel, lineOffset } from "#diagram/core";
import { type Diagram, type Edit, Node, type Shape } from "#diagram/shapes";
import { labelLines } from "./label-view.ts";
import { nodeLabelLayout } from "./node-view.ts";
import type { TextMeter } from "./text-meter.ts";

/** How far letters reach below their baseline, for a font size of 1. */
const descent = 0.25;

/** Between the text of a node that grows and its upper and lower border. */
const padding = 4;

/** Registers the layout rules by which the height of a node follows its text. They need the page's fonts. */
export function addLabelRules({ layoutRules }: Diagram, meter: TextMeter): void {
  layoutRules.set("layout.fitToLabels", (edit, shape) => fitToLabels(edit, shape, meter));
  layoutRules.set("layout.growToLabels", (edit, shape) => growToLabels(edit, shape, meter));
}

/** The node ends with its lowest label, or at its minimum height. */
function fitToLabels(edit: Edit, node: Shape, meter: TextMeter): void {
  if (!(node instanceof Node) || !node.stencil.figure.minimumSize) return;
  const bottoms = node.stencil.figure.labels.map((label) => {
    const { at, vertical } = nodeLabelLayout(node, label);
    const count = lineCount(node, label, meter);
    const baseline = at.y + lineOffset(count - 1, count, vertical, label.fontSize);
    return count === 0 ? 0 : baseline + descent * label.fontSize;
  });
  setHeight(edit, node, Math.max(0, ...bottoms));
}

function growToLabels(edit: Edit, node: Shape, meter: TextMeter): void {
  if (!(node instanceof Node)) return;
  const heights = node.stencil.figure.labels.map((label) => lineCount(node, label, meter) * label.fontSize);
  const needed = Math.max(0, ...heights);
  if (needed > node.bounds.height) setHeight(edit, node, needed + 2 * padding);
}

function setHeight(edit: Edit, node: Node, height: number): void {
  edit.setBounds(node, node.bounds.resize({ width: node.bounds.width, height: Math.ceil(height) }));
}

function lineCount(node: Node, label: FigureLabel, meter: TextMeter): number {
  const effect = allViewEffects(node.stencil, node.properties).findLast(
    ({ id, kind }) => kind === "text" && id === label.id,
  );
  return labelLines(label, `${effect?.value ?? label.text}`, nodeLabelLayout(node, label).width, meter)
    .length;
}
