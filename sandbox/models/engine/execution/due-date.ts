/*
 * Works out a due date as ISO text, or null when none is set. The stored setting is tried as fixed
 * amounts, then as a variable's date with an offset, then as an expression or plain text. The
 * first two turn their amounts into a span and shift a start date by it.
 */
import { Problem } from "#sandbox/models/expressions";
import { isRecord, type Properties, parsed, recordOf, textOf } from "../model/properties.ts";
import type { StepContext } from "./step-context.ts";
import { type Span, shift, timeOf } from "./time.ts";

/** When a task or a process is due: after an expression, some time from now, or some time from a variable's date. */
export function dueDateOf(visit: StepContext, key: string): string | null {
  const { now } = visit.run;
  const value = parsed(visit.element.properties[key]);
  const { fixed, field } = isRecord(value) ? recordOf(value, "duedate") : {};
  // A record without keys means no due date, while one with any key yields a date even if its
  // amounts are 0.
  if (isRecord(fixed))
    return Object.keys(fixed).length > 0 ? shift(now, spanOf(fixed, 1)).toISOString() : null;
  if (isRecord(field)) return fromField(visit, field);
  const text = isRecord(value) ? visit.filled("duedateExpression", value) : visit.filled(key);
  return text ? timeOf(text, now).toISOString() : null;
}

function fromField({ run, execution }: StepContext, field: Properties): string | null {
  const name = textOf(field, "taskDueDateField");
  if (!name) throw new Problem("The due date is based on a field, but none is chosen");
  const start = run.variable(execution, name)?.value;
  // Only a missing variable is an error; one that holds null or empty text gives no due date
  // below.
  if (start === undefined) throw new Problem(`The due date needs the variable ${name}`);
  const sign = textOf(field, "taskDueDateCalculationType") === "subtract" ? -1 : 1;
  return start ? shift(timeOf(String(start), run.now), spanOf(field, sign)).toISOString() : null;
}

/**
 * Missing or non-numeric amounts count as 0: { days: "2" } with sign -1 gives -2 days and nothing
 * for the other units.
 */
const spanOf = (amounts: Properties, sign: number): Span =>
  Object.fromEntries(
    ["years", "months", "days", "hours", "minutes"].map((unit) => [
      unit,
      sign * (Number(amounts[unit]) || 0),
    ]),
  );
