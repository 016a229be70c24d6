/*
 * Splits and joins paths at gateways. A parallel or inclusive gateway with more than one incoming
 * flow leaves entry to a join, and choose then names the outgoing flows to take.
 */
import { firstOpenFlow, openFlows } from "../execution/flows.ts";
import { joinInclusive, joinParallel } from "../execution/joins.ts";
import { StepContext } from "../execution/step-context.ts";
import { awaitEvent } from "../execution/triggers.ts";
import type { Behavior } from "./behavior.ts";

export const exclusiveGateway: Behavior = { enter: (visit) => visit.done(), choose: firstOpenFlow };

export const parallelGateway: Behavior = {
  enter: (visit) => (visit.element.incoming.length > 1 ? joinParallel(visit) : visit.done()),
  choose: ({ element }) => element.outgoing,
};

export const inclusiveGateway: Behavior = {
  enter: (visit) => (visit.element.incoming.length > 1 ? joinInclusive(visit) : visit.done()),
  choose: openFlows,
};

/** Waits at all events that follow, and goes on with the first one. */
export const eventBasedGateway: Behavior = {
  enter({ run, execution, element }) {
    // Each event waits in its own child execution, which records the flow leading to it, while the
    // gateway's execution waits as their parent.
    for (const { id: flowId, target } of element.outgoing) {
      awaitEvent(new StepContext(run, run.add(execution, target.id, { stage: "working", flowId })));
    }
    run.wait(execution, { for: "event" });
  },
};
