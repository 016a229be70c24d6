/*
 * Picks the outgoing flows on which an execution leaves a step, either every open one or just the
 * first. Both ways test the conditions of the non-default flows, then let one shared fallback
 * supply the default flow or raise a Problem.
 */
import { Problem } from "#sandbox/models/expressions";
import type { Flow } from "../model/process.ts";
import { isOn, recordOf, textOf } from "../model/properties.ts";
import type { StepContext } from "./step-context.ts";

/** All flows whose conditions hold; the default flow if there is none. */
export const openFlows = (visit: StepContext): Flow[] =>
  orDefault(
    visit,
    plainFlows(visit).filter((flow) => isOpen(visit, flow)),
  );

/** The first flow whose condition holds, or the default flow. */
export function firstOpenFlow(visit: StepContext): Flow[] {
  // The order of the outgoing flows decides, and conditions after the first match are not
  // evaluated.
  const flow = plainFlows(visit).find((flow) => isOpen(visit, flow));
  return orDefault(visit, flow ? [flow] : []);
}

/**
 * The default flow is left out, so a condition stored on it is never tested.
 */
const plainFlows = ({ element }: StepContext): Flow[] => element.outgoing.filter((flow) => !isDefault(flow));

const isDefault = ({ properties }: Flow): boolean => isOn(properties, "defaultflow");

function orDefault({ element }: StepContext, open: Flow[]): Flow[] {
  // A step without outgoing flows gets an empty list instead of the Problem below.
  if (open.length > 0 || element.outgoing.length === 0) return open;
  const flow = element.outgoing.find(isDefault);
  if (flow) return [flow];
  throw new Problem("No condition of an outgoing flow holds, and there is no default flow");
}

function isOpen(visit: StepContext, flow: Flow): boolean {
  const condition = conditionOf(flow);
  // A flow without a condition is open.
  return condition === "" || visit.holds(condition);
}

/** Older models hold the text alone. */
function conditionOf({ properties }: Flow): string {
  const stored = recordOf(properties, "conditionexpression");
  if (!("expression" in stored)) return textOf(properties, "conditionexpression");
  const condition = recordOf(stored, "expression");
  if (condition.type === "variables")
    throw new Problem("The sandbox doesn't test conditions that are built from variables");
  // The text may sit one level deeper, in staticValue, or be the expression itself.
  return textOf(condition, "staticValue") || textOf(stored, "expression");
}
