import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";

/** The shape's name, or else its stencil's title. */
export function labelOf({ properties, stencil }: AbstractShape): string {
  const name = properties.get("diagram-name") ?? properties.get("diagram-text");
  return typeof name === "string" && name.trim() !== "" ? name : textOf(stencil.title);
}
