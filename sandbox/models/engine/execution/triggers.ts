import { Problem } from "#sandbox/models/expressions";
import { type Element, type Process, triggerOf } from "../model/process.ts";
import { type Properties, rowsOf, textOf } from "../model/properties.ts";
import type { Repetition, Wait } from "../state/wait.ts";
import type { StepContext } from "./step-context.ts";
import { later, timeOf } from "./time.ts";

/** Subscribes to a step's event. Errors and escalations need no subscription: see errors.ts. */
export function awaitEvent(visit: StepContext): void {
  const trigger = triggerOf(visit.element) ?? "Task";
  const wait = Object.hasOwn(waits, trigger) ? waits[trigger] : undefined;
  if (!wait) throw new Problem(`The sandbox can't wait for an event of the kind ${trigger}`);
  visit.wait(wait(visit));
}

const waits: Record<string, (visit: StepContext) => Wait> = {
  /** A receive task may leave open what it waits for. */
  Task: (visit) =>
    visit.text("messageref") ? { for: "message", name: messageOf(visit) } : { for: "trigger" },
  Timer: timer,
  Message: (visit) => ({ for: "message", name: messageOf(visit) }),
  Signal: (visit) => ({ for: "signal", name: signalOf(visit).name }),
  Conditional(visit) {
    const condition = visit.text("condition");
    if (!condition) throw new Problem("The event has no condition");
    return { for: "condition", condition, held: false };
  },
};

function timer(visit: StepContext): Wait {
  const { now, newId } = visit.run;
  const [date, duration, cycle] = ["timedate", "timeduration", "timecycle"].map((key) => visit.filled(key));
  const wait = { for: "time", id: newId() } as const;
  if (date) return { ...wait, due: timeOf(date, now).toISOString() };
  if (duration) return { ...wait, due: later(now, duration).toISOString() };
  if (cycle) return { ...wait, ...firstOf(cycle, now) };
  throw new Problem("The timer has no time");
}

/** Reads a cycle such as R3/PT10H; without a number it has no end. */
export function firstOf(cycle: string, now: Date): { due: string; again?: Repetition } {
  const [, count, duration = ""] = /^R(\d*)\/(P\S+)$/.exec(cycle.trim()) ?? [];
  if (!duration) throw new Problem(`"${cycle}" is no cycle such as R3/PT10H`);
  return nextTime({ times: count ? Number(count) : null, duration }, now);
}

const shortestMonth = 28 * 24 * 3_600_000;

/**
 * The next due time of a repeating timer. All count from the first start, so that one that comes late delays no other, and
 * the last day of a month is followed by the last of the next. What was missed while nothing ran isn't made up for.
 */
export function nextTime(repetition: Repetition, now: Date): { due: string; again?: Repetition } {
  const { times, duration, start = now.toISOString() } = repetition;
  const from = new Date(start);
  const step = later(from, duration).getTime() - from.getTime();
  // Only months and years differ in length. All else needs no search, which would take long for seconds.
  const elapsed = step > 0 && step < shortestMonth ? Math.floor((now.getTime() - from.getTime()) / step) : 0;
  let passed = Math.max(repetition.passed ?? 0, elapsed);
  let due: Date;
  do due = later(from, duration, ++passed);
  while (due < now && due > from);
  const left = times === null ? null : times - 1;
  const again = left === null || left > 0 ? { again: { times: left, duration, start, passed } } : {};
  return { due: due.toISOString(), ...again };
}

export const messageOf = (visit: StepContext): string => nameOf(visit, "message");

export const signalOf = (visit: StepContext): { name: string; inside: boolean } => ({
  name: nameOf(visit, "signal"),
  inside: definitionOf(visit.run.process, visit.element, "signal")?.scope === "processInstance",
});

function nameOf({ run, element }: StepContext, kind: "message" | "signal"): string {
  const name = sharedName(run.process, element, kind);
  if (!name) throw new Problem(`The step names no ${kind}`);
  return name;
}

/** Steps refer to a message or signal by its id, but processes know each other's by name. */
export function sharedName(process: Process, element: Element, kind: "message" | "signal"): string {
  const definition = definitionOf(process, element, kind);
  return (definition && textOf(definition, "name")) || textOf(element.properties, `${kind}ref`);
}

function definitionOf({ root }: Process, element: Element, kind: string): Properties | undefined {
  const id = textOf(element.properties, `${kind}ref`);
  return rowsOf(root.properties, `${kind}definitions`, "items").find((row) => row.id === id);
}
