/*
 * Tests `DebugRun` against sandboxed workflow and history services. `draw` builds a model and
 * `debug` wraps a run of it with short ways to step and to read it; some models are also started
 * normally, so that the two outcomes can be compared. The debugger's calls pass through `send`,
 * where the `network` hook can lose a request or its response. After each test the runs are
 * closed, and no temporary model may be left.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { mapResult } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import type { Diagram, DiagramJson, Shape } from "#diagram/shapes";
import { diagramOf } from "#diagram/testing";
import { fromXml, toXml } from "#sandbox/models/bpmn";
import { drawModel, type Flow, fill, flow, otherwise, type Step, step } from "#sandbox/models/sketch";
import { history } from "#sandbox/services/history";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";
import { DebugRun } from "./debug-run.ts";
import { type DebugInstanceRecord, readActivities } from "./instance-record.ts";
import { findStuckJoin } from "./move-on.ts";
import { ProcessGraph } from "./process-graph.ts";
import type { Answer, DebugRequests } from "./temporary-runs.ts";

const [models, instances] = ["/workflow/v1/runtime/models", "/workflow/v1/process-instances"];
const past = "/workflow-history/v1/historic";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  // The code under test logs, for instance when a breakpoint names an unknown variable; this keeps
  // the test output short.
  vi.spyOn(console, "log").mockImplementation(() => {});
  sandbox = await openSandbox([workflow, history]);
});
afterAll(() => sandbox.close());

/**
 * Filled by `debug`, emptied after each test.
 */
const runs: DebugRun[] = [];
afterEach(async () => {
  // `splice(0)` empties the list as it hands over the runs, so none is closed again after the next
  // test, even if an expectation fails here.
  for (const run of runs.splice(0)) expect(await run.close()).toBe(true);
  // "%25" is an encoded percent sign, the wildcard of the filter. `debug` starts each key prefix
  // with "tmp-", so this finds whatever temporary models the runs have left.
  expect(await rows(`${models}?keyLike=tmp-%25`)).toEqual([]);
});

/** Decides for each request of the debugger whether the network loses it, or its response. */
let network: (method: string, path: string) => "request" | "response" | undefined = () => undefined;

async function send<Data>(method: string, path: string, data?: unknown): Promise<Answer<Data>> {
  // Asked once per call and before anything is sent, as the hook may replace itself while it
  // answers.
  const lost = network(method, path);
  // A lost request never reaches the sandbox. A lost response does, so its effect has taken place
  // although the debugger sees the same "Network Error" in both cases.
  const reply = lost === "request" ? undefined : await sandbox.call<Data>(method, path, data);
  if (lost || !reply) return { ok: false, status: -1, reason: "Network Error" };
  const { status, body } = reply;
  return status < 300
    ? { ok: true, data: body }
    : { ok: false, status, reason: readText(readRecord(body).message) };
}

/**
 * The name of the list under `_embedded` differs from service to service, so the first value is
 * taken whatever its name.
 */
const rowsIn = <Row>(body: unknown) =>
  readList(Object.values(readRecord(readRecord(body)._embedded))[0]) as Row[];
const rows = async <Row = JsonRecord>(path: string) => rowsIn<Row>((await sandbox.call("GET", path)).body);
/**
 * Null means that the request succeeded and found nothing, which the debugger must be able to tell
 * from a failure.
 */
const firstId = async (path: string) =>
  mapResult(await send("GET", path), (body) => rowsIn<{ id: string }>(body)[0]?.id ?? null);

/**
 * Takes the place of the app's own requests. Each instance is started with the name "temp", by
 * which the test of lost requests counts them.
 */
const requests: DebugRequests = {
  deployWorkflowModel: (modelContent) => send("POST", models, { modelContent }),
  startInstanceById: (processDefinitionId, variables) =>
    send("POST", instances, { processDefinitionId, name: "temp", variables }),
  getHistoricInstance: (id) => send("GET", `${past}-process-instances/${id}?includeProcessVariables=true`),
  readFailedJobs: async (id) =>
    mapResult(
      await send("GET", `${instances}/administration/failedasync-jobs?processInstanceId=${id}`),
      rowsIn<never>,
    ),
  deleteModel: (id) => send("DELETE", `${models}/${id}`),
  findModel: (key) => firstId(`${models}?key=${key}`),
  findInstance: (id) => firstId(`${past}-process-instances?processDefinitionId=${id}`),
};

/**
 * Shared by `draw` and `debug`. The tests use one sandbox, so keys and prefixes must not repeat.
 */
