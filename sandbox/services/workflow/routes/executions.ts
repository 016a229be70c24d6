import type { Call, Route } from "#sandbox/kernel";
import { continueRun, isTriggerable, trigger } from "#sandbox/models/engine";
import { answerList } from "#sandbox/services/lists";
import { executionsOf, type LocatedExecution } from "../instance-queries.ts";
import { attempt, bodyFields, conflict, malformed, missing, readVariables } from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";
import { executionView } from "../views.ts";
import { INSTANCES } from "./instances.ts";

/** The executions of running instances. */
export const executionRoutes = (runtime: Runtime): Route[] => [
  {
    method: "GET",
    path: `${INSTANCES}/executions`,
    answer: (call) =>
      answerList(
        call,
        executionsOf(runtime, call).map((located) => executionView(runtime, located)),
        { key: "executions" },
      ),
  },
  {
    method: "POST",
    path: `${INSTANCES}/executions/:id`,
    async answer(call) {
      const { action, variables } = await bodyFields(call);
      if (action !== "trigger") throw malformed('action must be "trigger"');
      const { record, execution } = findExecution(runtime, call);
      if (!isTriggerable(execution)) throw conflict("The execution waits for nothing that can be triggered");
      const given = readVariables(variables);
      attempt(() => runtime.change(record.instance.id, trigger(execution.id, given)));
      await runtime.settled(record.instance.id);
      return { status: 204 };
    },
  },
];

const BREAKPOINTS = "/workflow/v1/debugger/breakpoints";

/** An instance in debug mode halts before each activity. A breakpoint has the id of the execution that halts there. */
export const debuggerRoutes = (runtime: Runtime): Route[] => [
  {
    method: "GET",
    path: BREAKPOINTS,
    answer: (call) =>
      answerList(
        call,
        executionsOf(runtime, call)
          .filter(isHalted)
          .map((located) => executionView(runtime, located)),
        { key: "breakpoints" },
      ),
  },
  {
    method: "PUT",
    path: `${BREAKPOINTS}/:id/continue`,
    async answer(call) {
      const located = findExecution(runtime, call);
      if (!isHalted(located)) throw conflict("The execution halts at no breakpoint");
      const { record, execution } = located;
      runtime.change(record.instance.id, continueRun(execution.id));
      await runtime.settled(record.instance.id);
      return { status: 200, body: {} };
    },
  },
];

const isHalted = ({ execution }: LocatedExecution): boolean => execution.wait?.for === "debugger";

function findExecution(runtime: Runtime, call: Call): LocatedExecution {
  const found = executionsOf(runtime, call).find(({ execution }) => execution.id === call.params.id);
  if (!found) throw missing("execution", call.params.id);
  return found;
}
