import { firstOpenFlow, openFlows } from "../moves/flows.ts";
import { joinAll, joinThoseThatCome } from "../moves/joins.ts";
import { awaitEvent } from "../moves/triggers.ts";
import { Visit } from "../moves/visit.ts";
import type { Behavior } from "./behavior.ts";

export const exclusiveGateway: Behavior = { enter: (visit) => visit.done(), choose: firstOpenFlow };

export const parallelGateway: Behavior = {
  enter: (visit) => (visit.element.incoming.length > 1 ? joinAll(visit) : visit.done()),
  choose: ({ element }) => element.outgoing,
};

export const inclusiveGateway: Behavior = {
  enter: (visit) => (visit.element.incoming.length > 1 ? joinThoseThatCome(visit) : visit.done()),
  choose: openFlows,
};

/** Waits at all events that follow, and goes on with the first one. */
export const eventBasedGateway: Behavior = {
  enter({ run, execution, element }) {
    for (const { id: flowId, target } of element.outgoing) {
      awaitEvent(new Visit(run, run.add(execution, target.id, { stage: "working", flowId })));
    }
    run.wait(execution, { for: "event" });
  },
};
