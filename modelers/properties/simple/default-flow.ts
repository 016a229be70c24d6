import { type AbstractShape, Edge, type Edit } from "#diagram/shapes";

const key = "diagram-defaultflow";

/** A shape has at most one default flow: clears the flag on its other outgoing flows. */
export function clearOtherDefaults(edit: Edit, flow: AbstractShape): void {
  const others = flow instanceof Edge ? (flow.getSource()?.outgoing ?? []) : [];
  for (const other of others) {
    if (other !== flow && other.properties.get(key)) edit.setProperty(other, key, false);
  }
}
