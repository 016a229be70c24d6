/*
 * Orders the step's script to be run and keeps the result when the step resumes. Other languages
 * and empty scripts are refused on entry, before anything is ordered.
 */
import { Problem } from "#sandbox/models/expressions";
import { isJavaScript } from "../model/properties.ts";
import type { Behavior } from "./behavior.ts";

export const scriptTask: Behavior = {
  enter(visit) {
    const script = visit.text("script");
    const language = visit.text("scriptformat");
    if (!isJavaScript(language)) throw new Problem(`The sandbox doesn't run scripts in ${language}`);
    if (!script) throw new Problem("The step has no script");
    visit.order({ type: "script", script });
  },
  resume(visit, { value }) {
    visit.keep(value);
    visit.done();
  },
};
