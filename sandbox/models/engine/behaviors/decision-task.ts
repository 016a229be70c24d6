import { Problem } from "#sandbox/models/expressions";
import { recordOf, textOf } from "../model/properties.ts";
import type { Behavior } from "./behavior.ts";

/** Runs the latest version of a decision on the step's variables. Its outputs become variables. */
export const decisionTask: Behavior = {
  enter(visit) {
    const key = textOf(recordOf(visit.element.properties, "decisiontablereference"), "key");
    if (!key) throw new Problem("The step names no decision table by its key");
    visit.order({ type: "decision", key });
  },
  resume: (visit) => visit.done(),
};
