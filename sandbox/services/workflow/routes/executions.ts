/*
 * Shows where running instances stand and moves them on, by a trigger or by continuing from a
 * halt. Both changes follow the same path: findExecution locates the execution, a check of its
 * state refuses a step that doesn't fit, runtime.change applies an engine command, and the answer
 * waits for runtime.settled. In executionRoutes the family decides between executions and plan
 * items.
 */
import type { Call, Route } from "#sandbox/kernel";
import { continueRun, isTriggerable, trigger } from "#sandbox/models/engine";
import { answerList } from "#sandbox/services/lists";
import {
  executionsOf,
  instancesPath,
  type LocatedExecution,
  type RouteContext,
} from "../instance-queries.ts";
import { attempt, bodyFields, conflict, malformed, missing, readVariables } from "../reading.ts";
import { executionView, planItemView } from "../views.ts";

/** The executions of running processes, or the plan items of running cases. */
export function executionRoutes(context: RouteContext): Route[] {
  const { runtime, family } = context;
  const isCase = family.name === "case";
  const key = isCase ? "plan-item-instances" : "executions";
  const path = `${isCase ? family.root : instancesPath(family)}/${key}`;
  // Gives a list of one row or none, so that flatMap can leave out executions of a case that
  // aren't shown.
  const rowsOf = (located: LocatedExecution): object[] => {
    if (!isCase) return [executionView(runtime, located)];
    const { execution } = located;
    // The plan model is listed while only optional items keep it open, so that it can be completed by hand.
    const isListed = execution.planItem || (!execution.parentId && isTriggerable(execution));
    return isListed ? [planItemView(runtime, located)] : [];
  };
  return [
    {
      method: "GET",
      path,
      answer: (call) => answerList(call, executionsOf(context, call).flatMap(rowsOf), { key }),
    },
    {
      method: "POST",
      path: `${path}/:id`,
      async answer(call) {
        const { action, variables } = await bodyFields(call);
        // The action is checked before the lookup, so a wrong action is reported even if the id is
        // unknown too.
        if (action !== "trigger") throw malformed('action must be "trigger"');
        const { record, execution } = findExecution(context, call);
        if (isCase && record.instance.suspended) throw conflict("The case instance is suspended");
        // Refused before the variables are read, so the conflict is reported even if they are
        // malformed as well.
        if (!isTriggerable(execution))
          throw conflict(`The ${nounOf(context)} waits for nothing that can be triggered`);
        const given = readVariables(variables);
        // Here change runs inside attempt, so that a Problem raised by the engine reaches the
        // client as a bad request. The wait below is outside it.
        attempt(() => runtime.change(record.instance.id, trigger(execution.id, given)));
        await runtime.settled(record.instance.id);
        return { status: 204 };
      },
    },
  ];
}

const nounOf = ({ family }: RouteContext): string => (family.name === "case" ? "plan item" : "execution");

const BREAKPOINTS = "/workflow/v1/debugger/breakpoints";

/** An instance in debug mode halts before each activity. A breakpoint has the id of the execution that halts there. */
export const debuggerRoutes = (context: RouteContext): Route[] => [
  {
    method: "GET",
    path: BREAKPOINTS,
    answer: (call) =>
      answerList(
        call,
        executionsOf(context, call)
          .filter(isHalted)
          .map((located) => executionView(context.runtime, located)),
        { key: "breakpoints" },
      ),
  },
  {
    method: "PUT",
    path: `${BREAKPOINTS}/:id/continue`,
    async answer(call) {
      const located = findExecution(context, call);
      // An execution may also wait for something else, such as a retry or other flows. Only one
      // held by the debugger may be continued here.
      if (!isHalted(located)) throw conflict("The execution halts at no breakpoint");
      const { record, execution } = located;
      // The command is addressed by the execution's id, but change needs the id of the instance
      // that holds it.
      context.runtime.change(record.instance.id, continueRun(execution.id));
      await context.runtime.settled(record.instance.id);
      return { status: 200, body: {} };
    },
  },
];

const isHalted = ({ execution }: LocatedExecution): boolean => execution.wait?.for === "debugger";

/**
 * Searches the same executions that the lists are built from. An unknown id is answered as
 * missing, and nounOf words the error for a process or a case.
 */
function findExecution(context: RouteContext, call: Call): LocatedExecution {
  const found = executionsOf(context, call).find(({ execution }) => execution.id === call.params.id);
  if (!found) throw missing(nounOf(context), call.params.id);
  return found;
}
