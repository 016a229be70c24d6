/*
 * Plays small cases through the engine's commands and checks which states their plan items go
 * through. `open` draws and starts a case, and keeps the current instance, the clock and all
 * events so far for the functions it returns. Each command goes through `apply`, which replaces
 * the instance and adds to the events. The states are read from those events rather than from the
 * instance, so items that have already been removed still show up.
 */
import { expect, test } from "vitest";
import { type CaseSketch, drawCase, fill, planItem } from "#sandbox/models/sketch";
import {
  activate,
  advance,
  type Command,
  completeTask,
  type EngineEvent,
  newInstance,
  reachTime,
  readCase,
  setVariables,
  start,
  suspend,
  toVariable,
  trigger,
} from "../index.ts";

/** Starts a case. `states` gives every instance of a plan item that there has been, by the item's id. */
function open(items: CaseSketch["items"], more: Partial<CaseSketch> = {}) {
  const process = readCase(drawCase({ key: "k", name: "K", items, ...more }));
  // The clock stands still unless `passDay` moves it, so the timer tests don't depend on the real
  // time.
  let now = new Date("2030-01-01T00:00:00Z");
  const about = { id: "case", processDefinitionId: "k:1:1", name: "", businessKey: null, startUserId: "me" };
  let instance = newInstance(about, now);
  const events: EngineEvent[] = [];
  // When `advance` throws, neither the instance nor the events are replaced, so a test can go on
  // after a refused command.
  const apply = (command: Command) => {
    const outcome = advance(process, instance, now, command);
    instance = outcome.instance;
    events.push(...outcome.events);
  };
  // Gives the first execution in the list if a repeated item has several.
  const find = (id: string) => instance.executions.find(({ elementId }) => elementId === id);
  apply(start([]));
  return {
    apply,
    find,
    complete: (id: string) => apply(completeTask(find(id)?.task?.id ?? "", "", [])),
    trigger: (id: string) => apply(trigger(find(id)?.id ?? "")),
    set: (name: string, value: unknown) => apply(setVariables("case", [toVariable(name, value)], false)),
    // Moving the clock fires nothing by itself; the engine looks at due times on `reachTime`. The
    // number is one day in milliseconds.
    passDay() {
      now = new Date(now.getTime() + 86_400_000);
      apply(reachTime);
    },
    failures: () => instance.executions.flatMap(({ wait }) => (wait?.for === "retry" ? wait.message : [])),
    ending: () => events.find(({ type }) => type === "ended"),
    states() {
      const changes = events.filter((event) => event.type === "planItem");
      const states: Record<string, string> = {};
      // The map keeps the last state of each execution but the place of its first event. A
      // repeated item therefore reads in the order in which its instances appeared, such as
      // "completed available".
      for (const { element, state } of new Map(changes.map((last) => [last.executionId, last])).values()) {
        states[element.id] = `${states[element.id] ?? ""} ${state}`.trim();
      }
      return states;
    },
  };
}

const task = (id: string, properties = {}, place: Parameters<typeof planItem>[4] = {}) =>
  planItem("UserTask", id, id, properties, place);
/**
 * Puts all sources into one criterion, so every one of them must occur. Alternatives need several
 * criteria in `entry`.
 */
const after = (...on: string[]) => ({ entry: [{ on }] });
const manual = { manualactivationenabled: true };

test("a sentry needs all its on-parts, a plan item only one of its criteria; the last item ends the case", () => {
  const run = open([
    planItem("Stage", "stage"),
    task("a", {}, { inside: "stage" }),
    task("b", {}, { inside: "stage" }),
    planItem("Milestone", "both", "", {}, after("a", "b")),
    planItem("Milestone", "either", "", {}, { entry: [{ on: ["a"] }, { on: ["b"] }] }),
    task("last", {}, after("stage", "both:occur")),
  ]);
  run.complete("a");
  expect(run.states()).toMatchObject({ stage: "active", both: "available", either: "completed" });
  // This supplies the missing on-part of `both` and also leaves the stage without items, so both
  // events that `last` waits for follow from one command. As `last` is then active, the case can't
  // end yet.
  run.complete("b");
  expect(run.states()).toMatchObject({ stage: "completed", both: "completed", last: "active" });
  expect(run.ending()).toBeUndefined();
  run.complete("last");
  expect(run.ending()).not.toHaveProperty("reason");
});

test("a condition that comes true later counts with a remembered event, but not in the mode onEvent", () => {
  const run = open([
    task("a"),
    task("remembers", {}, { entry: [{ on: ["a"], when: "ok" }] }),
    task("forgets", {}, { entry: [{ on: ["a"], when: "ok", triggermode: "onEvent" }] }),
  ]);
  run.complete("a");
  expect(run.states()).toMatchObject({ remembers: "available" });
  // By now the event of `a` is gone for `forgets`: a sentry in the mode onEvent drops its on-parts
  // as soon as it is evaluated, whatever its condition says. The other sentry still has it and
  // needs only the condition.
  run.set("ok", true);
  expect(run.states()).toMatchObject({ remembers: "active", forgets: "available" });
});

