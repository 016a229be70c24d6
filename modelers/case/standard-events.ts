import type { Plugin } from "#diagram/editor";
import { Edge, type Edit } from "#diagram/shapes";

const key = "diagram-standardevent";

/**
 * Milestones and event listeners occur, where tasks and stages complete. An association that gets another source takes
 * the matching event in the same undo step, or its criterion would wait forever. Other events stay as they were chosen.
 */
export const standardEvents: Plugin = {
  name: "StandardEvents",
  start({ diagram }) {
    diagram.editRules.push(matchStandardEvents);
  },
};

export function matchStandardEvents(edit: Edit): void {
  for (const edge of [...edit.changes.targets]) {
    const source = edge instanceof Edge ? edge.getSource() : undefined;
    if (!(edge instanceof Edge && source && edit.changes.has(edge, "incoming"))) continue;
    const occurs = /^Milestone$|EventListener$/.test(source.stencil.idWithoutNs);
    const [wrong, right] = occurs ? ["complete", "occur"] : ["occur", "complete"];
    if (edge.properties.get(key) === wrong) edit.setProperty(edge, key, right);
  }
}
