import type { Call, Route } from "#sandbox/kernel";
import { continueRun, isTriggerable, trigger } from "#sandbox/models/engine";
import { answerList } from "#sandbox/services/lists";
import { attempt, bodyFields, conflict, malformed, missing, readVariables } from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";
import { type Standing, standingsOf } from "../standings.ts";
import { executionView } from "../views.ts";
import { INSTANCES } from "./instances.ts";

/** The places where instances stand. */
export const executionRoutes = (runtime: Runtime): Route[] => [
  {
    method: "GET",
    path: `${INSTANCES}/executions`,
    answer: (call) =>
      answerList(
        call,
        standingsOf(runtime, call).map((standing) => executionView(runtime, standing)),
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
        standingsOf(runtime, call)
          .filter(isHalted)
          .map((standing) => executionView(runtime, standing)),
        { key: "breakpoints" },
      ),
  },
  {
    method: "PUT",
    path: `${BREAKPOINTS}/:id/continue`,
    async answer(call) {
      const standing = findExecution(runtime, call);
      if (!isHalted(standing)) throw conflict("The execution halts at no breakpoint");
      const { record, execution } = standing;
      runtime.change(record.instance.id, continueRun(execution.id));
      await runtime.settled(record.instance.id);
      return { status: 200, body: {} };
    },
  },
];

const isHalted = ({ execution }: Standing): boolean => execution.wait?.for === "debugger";

function findExecution(runtime: Runtime, call: Call): Standing {
  const found = standingsOf(runtime, call).find(({ execution }) => execution.id === call.params.id);
  if (!found) throw missing("execution", call.params.id);
  return found;
}
