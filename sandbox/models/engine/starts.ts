/*
 * Finds the start events of a process that an outside trigger concerns, and works out when its
 * timers are due. Messages and signals lead to the id of one start event, while timers become
 * schedules. After a firing, a schedule goes back into `nextSchedule` to get its successor. The
 * current time is a parameter throughout.
 */
import { timeOf } from "./execution/time.ts";
import { firstOf, nextTime, sharedName } from "./execution/triggers.ts";
import { type Element, type Process, triggerOf } from "./model/process.ts";
import { textOf } from "./model/properties.ts";
import type { Repetition } from "./state/wait.ts";

/** The timer of a start event. */
export interface Schedule {
  eventId: string;
  due: string;
  again?: Repetition;
}

/** The start event that an external message or signal triggers. */
export const startFor = (process: Process, kind: "message" | "signal", name: string): string | undefined =>
  startsOf(process, kind === "message" ? "Message" : "Signal").find(
    (event) => sharedName(process, event, kind) === name,
  )?.id;

export const schedulesOf = (process: Process, now: Date): Schedule[] =>
  startsOf(process, "Timer").map((event) => ({ eventId: event.id, ...timeOfStart(event, now) }));

/**
 * A cycle goes before a date, and a date before a duration. The latter two give no `again`, so
 * such a schedule ends after one firing.
 */
function timeOfStart({ properties }: Element, now: Date): Omit<Schedule, "eventId"> {
  const cycle = textOf(properties, "timecycle");
  if (cycle) return firstOf(cycle, now);
  const time = textOf(properties, "timedate") || textOf(properties, "timeduration");
  return { due: timeOf(time, now).toISOString() };
}

/** The schedule after it has fired; undefined after the last repetition. */
export const nextSchedule = ({ eventId, again }: Schedule, now: Date): Schedule | undefined =>
  again && { eventId, ...nextTime(again, now) };

/**
 * Looks at direct children of the root, so the start event of a sub-process can't start an
 * instance.
 */
const startsOf = ({ root }: Process, trigger: string): Element[] =>
  root.inner.filter((event) => event.kind.startsWith("Start") && triggerOf(event) === trigger);
