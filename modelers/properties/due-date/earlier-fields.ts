import { readText } from "#base/json";
import { type AbstractShape, Shape } from "#diagram/shapes";
import { labelOf } from "#modelers/frame";
import { collectSortedElementsFromPrecedingElements } from "#modelers/graph";
import type { Option } from "#modelers/kit";
import { readRows } from "../lists/stored-list.ts";

/** The variables that steps before the task set and that may hold a date: date fields of forms, and results. */
export function earlierFields(task: AbstractShape): Option[] {
  const options = stepsBefore(task).flatMap((step) => {
    const fields = (readRows(step.properties.get("diagram-formproperties"), "formProperties") ?? [])
      .filter(({ type }) => type === "date")
      .map(({ id, name }) => ({ value: readText(id), label: readText(name || id) }));
    const result = readText(step.properties.get("diagram-responsevariablename"));
    return [...fields, { value: result, label: result }]
      .filter(({ value }) => value !== "")
      .map(({ value, label }) => ({ value, label: `${labelOf(step)}: ${label}` }));
  });
  return [...new Map(options.map((option) => [option.value, option])).values()];
}

/** The shapes that lead to the task; the earliest comes first. In a case they lead to entry criteria, not to steps. */
function stepsBefore(task: AbstractShape): Shape[] {
  if (!(task instanceof Shape)) return [];
  const steps = new Set([task, ...collectSortedElementsFromPrecedingElements(task).reverse()]);
  for (const step of steps) {
    for (const before of onPartsOf(step).flatMap(collectSortedElementsFromPrecedingElements))
      steps.add(before);
  }
  steps.delete(task);
  return [...steps].reverse();
}

/** The associations into the entry criteria of a plan item and of the stages around it. */
const onPartsOf = (item: Shape): Shape[] => [
  ...item.outgoing
    .filter(({ stencil }) => stencil.idWithoutNs === "EntryCriterion" && item.stencil.type === "node")
    .flatMap(({ incoming }) => incoming.filter((shape) => shape !== item)),
  ...(item.parent instanceof Shape ? onPartsOf(item.parent) : []),
];
