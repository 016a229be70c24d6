/*
 * Builds the lookup through which expressions read variables and call helpers on the execution and
 * its task. Reads and writes go straight to the run, so a value set by one call is seen by the
 * next.
 */
import { Helper, type Names } from "#sandbox/models/expressions";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";

/** What expressions see from an execution. */
export function namesOf(run: Run, execution: Execution): Names {
  const read = (name: string) => run.variable(execution, name)?.value;
  const setWith = (method: "set" | "setLocal") => (name: unknown, value: unknown) => {
    // An undefined value is stored as null, so the variable exists afterwards.
    run[method](execution, String(name), value ?? null);
    return null;
  };
  const variables = {
    getVariable: (name: unknown) => read(String(name)) ?? null,
    // Tells a variable that holds null from a missing one; getVariable returns null for both.
    hasVariable: (name: unknown) => read(String(name)) !== undefined,
    setVariable: setWith("set"),
    setVariableLocal: setWith("setLocal"),
  };
  const helper = new Helper({
    ...variables,
    getProcessInstanceId: () => run.instance.id,
    getProcessInstanceBusinessKey: () => run.instance.businessKey,
  });
  const { task } = execution;
  // Without an open task this is undefined, and so is the name task unless a variable has it.
  const taskHelper =
    task &&
    new Helper({
      ...variables,
      getId: () => task.id,
      getName: () => task.name,
      getAssignee: () => task.assignee,
      setAssignee(user: unknown) {
        // Changes the execution's own task record; an empty user clears the assignee.
        task.assignee = user ? String(user) : null;
        return null;
      },
    });
  return (name) => {
    if (name === "execution") return helper;
    // A variable of that name wins, because models may have one.
    return name === "task" && read(name) === undefined ? taskHelper : read(name);
  };
}
