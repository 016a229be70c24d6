import { Problem } from "#sandbox/models/expressions";
import type { StepContext } from "../execution/step-context.ts";
import { timeOf } from "../execution/time.ts";
import { firstOf } from "../execution/triggers.ts";
import { isOff } from "../model/properties.ts";
import { createPlanItem } from "../plan/plan-items.ts";
import type { Behavior } from "./behavior.ts";
import { refuseEventListeners } from "./containers.ts";

/** A stage, or the plan model. Its items become available; `evaluatePlan` starts them and completes the stage. */
export const stage: Behavior = {
  enter(visit) {
    const { run, execution, element } = visit;
    refuseEventListeners(element);
    if (visit.text("eventkey")) throw new Problem("The sandbox has no event registry");
    for (const { id } of element.inner) createPlanItem(run, execution, id);
    visit.wait({ for: "planItems" });
  },
};

/** Waits until somebody triggers it. */
export const awaitTrigger: Behavior = {
  enter(visit) {
    if (visit.text("eventkey")) throw new Problem("The sandbox has no event registry");
    visit.wait({ for: "trigger" });
  },
};

/** Its expression is a duration, a date or a cycle. */
export const timerListener: Behavior = {
  enter(visit) {
    const { now, newId } = visit.run;
    const time = visit.filled("timerexpression");
    const due = time.startsWith("R") ? firstOf(time, now) : { due: timeOf(time, now).toISOString() };
    visit.wait({ for: "time", id: newId(), ...due });
  },
};

/** The behavior of a step as a plan item. A task for people that isn't blocking completes at once. */
export const asPlanItem = (behavior: Behavior): Behavior => ({
  ...behavior,
  enter(visit) {
    const { kind } = visit.element;
    if (isBlocking(visit)) behavior.enter(visit);
    else if (kind === "Task" || kind === "UserTask") visit.done();
    else throw new Problem("The sandbox runs this kind of task only if it is blocking");
  },
});

function isBlocking(visit: StepContext): boolean {
  const condition = visit.text("isblockingexpression");
  return condition ? visit.holds(condition) : !isOff(visit.element.properties, "isblocking");
}