let count = 0;

function draw(steps: Step[], flows: Flow[], data: Record<string, number> = {}): JsonRecord {
  // `{ n: 1 }` becomes a data property n of type int with the text "1", which gives the run its
  // initial variable.
  const items = Object.entries(data).map(([dataproperty_name, value]) => ({
    dataproperty_name,
    dataproperty_type: "int",
    dataproperty_value: `${value}`,
  }));
  const key = `trial-${count++}`;
  return { ...drawModel({ key, name: key, steps, flows, properties: { dataproperties: { items } } }) };
}

function debug(model: JsonRecord, record?: DebugInstanceRecord) {
  // `reveal` and `pause` do nothing, so a run goes through without a canvas and without delays.
  const host = { requests, keyPrefix: `tmp-${count++}-`, userId: "m.keller", reveal() {}, async pause() {} };
  const run = new DebugRun(host, model, record);
  runs.push(run);
  const state = run.store.getState;
  return {
    run,
    state,
    // Gives entries such as "a pending". A boundary timer has no status and reads "late
    // undefined".
    standing: () => state().current.map(({ resourceId, libAppStatus }) => `${resourceId} ${libAppStatus}`),
    // Steps the first entry at the element; two paths that stand at the same one can't be told
    // apart this way.
    step: (id: string) => run.step(state().current.find(({ resourceId }) => resourceId === id)?.key ?? ""),
    values: () => valuesOf(state().variables),
  };
}

const valuesOf = (variables: readonly WorkflowVariable[]) =>
  Object.fromEntries(variables.map(({ name, value }) => [name, value]));

async function variablesOf(id: string): Promise<WorkflowVariable[]> {
  const path = `${past}-process-instances/${id}?includeProcessVariables=true`;
  return (await sandbox.call<{ variables: WorkflowVariable[] }>("GET", path)).body.variables;
}

const activitiesOf = (id: string) =>
  rows<{ activityId: string; endTime: string }>(`${past}-activity-instances?processInstanceId=${id}`);

/**
 * Runs the model without the debugger, as the yardstick. The deployment is checked first, since
 * without a key the start would fail for a less obvious reason.
 */
async function startNormally(modelContent: JsonRecord): Promise<string> {
  const deployed = await sandbox.call<{ key: string }>("POST", models, { modelContent });
  expect(deployed).toMatchObject({ status: 201 });
  return (await sandbox.call<{ id: string }>("POST", instances, { processDefinitionKey: deployed.body.key }))
    .body.id;
}

async function completeTasks(instanceId: string): Promise<void> {
  // Sorted by assignee, so the votes are completed in the order a, b, c. The list is fetched again
  // after each completion until no task is left.
  const open = () => rows(`/workflow/v1/tasks?processInstanceId=${instanceId}&sort=assignee`);
  for (let [task] = await open(); task; [task] = await open()) {
    // Only b votes No, so the three instances of the vote give Yes 2 and No 1.
    const outcome = task.assignee === "b" ? "No" : "Yes";
    await sandbox.call("POST", `/workflow/v1/tasks/${task.id}`, { action: "complete", outcome });
  }
}

/** Continues to the end, completing each user task as its dialog would. */
async function runToEnd({ run, state }: ReturnType<typeof debug>): Promise<void> {
  // Returns when a task opens or the run can't go on. Finishing the task carries the run further,
  // possibly to another task, so the loop reads `openTask` anew each time.
  await run.continueRun();
  for (let key = state().openTask; key; key = state().openTask) {
    await completeTasks(run.instanceIdOf(key));
    await run.finishTask(key, await variablesOf(run.instanceIdOf(key)));
  }
}

const script = (id: string, text: string, place = {}) =>
  step("ScriptTask", id, id, { scriptformat: "javascript", script: text }, place);
/**
 * The value is script text, not a literal: "n + 1" is computed in the run, and a string needs
 * quotes of its own, as in "'director'".
 */
const set = (id: string, name: string, value: string, place = {}) =>
  script(id, `execution.setVariable("${name}", ${value});`, place);
/**
 * `chain("a", "b", "c")` gives the flows a to b and b to c. The slice drops the first id, so
 * `index` points at the predecessor of `to`.
 */
const chain = (...ids: string[]) => ids.slice(1).map((to, index) => flow(ids[index] ?? "", to));
const [begin, end] = [step("StartNoneEvent", "begin", "", { initiator: "by" }), step("EndNoneEvent", "end")];
/**
 * One parallel instance for each of a, b and c. Their outcomes are counted in `votes`, which later
 * conditions read as `votes.Yes` and `votes.No`.
 */
