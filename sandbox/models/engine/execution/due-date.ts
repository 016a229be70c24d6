import { Problem } from "#sandbox/models/expressions";
import { isRecord, type Properties, recordOf, textOf } from "../model/properties.ts";
import type { StepContext } from "./step-context.ts";
import { type Span, shift, timeOf } from "./time.ts";

/** When a task or a process is due: after an expression, some time from now, or some time from a variable's date. */
export function dueDateOf(visit: StepContext, key: string): string | null {
  const { now } = visit.run;
  const value = recordOf(visit.element.properties, key);
  const text = Object.keys(value).length > 0 ? visit.filled("duedateExpression", value) : visit.filled(key);
  if (text) return timeOf(text, now).toISOString();

  const { fixed, field } = recordOf(value, "duedate");
  if (isRecord(field)) {
    const name = textOf(field, "taskDueDateField");
    const start = visit.run.variable(visit.execution, name)?.value;
    if (name && start === undefined) throw new Problem(`The due date needs the variable ${name}`);
    const sign = textOf(field, "taskDueDateCalculationType") === "subtract" ? -1 : 1;
    return start ? shift(timeOf(String(start), now), spanOf(field, sign)).toISOString() : null;
  }
  const isSet = isRecord(fixed) && Object.keys(fixed).length > 0;
  return isSet ? shift(now, spanOf(fixed, 1)).toISOString() : null;
}

const spanOf = (amounts: Properties, sign: number): Span =>
  Object.fromEntries(
    ["years", "months", "days", "hours", "minutes"].map((unit) => [
      unit,
      sign * (Number(amounts[unit]) || 0),
    ]),
  );
