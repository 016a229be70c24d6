import { type AbstractShape, Edge, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";

/** The shape's name, or else its stencil's title. */
export function labelOf({ properties, stencil }: AbstractShape): string {
  const name = properties.get("diagram-name") ?? properties.get("diagram-text");
  return typeof name === "string" && name.trim() !== "" ? name : textOf(stencil.title);
}

/** Nobody remembers the names of more. */
const namedShapes = 5;

/** "Approve, User task", "2 selected: Approve, Pay", or what an edge connects. */
export function describeSelection(shapes: readonly Shape[]): string {
  const [shape] = shapes;
  if (!shape) return "";
  if (shapes.length > 1) {
    const names = shapes.length > namedShapes ? "" : `: ${shapes.map(labelOf).join(", ")}`;
    return `${shapes.length} selected${names}`;
  }
  const kind = textOf(shape.stencil.title);
  const name = labelOf(shape);
  const ends = shape instanceof Edge ? [shape.getEnd("source"), shape.getEnd("target")] : [];
  const [from, to] = ends.map((end) => end && labelOf(end));
  return [name, name !== kind && kind, from && `from ${from}`, to && `to ${to}`].filter(Boolean).join(", ");
}