const vote = step("UserTask", "vote", "Vote", {
  assignment: { assignment: { assignee: fill("assignment.assignee") } },
  multiinstance_type: "Parallel",
  multiinstance_variable: "assignment",
  multiinstance_collection: '["a", "b", "c"]',
  outcomevariable: "votes",
  possibleoutcomes: "Yes,No",
});

/**
 * The loop runs count until n is 3. Then fail throws, its boundary event leads to recover and n
 * becomes 30. The vote gives Yes 2 and No 1, so the inclusive gateway takes short (x = 31) and
 * long (y = 2, doubled to 4) but not never. The sum is 31 + 4 = 35.
 */
const everything = () =>
  draw(
    [
      begin,
      set("count", "n", "n + 1"),
      step("ExclusiveGateway", "again"),
      step("ParallelGateway", "fork"),
      vote,
      script("fail", 'throw new Error("no");'),
      step("BoundaryErrorEvent", "caught", "", {}, { on: "fail" }),
      set("recover", "n", "n * 10"),
      step("ExclusiveGateway", "merge"),
      step("ParallelGateway", "join"),
      step("InclusiveGateway", "some"),
      set("short", "x", "n + 1"),
      set("long", "y", "votes.Yes"),
      set("longer", "y", "y * 2"),
      set("never", "z", "1"),
      step("InclusiveGateway", "all"),
      set("sum", "sum", "x + y"),
      end,
    ],
    [
      ...chain("begin", "count", "again"),
      flow("again", "count", "", "n < 3"),
      otherwise("again", "fork"),
      ...chain("fork", "vote", "join", "some"),
      ...chain("fork", "fail", "merge", "join"),
      ...chain("caught", "recover", "merge"),
      flow("some", "short", "", "n == 30"),
      flow("some", "long", "", "votes.Yes > votes.No"),
      flow("some", "never", "", "n < 0"),
      ...chain("short", "all", "sum", "end"),
      ...chain("long", "longer", "all"),
      flow("never", "all"),
    ],
    { n: 0 },
  );

const inside = { inside: "sub" };
/**
 * Hangs on a flow, not on an element, so `taken` is set only if that flow is really followed.
 */
const listener = { event: "take", scriptInfo: { script: 'execution.setVariable("taken", true);' } };
/**
 * The work inside sets n to 7 and then raises LATE. Of the two boundary events the one for OTHER
 * comes first and must be passed over; the matching one leads to handle, which makes n 8. The
 * sub-process's own flow to the end isn't taken.
 */
const subProcess = () =>
  draw(
    [
      begin,
      step("SubProcess", "sub", "", {}, { size: [4, 1] }),
      step("StartNoneEvent", "enter", "", {}, { ...inside, at: [0, 0] }),
      set("work", "n", "7", inside),
      step("EndErrorEvent", "raise", "", { errorref: "LATE" }, inside),
      step("BoundaryErrorEvent", "other", "", { errorref: "OTHER" }, { on: "sub" }),
      step("BoundaryErrorEvent", "late", "", { errorref: "LATE" }, { on: "sub" }),
      set("handle", "n", "n + 1"),
      end,
    ],
    [
      ...chain("begin", "sub", "end"),
      ...chain("enter", "work", "raise"),
      ...chain("late", "handle"),
      { ...flow("handle", "end"), properties: { executionlisteners: { executionListeners: [listener] } } },
      flow("other", "end"),
    ],
  );

test.each([
  ["gateways, a boundary error, a loop and a multi-instance task", everything, { sum: 35 }],
  ["a sub-process that raises an error, and a flow's listener", subProcess, { n: 8, taken: true }],
])("path and variables equal those of a normal run: %s", async (_, build, expected) => {
  // Both runs get the same model, and the history of the normal one says what the debugger must
  // arrive at.
  const model = build();
  const id = await startNormally(model);
  await completeTasks(id);
  const session = debug(model);
  await runToEnd(session);

  expect(session.state()).toMatchObject({ message: "", current: [] });
  expect(session.values()).toMatchObject(expected);
  expect(session.values()).toEqual(valuesOf(await variablesOf(id)));
  // A mark with a `multipleInstance` of 3 is spread into three entries, so that repeated passes
  // can be counted against the history.
  const path = session
    .state()
    .passed.flatMap((mark) => Array(mark.multipleInstance ?? 1).fill(mark.resourceId));
  // The history has a record for each instance of a task, and for each path that reaches a join.
  const once = (ids: string[]) =>
    ids.filter((each, index) => !["vote", "join", "all"].includes(each) || ids.indexOf(each) === index);
  // Both lists are sorted because parallel paths may be recorded in another order. The comparison
  // thus covers which elements were passed and how often, not their sequence.
  expect(path.sort()).toEqual(once((await activitiesOf(id)).map(({ activityId }) => activityId)).sort());
});

