/*
 * Orders the start of another process or case with variables mapped from the caller, and maps
 * variables back once the result arrives. `enter` reads its sources from the calling execution,
 * while `resume` reads them from the variables that the called process returned.
 */
import { Helper, Problem, resolve } from "#sandbox/models/expressions";
import { namesOf } from "../execution/names.ts";
import type { StepContext } from "../execution/step-context.ts";
import { type Properties, recordOf, rowsOf, textOf } from "../model/properties.ts";
import type { CalledProcess } from "../state/work.ts";
import { toVariable, type Variable } from "../variables/index.ts";
import type { Behavior } from "./behavior.ts";

/** Runs another process or a case, and waits for its end. */
export const callActivity: Behavior = {
  enter(visit) {
    const { run, execution, element } = visit;
    const names = namesOf(run, execution);
    const variables = mappings(element.properties, "inparameters", "inParameters").map((mapping) => {
      // The target takes over the type of the source variable. An expression has no such variable.
      const type = run.variable(execution, textOf(mapping, "source"))?.type;
      return toVariable(targetOf(mapping, visit), sourceOf(mapping, names), type);
    });
    visit.order({ type: "process", process: calledBy(visit), variables });
  },
  resume(visit, { value }) {
    const variables = value as Variable[];
    const read = (name: string) => variables.find((variable) => variable.name === name)?.value;
    // Names such as "hr$leave" can't stand in an expression by themselves.
    const called = new Helper({ getVariable: (name: unknown) => read(String(name)) ?? null });
    // Makes `execution.getVariable("hr$leave")` in an expression read the called process instead
    // of the caller.
    const names = (name: string) => (name === "execution" ? called : read(name));
    for (const mapping of mappings(visit.element.properties, "outparameters", "outParameters")) {
      const type = variables.find(({ name }) => name === textOf(mapping, "source"))?.type;
      visit.set(targetOf(mapping, visit), sourceOf(mapping, names), type);
    }
    // Comes last, so that the variables are set before the step ends.
    visit.done();
  },
};

/** Rows that were added and left empty map nothing. */
const mappings = (properties: Properties, key: string, member: string): Properties[] =>
  rowsOf(properties, key, member).filter((row) => textOf(row, "target") || textOf(row, "targetExpression"));

/**
 * A named source wins over an expression, and one without a value gives null.
 */
function sourceOf(mapping: Properties, names: (name: string) => unknown): unknown {
  const name = textOf(mapping, "source");
  return name ? (names(name) ?? null) : resolve(textOf(mapping, "sourceExpression"), names);
}

const targetOf = (mapping: Properties, visit: StepContext): string =>
  textOf(mapping, "target") || visit.filled("targetExpression", mapping);

/**
 * The "calledelement" setting wins over the reference. With the type "id" it is pinned to that id,
 * otherwise it is taken as a key. A reference with both id and key gives only the key.
 */
function calledBy(visit: StepContext): CalledProcess {
  const called = visit.filled("calledelement");
  if (called)
    return visit.text("calledelementtype") === "id" ? { id: called, isPinned: true } : { key: called };
  const isCase = visit.element.kind === "CaseTask";
  const subject = isCase ? "case" : "process";
  const reference = recordOf(visit.element.properties, `${subject}reference`);
  const [id, key] = [textOf(reference, "id"), textOf(reference, "key")];
  if (!id && !key) throw new Problem(`The step names no ${subject}`);
  return { ...(key ? { key } : { id }), ...(isCase && { family: "case" }) };
}