test("a task ends only with an outcome that it offers, and a criterion can ask for that", () => {
  const run = open([
    task("agree", { possibleoutcomes: "Agreed,Refused" }),
    task("pay", {}, { entry: [{ on: ["agree"], when: "$OUTCOME == 'Agreed'" }] }),
  ]);
  // Sends a chosen outcome, which the `complete` of `open` has no parameter for.
  const complete = (outcome: string) =>
    run.apply(completeTask(run.find("agree")?.task?.id ?? "", outcome, []));
  expect(() => complete("COMPLETE")).toThrow("ends with Agreed or Refused");
  complete("Agreed");
  expect(run.states()).toMatchObject({ agree: "completed", pay: "active" });
});

test("an exit criterion terminates a stage with its items, and that of the plan model the case", () => {
  const run = open(
    [
      planItem("UserEventListener", "cancel"),
      planItem("Stage", "stage", "", {}, { exit: [{ on: ["cancel"] }] }),
      task("inner", {}, { inside: "stage" }),
      task("cleanUp", {}, after("inner:exit", "stage-exit-1")),
      task("never", {}, after("stage")),
    ],
    { exit: [{ on: ["cleanUp"] }] },
  );
  run.trigger("cancel");
  // The stage takes `inner` with it, and `cleanUp` starts because it listens for exits. An exit
  // isn't a completion, so `never` goes on waiting.
  expect(run.states()).toMatchObject({ stage: "terminated", inner: "terminated", cleanUp: "active" });
  // The plan model's own exit criterion listens to this task, so the case ends as an exit and
  // `never` is terminated with it.
  run.complete("cleanUp");
  expect(run.states()).toMatchObject({ never: "terminated" });
  expect(run.ending()).toMatchObject({ isExit: true });
});

// The titles read on from row to row. Each row gives the properties of the stage, those of item
// `b`, and the state of the stage once `a` is completed.
test.each([
  ["an optional item keeps a stage open", {}, manual, "active"],
  ["unless the stage completes automatically", { autocompleteenabled: true }, manual, "completed"],
  [
    "if its condition holds",
    { autocompleteenabled: true, autocompletecondition: fill("false") },
    manual,
    "active",
  ],
  ["or the item is neutral", {}, { ...manual, completionneutralenabled: true }, "completed"],
  [
    "a required item always does",
    { autocompleteenabled: true },
    { ...manual, requiredenabled: true },
    "active",
  ],
])("%s", (_, ofStage, ofItem, state) => {
  const inside = { inside: "stage" };
  const run = open([
    planItem("Stage", "stage", "", ofStage),
    task("a", {}, inside),
    task("b", ofItem, inside),
  ]);
  // Has no effect yet, because the active `a` is pending and the stage can't complete.
  run.trigger("stage");
  expect(run.states()).toEqual({ stage: "active", a: "active", b: "enabled" });
  run.complete("a");
  expect(run.states().stage).toBe(state);
  // With `a` done, an enabled `b` no longer stands in the way of a trigger unless it is required.
  run.trigger("stage");
  expect(run.states().stage).toBe("requiredenabled" in ofItem ? "active" : "completed");
});

test("an item repeats on completion while its rule holds, or whenever its sentry fires", () => {
  // The rule is checked on completion with the counter of the instance that ends: 1 < 2 makes a
  // second instance, 2 < 2 makes no third.
  const rule = { repetitionenabled: true, repetitionrulecondition: fill("repetitionCounter < 2") };
  const run = open([
    task("a", { ...rule, ...manual }),
    task("b", { repetitionenabled: true }, after("a")),
    task("c", { repetitionenabled: true }, { entry: [{ on: ["a"] }, { when: "true" }] }),
  ]);
  for (const _ of [1, 2]) {
    run.trigger("a");
    run.complete("a");
  }
  // Each completion of `a` starts the waiting `b` and leaves a new one available. `c` has one
  // active instance more, since its criterion without on-parts holds at the start. For later
  // instances that criterion is ignored, or `c` would repeat without end.
  expect(run.states()).toEqual({
    a: "completed completed",
    b: "active active available",
    c: "active active active available",
  });
});

