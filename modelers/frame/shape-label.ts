import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";

/** What users call the shape: its name, or else its kind. */
export function labelOf({ properties, stencil }: AbstractShape): string {
  const name = properties.get("diagram-name") ?? properties.get("diagram-text");
  return typeof name === "string" && name.trim() !== "" ? name : textOf(stencil.title);
}
