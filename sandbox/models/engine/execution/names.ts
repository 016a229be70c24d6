import { Helper, type Names } from "#sandbox/models/expressions";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";

/** What expressions see from an execution. */
export function namesOf(run: Run, execution: Execution): Names {
  const read = (name: string) => run.variable(execution, name)?.value;
  const helper = new Helper({
    getVariable: (name) => read(String(name)) ?? null,
    hasVariable: (name) => read(String(name)) !== undefined,
    getProcessInstanceId: () => run.instance.id,
    getProcessInstanceBusinessKey: () => run.instance.businessKey,
  });
  return (name) => (name === "execution" ? helper : read(name));
}
