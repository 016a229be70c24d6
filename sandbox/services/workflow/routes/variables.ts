/*
 * Offers the same four variable operations for process instances and for tasks. `routes` builds
 * them from a path and a `find` function, which names the record to change and the execution that
 * holds the variables. Writes go through `runtime.change` with that execution's id, and tasks set
 * their variables as local ones.
 */
import type { Call, Route } from "#sandbox/kernel";
import { deleteVariable, setVariables, type Variable } from "#sandbox/models/engine";
import { variableView } from "#sandbox/services/history";
import { answerList } from "#sandbox/services/lists";
import {
  findInstance,
  instancesPath,
  type LocatedExecution,
  type RouteContext,
} from "../instance-queries.ts";
import { attempt, bodyFields, missing, readVariable, readVariables } from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";
import { findTask, tasksPath } from "./tasks.ts";

/** Variables of instances and those of single tasks, under the same kind of path. */
export const variableRoutes = (context: RouteContext): Route[] => [
  ...routes(context.runtime, instancesPath(context.family), false, (call) => {
    const record = findInstance(context, call.caller, call.params.id);
    // The instance's variables are read and written through its first execution.
    const [execution] = record.instance.executions;
    if (!execution) throw missing(`running ${context.family.name} instance`, call.params.id);
    return { record, execution };
  }),
  ...routes(context.runtime, tasksPath(context.family), true, (call) => findTask(context, call)),
];

function routes(
  runtime: Runtime,
  path: string,
  isLocal: boolean,
  find: (call: Call) => LocatedExecution,
): Route[] {
  // Runs after the body has been read, so that `find` sees the current record. The answer is made
  // of the given variables, not of the stored ones.
  const set = (call: Call, variables: Variable[]) => {
    const { record, execution } = find(call);
    attempt(() => runtime.change(record.instance.id, setVariables(execution.id, variables, isLocal)));
    return variables.map(variableView);
  };
  return [
    {
      method: "GET",
      path: `${path}/:id/variables`,
      answer: (call) =>
        answerList(call, find(call).execution.variables.map(variableView), { key: "variables" }),
    },
    {
      method: "POST",
      path: `${path}/:id/variables`,
      answer: async (call) => ({ status: 201, body: set(call, readVariables(await call.body())) }),
    },
    {
      method: "PUT",
      path: `${path}/:id/variables/:name`,
      async answer(call) {
        // The name comes from the path, the rest of the variable from the body.
        const variable = readVariable(call.params.name ?? "", await bodyFields(call));
        return { status: 200, body: set(call, [variable])[0] };
      },
    },
    {
      method: "DELETE",
      path: `${path}/:id/variables/:name`,
      answer(call) {
        const { record, execution } = find(call);
        const { name = "" } = call.params;
        // Looks only at the execution's own variables, so a task's path answers "missing" for a
        // name that just the process has.
        if (!execution.variables.some((variable) => variable.name === name)) throw missing("variable", name);
        runtime.change(record.instance.id, deleteVariable(execution.id, name));
        return { status: 204 };
      },
    },
  ];
}
