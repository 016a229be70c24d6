import { readText } from "#base/json";
import { type AbstractShape, Shape } from "#diagram/shapes";
import { labelOf } from "#modelers/frame";
import type { Option } from "#modelers/kit";
import { readRows } from "../lists/stored-list.ts";

/** The variables that steps before the task set and that may hold a date: date fields of forms, and results. */
export function earlierFields(task: AbstractShape): Option[] {
  const options = collectSortedElementsFromPrecedingElements(task).flatMap((step) => {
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

/** The shapes that lead to `start`, with flows and the contents of sub-processes; the earliest comes first. */
function collectSortedElementsFromPrecedingElements(start: AbstractShape): Shape[] {
  if (!(start instanceof Shape)) return [];
  const visited = new Set<Shape>();
  const visit = (shape: Shape) => {
    if (shape === start || visited.has(shape)) return;
    visited.add(shape);
    const beforeParent = shape.parent instanceof Shape ? shape.parent.incoming : [];
    for (const next of [...shape.incoming, ...shape.children, ...beforeParent]) visit(next);
  };
  for (const shape of start.incoming) visit(shape);
  return [...visited].reverse();
}