function shapeIn({ shapes }: Diagram, id: string): Shape {
  const shape = shapes.find(id);
  if (!shape) throw new Error(`No shape ${id}`);
  return shape;
}

/**
 * An amount of 20000 meets both conditions, so just the order of the flows decides. The flow to
 * director is drawn first and must win.
 */
const payment = () =>
  draw(
    [
      begin,
      step("ExclusiveGateway", "choice"),
      set("director", "by", "'director'"),
      set("manager", "by", "'manager'"),
      end,
    ],
    [
      flow("begin", "choice"),
      flow("choice", "director", "", "amount > 10000"),
      flow("choice", "manager", "", "amount > 1000"),
      flow("director", "end"),
      flow("manager", "end"),
    ],
    { amount: 20_000 },
  );

test.each<[string, (diagram: Diagram) => DiagramJson | undefined]>([
  ["clicked", (diagram) => diagram.toJson()],
  [
    "deleted and restored",
    (diagram) => {
      diagram.apply("Delete", (edit) => edit.remove(shapeIn(diagram, "choice-director")));
      diagram.undo();
      return diagram.toJson();
    },
  ],
  [
    "copied in place of the original",
    (diagram) => {
      // Remembered before the paste, so that the deletion takes the originals and leaves the
      // copies.
      const before = diagram.canvas.children;
      diagram.insert("Paste", diagram.toJson());
      diagram.apply("Delete", (edit) => edit.removeAll(before));
      return diagram.toJson();
    },
  ],
  ["exported and imported", (diagram) => fromXml(Buffer.from(toXml(diagram.toJson()))).model],
])("a gateway tests its conditions in the order drawn, also after a flow was %s", async (_, edit) => {
  const diagram = diagramOf(payment());
  // A click brings a flow to the top.
  diagram.amend((edit) => edit.add(shapeIn(diagram, "choice-director"), edit.canvas));
  const model = { ...edit(diagram) };
  // The edited model goes through the debugger and then through a normal run. Both have to choose
  // director, or the debugger would show a path that the workflow doesn't take.
  const session = debug(model);
  await session.run.continueRun();
  expect(session.values()).toMatchObject({ by: "director" });
  expect(valuesOf(await variablesOf(await startNormally(model)))).toMatchObject({ by: "director" });
});

/**
 * With the default script n goes from 1 to 2 in a, then to 20 in b. Another text changes what a
 * does, and may make it fail.
 */
const counting = (text = "n + 1") =>
  draw([begin, set("a", "n", text), set("b", "n", "n * 10"), end], chain("begin", "a", "b", "end"), { n: 1 });

test.each([
  ["POST", models, "request"],
  ["POST", models, "response"],
  ["POST", instances, "request"],
  ["POST", instances, "response"],
  ["GET", past, "request"],
  ["DELETE", models, "request"],
  ["DELETE", models, "response"],
] as const)(
  "after %s %s loses its %s, checking again goes on and runs nothing twice",
  async (method, path, lost) => {
    // Earlier cases have left their instances in the history, so the test compares with the count
    // from before instead of with zero.
    const started = async () => (await rows(`${past}-process-instances?name=temp`)).length;
    const before = await started();
    const { run, state, step, standing, values } = debug(counting());
    // The first matching call is lost in the way under test, and from then on each request is lost
    // until the test restores the network. The debugger therefore can't recover or clean up before
    // the assertion on the error.
    network = (sent, to) => {
      if (sent !== method || !to.startsWith(path)) return undefined;
      network = () => "request";
      return lost;
    };
    await run.continueRun();
    // A second try while the network is still down must leave the same error and message, not move
    // on.
    await step("a");
    expect([standing(), state().message]).toEqual([["a error"], "Network Error"]);

    network = () => undefined;
    await step("a");
    // (1 + 1) * 10 = 20. Had a run twice, n would be 30.
    expect([standing(), values().n]).toEqual([[], 20]);
    // One instance for a and one for b. Starting a again after a lost response would make it
    // three.
    expect(await started()).toBe(before + 2);
    expect(await rows(`${models}?keyLike=tmp-%25`)).toEqual([]);
  },
);

