/*
 * Builds the element tree of a case from its JSON, in the same shape that a process gets but with
 * an empty map of flows. A recursive walk from the plan model puts each plan item into its
 * holder's `inner` and into a flat map by id.
 */
import type { Shape } from "#sandbox/models/bpmn";
import { criteriaOf, isPlanItem } from "#sandbox/models/cmmn";
import { Problem } from "#sandbox/models/expressions";
import { dataDeclarations } from "./model/declared-variables.ts";
import type { Element, Process } from "./model/process.ts";
import { readOrExplain, step } from "./read-process.ts";

/** Reads model JSON as a case that can run. Its root is the plan model, and its steps are plan items without flows. */
export function readCase(json: unknown): Process {
  const model = readOrExplain(json);
  const planModel = model.shapes.find(({ kind }) => kind === "CasePlanModel");
  if (!planModel) throw new Problem("The case has no plan model");
  const elements = new Map<string, Element>();
  const read = (shape: Shape, holder: Element | undefined): Element => {
    // The root takes the model's properties, and the plan model's own win where both have a key.
    const own = holder
      ? shape
      : { ...shape, id: "", properties: { ...model.properties, ...shape.properties } };
    const element: Element = { ...step(own), holder, host: undefined, criteria: criteriaOf(model, shape) };
    // The root stays out of the map, so a lookup by id finds steps alone.
    if (holder) elements.set(element.id, element);
    for (const child of shape.children) if (isPlanItem(child.kind)) element.inner.push(read(child, element));
    return element;
  };
  const root = read(planModel, undefined);
  return { root, elements, flows: new Map(), declarations: dataDeclarations(model.properties) };
}
