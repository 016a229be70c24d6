import { type AbstractShape, Edge, type Edit } from "#diagram/shapes";

const key = "diagram-defaultflow";

/** Of the flows that leave a shape, one at most is taken when no condition holds. */
export function clearOtherDefaults(edit: Edit, flow: AbstractShape): void {
  const others = flow instanceof Edge ? (flow.source?.outgoing ?? []) : [];
  for (const other of others) {
    if (other !== flow && other.properties.get(key)) edit.setProperty(other, key, false);
  }
}