test("a failed element runs again as it has been edited, and a deleted one holds the run", async () => {
  const { run, state, step, standing, values } = debug(counting("missing()"));
  await run.continueRun();
  expect([standing(), state().message]).toEqual([["a error"], expect.stringContaining("missing")]);
  // After the stop, a step does one thing at a time: the first runs the edited a, giving 1 + 4 =
  // 5, and the second moves on to b. In the test above, without a stop, a single step led to the
  // end.
  run.stop();
  run.setModel(counting("n + 4"));
  await step("a");
  await step("a");
  expect([standing(), values().n]).toEqual([["b pending"], 5]);
  // The new model has no b. The entry stays current as an orphan, which is never ready, so
  // continuing doesn't pass it.
  run.setModel(draw([begin, end], chain("begin", "end")));
  await run.continueRun();
  expect(state().current).toMatchObject([{ resourceId: "b", isOrphan: true }]);
});

test("a run says what it has left out, also when that makes an element fail", async () => {
  // No collection is given, so nothing sets item. The script that uses it fails, and the hint
  // about the variable has to stand in the message next to that error.
  const each = { multiinstance_type: "Parallel", multiinstance_variable: "item" };
  const model = draw(
    [
      begin,
      step("ThrowCompensationEvent", "back", "Roll back"),
      step("SubProcess", "all", "Handle all", each, { size: [2, 1] }),
      step("Task", "undo", "", { isforcompensation: true }, { inside: "all", at: [1, 0] }),
      script("one", "item.done();", { inside: "all", at: [0, 0] }),
    ],
    chain("begin", "back", "all"),
  );
  const { run, state, standing } = debug(model);
  await run.continueRun();
  // A sub-process stays current as long as the run stands at an element inside it.
  expect(standing()).toEqual(["all running", "one error"]);
  expect(state().message.split("\n")).toEqual([
    "The debugger has passed Roll back without running it.",
    "The debugger steps through Handle all only once. Set the variable item to one of the entries.",
    expect.stringContaining("item"),
  ]);

  // A run taken over from an instance that stands in the sub-process must give the same hint at
  // once, before any step.
  const inside = readActivities(new ProcessGraph(model), [{ activityId: "all", endTime: "" }], []);
  const record = { id: "1", variables: [], ...inside, modelDetails: { version: 1, latestVersion: 1 } };
  expect(debug(model, record).state().message).toMatch(/^The debugger .* Set the variable item/);
});

test("an error that an event sub-process would catch isn't called uncaught", async () => {
  const model = draw(
    [
      begin,
      step("EndErrorEvent", "boom", "Boom", { errorref: "BOOM" }),
      step("EventSubProcess", "handler", "Handler", {}, { at: [0, 1], size: [2, 1] }),
      step("StartErrorEvent", "on", "", { errorref: "BOOM" }, { inside: "handler", at: [0, 0] }),
    ],
    chain("begin", "boom"),
  );
  const { run, state } = debug(model);
  await run.continueRun();
  // `toBe` compares the whole message, so any further line, such as one about an uncaught error,
  // would fail the test.
  expect(state().message).toBe("The debugger doesn't run event sub-processes, such as Handler.");
});

test("breakpoints halt before their element or once they hold, and changed variables count", async () => {
  const { run, state, standing, values } = debug(counting());
  // The disabled breakpoint keeps its place in the list, so the hits below are reported as index 1
  // and 2, not 0 and 1.
  run.setBreakpoints([
    { type: "activity", actId: "begin", isDisabled: true },
    { type: "activity", actId: "a" },
    { type: "variable", varName: "n", operator: "eq", value: 60 },
  ]);
  await run.continueRun();
  expect([standing(), state().hitIndex]).toEqual([["a pending"], 1]);
  // With n changed to 5, a gives 6 and b gives 60, which the last breakpoint waits for. Without
  // the change b would end at 20 and nothing would halt there.
  run.setVariables([{ name: "n", type: "integer", value: 5, encryption: false, scope: "local" }]);
  await run.continueRun();
  // A breakpoint on an element halts before it, with the status "pending"; one on a variable halts
  // after the element that made it true, hence "success".
  expect([standing(), state().hitIndex]).toEqual([["b success"], 2]);
  await run.continueRun();
  // As n is still 60, the condition holds here too, and the run halts again instead of ending.
  expect(standing()).toEqual(["end skip"]);
  await run.restartDebugRun();
  await run.continueRun();
  // A restart puts n back to 1 but keeps the breakpoints, so the run halts before a once more.
  expect([standing(), values().n]).toEqual([["a pending"], 1]);
});