test("the rule of a repetition counts when its sentry fires; until then it neither exits nor holds its stage", () => {
  const again = { repetitionenabled: true };
  const run = open([
    task("a", again),
    task("stop"),
    planItem("Stage", "stage"),
    task("keeps", {}, { inside: "stage" }),
    task(
      "b",
      { ...again, repetitionrulecondition: fill("more") },
      { inside: "stage", ...after("a"), exit: [{ on: ["stop"] }] },
    ),
  ]);
  // The first `b` starts without asking the repetition rule, which applies from the second
  // instance on, and leaves that second one available.
  run.complete("a");
  run.complete("stop");
  run.complete("a");
  // `stop` terminated only the first instance, as one that awaits repetition has no open exit
  // criteria. The second completion of `a` was used up when the rule refused it.
  expect(run.states().b).toBe("terminated available");
  // The condition alone starts nothing, because the earlier event is no longer remembered. It
  // takes another completion of `a`.
  run.set("more", true);
  expect(run.states().b).toBe("terminated available");
  run.complete("a");
  expect(run.states().b).toBe("terminated active available");
  run.complete("keeps");
  run.complete("b");
  // A third `b` is still available here, but an instance that only awaits repetition isn't counted
  // among the items left.
  expect(run.states().stage).toBe("completed");
});

test("two criteria that are satisfied at once repeat an item twice", () => {
  const run = open([
    planItem("Milestone", "a"),
    planItem("Milestone", "b"),
    task("c", { repetitionenabled: true }, { entry: [{ on: ["a"] }, { on: ["b"] }] }),
  ]);
  // Both milestones occur at the start. The first criterion starts one instance and uses up only
  // its own event; that of the other passes to the next instance, which starts too and leaves a
  // third available.
  expect(run.states().c).toBe("active active available");
});

test("items that start each other without end are stopped, but a large case isn't", () => {
  // The start of `a` sets off `b`, and from then on each start of `b` satisfies the second
  // criterion for its next instance.
  const entry = [{ on: ["a:start"] }, { on: ["b:start"] }];
  const circle = open([task("a"), task("b", { repetitionenabled: true, isblocking: false }, { entry })]);
  expect(circle.failures()).toContainEqual(expect.stringContaining("in circles"));
  // Many items that start once each must not be taken for a circle.
  expect(open(Array.from({ length: 1000 }, (_, index) => task(`t${index}`))).failures()).toEqual([]);
});

test("a timer runs from its start trigger, and a cycle fires as often as it says", () => {
  const timer = { timerexpression: "R2/P1D", starttrigger: { id: "a" }, standardevent: "complete" };
  const run = open([
    task("a"),
    planItem("TimerEventListener", "timer", "", timer),
    task("remind", { repetitionenabled: true }, after("timer:occur")),
  ]);
  // A day passes before `a` is completed, which shows that the period isn't counted from the start
  // of the case.
  run.passDay();
  expect(run.states().timer).toBe("available");
  run.complete("a");
  // R2 allows two firings, a day apart, so the third day adds neither a timer nor a reminder.
  for (const _ of [1, 2, 3]) run.passDay();
  expect(run.states()).toMatchObject({ timer: "completed completed", remind: "active active available" });
});

test("lifecycle listeners run for their own transition only", () => {
  const planItemLifecycleListeners = ["available active", "enabled active", "active completed"].map(
    (name) => {
      const [sourceState, targetState] = name.split(" ");
      return { sourceState, targetState, expression: fill(`execution.setVariable('${name}', true)`) };
    },
  );
  const run = open([task("a", { ...manual, planitemlifecyclelisteners: { planItemLifecycleListeners } })]);
  run.trigger("a");
  run.complete("a");
  // The item passes through available, enabled, active and completed. It is never active directly
  // after available, so the first listener must leave no variable.
  expect(run.ending()).toMatchObject({
    variables: [{ name: "enabled active" }, { name: "active completed" }],
  });
});

test("a suspended case keeps its events until it is activated", () => {
  // The only item in `go` is optional, so the stage stays open until a trigger completes it.
  const run = open([
    planItem("Stage", "go"),
    task("optional", manual, { inside: "go" }),
    task("a", {}, after("go")),
  ]);
  run.apply(suspend);
  // The trigger is accepted during the suspension, but what follows from it for `a` waits for the
  // activation.
  run.trigger("go");
  expect(run.states().a).toBe("available");
  run.apply(activate);
  expect(run.states()).toEqual({ go: "completed", optional: "terminated", a: "active" });
});

// The first task doesn't block and repeats on completion, so it would start anew without end. The
// second asks for a listener on a transition that can't run.
test.each([
  [{ isblocking: false, repetitionenabled: true }, "goes in circles"],
  [
    { planitemlifecyclelisteners: { planItemLifecycleListeners: [{ targetState: "terminated" }] } },
    "lifecycle listeners",
  ],
])("what can't run fails by name: %j", (properties, message) => {
  const run = open([planItem("Task", "a", "", properties)]);
  // The failure isn't thrown at the caller: it stays with the execution, which waits for a retry.
  expect(run.find("a")?.wait).toMatchObject({ for: "retry", message: expect.stringContaining(message) });
});