/**
 * The vote holds one path open, with a timer on it that can end it, while a changes n on the other
 * path and then waits at the join.
 */
const waiting = () =>
  draw(
    [
      begin,
      step("ParallelGateway", "fork"),
      vote,
      step("BoundaryTimerEvent", "late", "", { timeduration: "P1D" }, { on: "vote" }),
      set("a", "n", "n + 1"),
      step("ParallelGateway", "join"),
      end,
    ],
    [...chain("begin", "fork", "vote", "join", "end"), ...chain("fork", "a", "join"), flow("late", "end")],
    { n: 1 },
  );

test("an open task doesn't undo what another path has done meanwhile, and its timer can end it", async () => {
  const session = debug(waiting());
  const { run, state, step, standing, values } = session;
  // Leaves the vote unfinished and continues, so that the other path runs a and reaches the join
  // in the meantime.
  const leaveTaskOpen = async () => {
    await run.continueRun();
    run.leaveTask();
    await run.continueRun();
    expect(standing()).toEqual(["vote task", "late undefined", "join wait"]);
  };
  await leaveTaskOpen();
  // A waiting join offers no step, so this must change nothing.
  await step("join");
  expect(standing()).toContain("join wait");
  await step("vote");
  await runToEnd(session);
  // The vote was opened when n was 1, and a has made it 2 since. Finishing the vote must add its
  // outcome without bringing back the old n.
  expect(values()).toMatchObject({ n: 2, votes: { Yes: 2 } });

  await run.restartDebugRun();
  await leaveTaskOpen();
  await step("late");
  // Firing the timer ends the vote and leads its path to the end. The join has got just the path
  // from a, and the other one can no longer come, so it is stuck.
  expect(standing()).toEqual(["join wait", "end skip"]);
  expect(findStuckJoin(state().graph, state().current)?.resourceId).toBe("join");
  // The temporary model of the abandoned vote has to be gone at once, not just when the run is
  // closed.
  expect(await rows(`${models}?keyLike=tmp-%25`)).toEqual([]);
});

// Four paths arrive over three flows, as those of a and b both come through merge. The join may go
// on only when each flow has brought one; counting arrivals alone would release it too early.
test("a join goes on once all its flows have brought a path, also if one has brought two", async () => {
  const tasks = ["a", "b", "c", "d", "e", "f"].map((id) => set(id, id, "1"));
  const [fork, join] = [step("ParallelGateway", "fork"), step("ParallelGateway", "join")];
  const merge = step("ExclusiveGateway", "merge");
  const { run, standing, values } = debug(
    draw(
      [begin, fork, ...tasks, merge, join, set("after", "n", "n + 1"), end],
      [
        ...chain("begin", "fork", "a", "merge", "join", "after", "end"),
        ...chain("fork", "b", "merge"),
        ...chain("fork", "c", "d", "join"),
        ...chain("fork", "e", "f", "join"),
      ],
      { n: 1 },
    ),
  );
  await run.continueRun();
  // The element after the join has run once, so n is 2, and the surplus path stays behind and
  // waits.
  expect([values().n, standing()]).toEqual([2, ["join wait"]]);
});

test("a run goes on from a running instance and leaves it as it is", async () => {
  const model = waiting();
  const id = await startNormally(model);
  // Taken before the debugger starts, for the comparison at the end.
  const [activities, variables] = [await activitiesOf(id), await variablesOf(id)];
  const found = readActivities(new ProcessGraph(model), activities, []);
  const session = debug(model, { id, variables, ...found, modelDetails: { version: 1, latestVersion: 1 } });
  // In the normal instance a has already run and its path waits at the join, while the vote is
  // still open. Sorting makes the check independent of the order of the records.
  expect(session.standing().sort()).toEqual(["join wait", "late undefined", "vote pending"]);
  await runToEnd(session);
  // n was 2 when the run took over and stays 2, so a hasn't been run again.
  expect([session.standing(), session.values().n]).toEqual([[], 2]);
  // The debugger has finished the vote in an instance of its own. In the original it's still open,
  // with the same activities and variables as before.
  expect([await activitiesOf(id), await variablesOf(id)]).toEqual([activities, variables]);
});
