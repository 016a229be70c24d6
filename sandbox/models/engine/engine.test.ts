/*
 * Tests the engine by running small sketched processes through Trial, apart from one test that
 * calls the timer functions directly. A trial holds the current instance and hands it to `advance`
 * with a command; the instance that comes back replaces the old one, and the events tell which
 * steps were reached. Nothing happens by itself: a test answers waiting work with a result or a
 * failure, and sets the clock by hand before it reports that time has passed. Expectations mostly
 * read what the executions wait for, and a step that fails shows up as a wait for "retry".
 */
import { expect, test } from "vitest";
import { drawModel, type Flow, fill, flow, otherwise, type Step, step } from "#sandbox/models/sketch";
import { firstOf, nextTime } from "./execution/triggers.ts";
import {
  activate,
  advance,
  type Command,
  completeTask,
  continueRun,
  failWork,
  finishWork,
  type Instance,
  newInstance,
  reachTime,
  readProcess,
  receiveMessage,
  receiveSignal,
  retry,
  setVariables,
  start,
  suspend,
  toVariable,
  type Wait,
} from "./index.ts";

/** An instance of a small model. Its jobs aren't executed. */
class Trial {
  readonly #process;
  /**
   * Stands still until a test sets it. Due dates and timers count from here, so "PT4H" falls on
   * 12:00 of the same day.
   */
  now = new Date("2030-01-01T08:00:00Z");
  instance: Instance;
  /** Names of the steps in the order in which they were reached. */
  readonly path: string[] = [];
  hasEnded = false;

  constructor(steps: Step[], flows: Flow[], properties = {}, more = {}) {
    this.#process = readProcess(drawModel({ key: "trial", name: "Trial", steps, flows, properties }));
    const about = {
      id: "i1",
      processDefinitionId: "trial:1:1",
      name: "",
      businessKey: null,
      startUserId: "m.keller",
    };
    this.instance = newInstance({ ...about, ...more }, this.now);
  }

  do(command: Command): this {
    // If the command throws, the lines below don't run, so the trial keeps its instance and path
    // and can be used further.
    const { instance, events } = advance(this.#process, this.instance, this.now, command);
    this.instance = instance;
    for (const event of events) {
      if (event.type === "arrived") this.path.push(event.element.id);
      if (event.type === "ended") this.hasEnded = true;
    }
    return this;
  }

  start(variables: Record<string, unknown> = {}): this {
    return this.do(start(Object.entries(variables).map(([name, value]) => toVariable(name, value))));
  }

  /** Where it waits, and for what. */
  get waits(): Record<string, string> {
    // Keyed by step, so several executions waiting at one step show up as a single entry. Tests
    // that care about their number count the executions or tasks instead.
    return Object.fromEntries(
      this.instance.executions.flatMap(({ elementId, wait }) => (wait ? [[elementId, wait.for]] : [])),
    );
  }

  wait<Kind extends Wait["for"]>(kind: Kind, at = 0): Extract<Wait, { for: Kind }> {
    // Gives undefined when nothing waits for this kind, although the type doesn't say so. The due
    // date test relies on that with `?.`.
    const waits = this.instance.executions.flatMap(({ wait }) => (wait?.for === kind ? [wait] : []));
    return waits[at] as Extract<Wait, { for: Kind }>;
  }

  complete(stepId: string, outcome = ""): this {
    // Takes the first execution at the step that has a task, so repeated calls on a step with
    // several participants answer one after the other. If there is none, the empty id finds no
    // task and the command does nothing.
    const execution = this.instance.executions.find(({ elementId, task }) => task && elementId === stepId);
    return this.do(completeTask(execution?.task?.id ?? "", outcome, []));
  }

  /**
   * Gives the value from the first execution in the list that holds a variable of this name, and
   * undefined if none does.
   */
  value(name: string): unknown {
    return this.instance.executions
      .flatMap(({ variables }) => variables)
      .find((variable) => variable.name === name)?.value;
  }
}

const begin = step("StartNoneEvent", "begin");
const end = step("EndNoneEvent", "end");
const user = (id: string, properties = {}, place = {}) => step("UserTask", id, id, properties, place);

test("an exclusive gateway takes the first flow that holds, and says when none does", () => {
  const flows = [
    flow("begin", "choice"),
    flow("choice", "high", "", "amount > 1000"),
    flow("choice", "low", "", "amount > 10"),
  ];
  // 5000 meets both conditions and takes the flow listed first, while 11 meets only the second. 1
  // meets neither: without a default flow the gateway fails and can be tried again, and with one
  // the same amount reaches the end.
  const steps = [begin, step("ExclusiveGateway", "choice"), user("high"), user("low")];
  expect(new Trial(steps, flows).start({ amount: 5000 }).waits).toEqual({ high: "person" });
  expect(new Trial(steps, flows).start({ amount: 11 }).waits).toEqual({ low: "person" });
  const stuck = new Trial(steps, flows).start({ amount: 1 });
  expect(stuck.wait("retry").message).toContain("no default flow");
  const withDefault = new Trial([...steps, end], [...flows, otherwise("choice", "end")]);
  expect(withDefault.start({ amount: 1 }).hasEnded).toBe(true);
});

test("the flow order decides which of two true conditions wins", () => {
  const flows = [flow("begin", "choice"), flow("choice", "first"), flow("choice", "second")];
  const trial = (sequencefloworder: unknown) =>
    new Trial(
      [begin, step("ExclusiveGateway", "choice", "", { sequencefloworder }), user("first"), user("second")],
      flows,
    ).start();
  // Neither flow has a condition, so both hold and the order alone decides. The entry "deleted"
  // belongs to no flow and has to be skipped, and the flow to "first" isn't listed, so it comes
  // after the listed one. Without an order the sequence of the model counts. The setting may be an
  // object or the same object as JSON text.
  const order = { sequenceFlowOrder: ["deleted", "choice-second"] };
  expect([null, order, JSON.stringify(order)].map((value) => trial(value).path.at(-1))).toEqual([
    "first",
    "second",
    "second",
  ]);
});

// Values arrive as text and are converted by type: "1.5" becomes a number, "false" a boolean and
// JSON text an object, while a currency stays an object with its amount as text. The date is read
// as month, day, year in local time and kept as an ISO string, so the expected value is built from
// local parts too, where month 0 is January.
test.each([
  ["string", "", ""],
  ["int", "", null],
  ["bigDecimal", "1.5", 1.5],
  ["boolean", "false", false],
  ["enum", "value1", "value1"],
  ["json", '{"a":1}', { a: 1 }],
  ["currency", { type: "EUR", amount: "5" }, { type: "EUR", amount: "5" }],
  ["date", "01-31-2030 08:00", new Date(2030, 0, 31, 8).toISOString()],
])("a data object of the type %s with the value %j starts as %j", (type, value, expected) => {
  const items = [{ dataproperty_name: "item", dataproperty_type: type, dataproperty_value: value }];
  const trial = new Trial([begin, user("hold")], [flow("begin", "hold")], { dataproperties: { items } });
  expect(trial.start().value("item")).toEqual(expected);
});

test("the data objects of two versions of a form, which have one name, are one variable", () => {
  const items = ["1", "2"].map((value) => ({ dataproperty_name: "hr$leave", dataproperty_value: value }));
  // Two rows with the same name must not create two variables, since a lookup by name would then
  // depend on which one comes first.
  const trial = new Trial([begin, user("hold")], [flow("begin", "hold")], { dataproperties: { items } });
  const { executions } = trial.start().instance;
  expect(executions.flatMap(({ variables }) => variables).map(({ name }) => name)).toEqual(["hr$leave"]);
});

test.each([
  [{ code: "BAD", class: "", children: false }, { mend: "person" }],
  [{ code: "BAD", class: "Exception", children: true }, { mend: "person" }],
  [{ code: "BAD", class: "Exception", children: false }, { work: "retry" }],
  [{ code: "BAD", class: "claims.LimitException", children: true }, { work: "retry" }],
  [{ code: "OTHER", class: "", children: false }, { work: "retry" }],
])("a failed expression with the exception mapping %j leaves the process at %j", (mapping, waits) => {
  // Nothing defines `unknown`, so evaluating this expression fails, and the mapping decides
  // whether the failure becomes an error with a code. "Exception" fits when children are included
  // but not on its own, and another class doesn't fit. A mapping to the code OTHER does not help
  // either, because the boundary event catches BAD only. Whatever isn't caught stays at the step
  // as a retry.
  const work = step("ServiceTask", "work", "", {
    expression: fill("unknown.amount"),
    exceptions: { exceptions: [mapping] },
  });
  const caught = step("BoundaryErrorEvent", "caught", "", { errorref: "BAD" }, { on: "work" });
  const trial = new Trial(
    [begin, work, caught, user("mend")],
    [flow("begin", "work"), flow("caught", "mend")],
  );
  expect(trial.start().waits).toEqual(waits);
});

test("a parallel join waits for all paths, an inclusive one for those that come", () => {
  const flows = (kind: string) => [
    flow("begin", "fork"),
    flow("fork", "a", "", kind && "one"),
    flow("fork", "b", "", kind && "two"),
    flow("fork", "c", "", kind && "three"),
    ...["a", "b", "c"].map((id) => flow(id, "join")),
    flow("join", "end"),
  ];
  const steps = (kind: string) => [
    begin,
    step(kind, "fork"),
    user("a"),
    user("b"),
    user("c"),
    step(kind, "join"),
    end,
  ];

  const parallel = new Trial(steps("ParallelGateway"), flows("")).start().complete("a").complete("b");
  // Two of three paths have arrived, so the parallel join still waits for "c".
  expect(parallel.waits).toEqual({ join: "flows", c: "person" });
  expect(parallel.complete("c").hasEnded).toBe(true);

  const inclusive = new Trial(steps("InclusiveGateway"), flows("yes")).start({
    one: true,
    two: false,
    three: true,
  });
  // The path to "b" is never entered because `two` is false. The inclusive join has to notice that
  // nobody can come from there, otherwise it would still wait after "a" and "c" are done.
  expect(inclusive.waits).toEqual({ a: "person", c: "person" });
  expect(inclusive.complete("a").waits).toEqual({ join: "flows", c: "person" });
  expect(inclusive.complete("c").hasEnded).toBe(true);
});

test("the first event after an event-based gateway decides", () => {
  const steps = [
    begin,
    step("EventBasedGateway", "either"),
    step("CatchTimerEvent", "late", "", { timeduration: "P2D" }),
    step("CatchMessageEvent", "answered", "", { messageref: "m1" }),
    user("remind"),
    end,
  ];
  const flows = [
    flow("begin", "either"),
    flow("either", "late"),
    flow("either", "answered"),
    flow("late", "remind"),
    flow("answered", "end"),
  ];
  const properties = { messagedefinitions: [{ id: "m1", name: "Answer" }] };
  // The message is received by its name, while the step refers to the definition's id. The
  // instance can end only if the timer, which lost the race, is dropped as well.
  expect(new Trial(steps, flows, properties).start().do(receiveMessage("Answer")).hasEnded).toBe(true);
  const late = new Trial(steps, flows, properties).start();
  // Exactly two days after the start, which is the moment "P2D" falls due. The message is no
  // longer awaited afterwards, since only "remind" is left.
  late.now = new Date("2030-01-03T08:00:00Z");
  expect(late.do(reachTime).waits).toEqual({ remind: "person" });
});

test("a timer on a border interrupts a task, or starts a second path beside it", () => {
  const trial = (cancelactivity: string, time: object) =>
    new Trial(
      [
        begin,
        user("decide"),
        step("BoundaryTimerEvent", "late", "", { ...time, cancelactivity }, { on: "decide" }),
        user("remind"),
        end,
      ],
      [flow("begin", "decide"), flow("decide", "end"), flow("late", "remind")],
    ).start();

  const interrupted = trial("true", { timeduration: "PT1H" });
  // Reporting the time before the hour is over changes nothing: the task and its timer both go on
  // waiting. At 09:00 the timer is due, and it takes the task away before its own path starts.
  expect(interrupted.do(reachTime).waits).toEqual({ decide: "person", late: "time" });
  interrupted.now = new Date("2030-01-01T09:00:00Z");
  expect(interrupted.do(reachTime).waits).toEqual({ remind: "person" });

  // "R2/PT1H" is due at 09:00 and 10:00. The call at 11:00 finds no repetition left, so there are
  // two reminders and not three.
  const beside = trial("false", { timecycle: "R2/PT1H" });
  for (const hour of ["09", "10", "11"]) {
    beside.now = new Date(`2030-01-01T${hour}:00:00Z`);
    beside.do(reachTime);
  }
  expect(beside.instance.executions.filter(({ elementId }) => elementId === "remind")).toHaveLength(2);
  // Finishing "decide" and one reminder leaves the second reminder open, and the instance ends
  // only when no path is left.
  expect(beside.complete("decide").complete("remind").hasEnded).toBe(false);
  expect(beside.complete("remind").hasEnded).toBe(true);
});

test("a repeating timer keeps the day and the hour, also after it came late", () => {
  // A month after the 31st is cut to the last day of a shorter month, but the day isn't lost:
  // after February 28 comes March 31, not March 28. The last call comes on May 2, when April 30
  // has already passed, so that date is skipped and May 31 is next.
  const first = firstOf("R4/P1M", new Date("2029-12-31T08:00:00Z"));
  const dues = [first.due];
  let { again } = first;
  for (const now of ["2030-01-31T08:00:01Z", "2030-02-28T09:30:00Z", "2030-05-02T10:00:00Z"]) {
    const next = again && nextTime(again, new Date(now));
    dues.push(next?.due ?? "");
    again = next?.again;
  }
  expect(dues.map((due) => due.slice(0, 13))).toEqual([
    "2030-01-31T08",
    "2030-02-28T08",
    "2030-03-31T08",
    "2030-05-31T08",
  ]);
  // Four due times use up "R4", so nothing is left to repeat.
  expect(again).toBeUndefined();
});

test("an error is caught by the nearest event that fits its code, from outside the sub-process too", () => {
  // The error is thrown inside the sub-process and caught by an event on its border. With LIMIT
  // the codes agree, so the path goes to "raise" and not through the normal exit to the end. OTHER
  // fits no event, and the failure names the code.
  const trial = (code: string) =>
    new Trial(
      [
        begin,
        step("SubProcess", "pay", "", {}, { size: [3, 1] }),
        step("StartNoneEvent", "s", "", {}, { inside: "pay" }),
        step("EndErrorEvent", "refused", "", { errorref: code }, { inside: "pay" }),
        step("BoundaryErrorEvent", "caught", "", { errorref: "LIMIT" }, { on: "pay" }),
        user("raise"),
        end,
      ],
      [flow("begin", "pay"), flow("s", "refused"), flow("pay", "end"), flow("caught", "raise")],
    ).start();
  expect(trial("LIMIT").waits).toEqual({ raise: "person" });
  expect(trial("OTHER").wait("retry").message).toBe("Nothing catches the error OTHER");
});

test("an event sub-process runs beside the work or in place of it", () => {
  const trial = (isinterrupting: string) =>
    new Trial(
      [
        begin,
        user("work"),
        end,
        step("EventSubProcess", "handler", "", {}, { at: [0, 1], size: [3, 1] }),
        step(
          "StartSignalEvent",
          "recall",
          "",
          { signalref: "recall", isinterrupting },
          { inside: "handler" },
        ),
        user("clear", {}, { inside: "handler" }),
      ],
      [flow("begin", "work"), flow("work", "end"), flow("recall", "clear")],
    )
      .start()
      .do(receiveSignal("recall"));
  // The interrupting start event takes the place of the work, so "work" is gone and the handler's
  // own task alone remains.
  expect(trial("true").waits).toEqual({ clear: "person" });
  expect(trial("true").complete("clear").hasEnded).toBe(true);
  const beside = trial("false").complete("work");
  // A start event that doesn't interrupt keeps listening after the first signal, so "recall" is
  // still waiting beside "clear". That wait alone doesn't hold the instance open, as the end after
  // "clear" shows.
  expect(beside.waits).toEqual({ recall: "signal", clear: "person" });
  expect(beside.complete("clear").hasEnded).toBe(true);
});

test("several people vote until enough agree", () => {
  // The condition asks for 60 percent of three people. One acceptance gives 33.3 and two give
  // 66.7, so two are enough. The division has to keep its fraction: 2/3 cut to 0 would never get
  // there.
  const approval = (type: string) =>
    new Trial(
      [
        begin,
        user("vote", {
          assignment: { assignment: { assignee: fill("assignment.assignee") } },
          multiinstance_type: type,
          multiinstance_variable: "assignment",
          multiinstance_collection_class: "$JSONHANDLER",
          multiinstance_collection: JSON.stringify(["a", "b", "c"].map((assignee) => ({ assignee }))),
          multiinstance_condition: fill("(decision.accept/nrOfInstances)*100 >=60"),
          outcomevariable: "decision",
          possibleoutcomes: "accept,decline",
        }),
        end,
      ],
      [flow("begin", "vote"), flow("vote", "end")],
    ).start();
  // Executions without a task or without an assignee drop out, so the list holds just the people
  // who are asked at this moment.
  const assignees = ({ instance }: Trial) => instance.executions.flatMap(({ task }) => task?.assignee ?? []);

  const parallel = approval("Parallel");
  expect(assignees(parallel)).toEqual(["a", "b", "c"]);
  // An outcome outside the choices is refused with an error, and the vote stays open. The next
  // line can therefore complete the same task properly.
  expect(() => parallel.complete("vote", "perhaps")).toThrow("accept or decline");
  parallel.complete("vote", "accept").complete("vote", "decline");
  // One vote each way is 33.3 percent, so the third person is still needed. The variable holds
  // counts, not the last answer.
  expect(parallel.value("decision")).toMatchObject({ accept: 1, decline: 1 });
  expect(parallel.complete("vote", "accept").hasEnded).toBe(true);

  // One person is asked at a time. After two acceptances the condition already holds, so "c" isn't
  // asked at all.
  const sequential = approval("Sequential");
  expect(assignees(sequential)).toEqual(["a"]);
  expect(assignees(sequential.complete("vote", "accept"))).toEqual(["b"]);
  expect(sequential.complete("vote", "accept").hasEnded).toBe(true);
});

/**
 * Gives a trial that hasn't started, so that callers can pass their own variables to the start.
 */
const onlyTask = (properties: object) =>
  new Trial([begin, user("task", properties)], [flow("begin", "task")]);
const tasksOf = ({ instance }: Trial) => instance.executions.flatMap(({ task }) => task ?? []);

// The initiator is the user who started the instance, here the one set in Trial. In the second row
// a variable that holds a list adds each of its entries to the candidates, entries without a value
// are dropped, and a missing assignee is null.
test.for<[object, object]>([
  [{ type: "idm", idm: { type: "initiator" } }, { assignee: "m.keller" }],
  [
    {
      assignee: "",
      candidateUsers: [{ value: "ann" }, { value: fill("reviewers") }],
      candidateGroups: [{ value: "" }],
    },
    { assignee: null, candidateUsers: ["ann", "bob", "cy"], candidateGroups: [] },
  ],
])("a task goes to %j", ([assignment, task]) => {
  const trial = onlyTask({ assignment: { assignment } }).start({ reviewers: ["bob", "cy"] });
  expect(tasksOf(trial)).toMatchObject([task]);
});

test("participants from a variable approve, and the default variable counts their customized values", () => {
  // A participant may be a plain name, which becomes the assignee, or a row with fields of its
  // own, where "clerks, auditors" is split into two groups. No outcome variable is set, so the
  // condition reads the default one.
  const approval = (approvers: unknown) =>
    onlyTask({
      assignment: {
        assignment: {
          assignee: fill("assignment.assignee"),
          candidateGroups: [{ value: fill("assignment.candidateGroups") }],
        },
      },
      multiinstance_type: "Parallel",
      multiinstance_variable: "assignment",
      multiinstance_collection: fill("approvers"),
      multiinstance_condition: fill("($OUTCOME.No/nrOfInstances)*100 >=1"),
      tasktype: "approval",
      possibleoutcomes: "Approve:Yes,Reject:No",
    }).start({ approvers });
  const trial = approval(["ann", { candidateGroups: "clerks, auditors" }, "bob"]);
  expect(tasksOf(trial)).toMatchObject([
    { assignee: "ann" },
    { assignee: null, candidateGroups: ["clerks", "auditors"] },
    { assignee: "bob" },
  ]);
  // "Approve" is counted under its customized value Yes, so No stays at 0 and two tasks remain.
  // One "No" among three people gives 33.3 percent, which is above 1 and closes the last task too.
  expect(tasksOf(trial.complete("task", "Approve"))).toHaveLength(2);
  expect(tasksOf(trial.complete("task", "No"))).toEqual([]);
  // A single name in place of a list is refused, and the message names the variable concerned.
  expect(approval("ann").wait("retry").message).toContain("approvers");
});

test("an expression in a participant's row gives only that field, whatever the variable holds", () => {
  const rows = [{ assignee: fill("boss") }, { assignee: fill('team.size() > 1 ? "lead" : ""') }];
  // Contains a backslash, quotes and braces. If it were pasted into the JSON text before parsing,
  // it would close its row and open another one, so expressions have to be evaluated after the
  // rows are read. The task must then show this text unchanged as one assignee.
  const boss = 'NW\\ann"},{"assignee":"intruder';
  const trial = onlyTask({
    assignment: {
      assignment: {
        assignee: fill("assignment.assignee"),
        candidateUsers: [fill("assignment.candidateUsers")],
      },
    },
    multiinstance_type: "Parallel",
    multiinstance_variable: "assignment",
    multiinstance_collection: JSON.stringify([...rows, { candidateUsers: fill("team") }]),
  }).start({ boss, team: ["x", "y"] });
  expect(tasksOf(trial)).toMatchObject([
    { assignee: boss },
    { assignee: "lead" },
    { candidateUsers: ["x", "y"] },
  ]);
});

test("an outcome still counts when the next participant answers before its listener has run", () => {
  const trial = onlyTask({
    multiinstance_type: "Parallel",
    multiinstance_cardinality: "3",
    possibleoutcomes: "accept,decline",
    tasklisteners: { taskListeners: [{ event: "complete", scriptInfo: { script: "slow" } }] },
  }).start();
  // The ids are collected before the first answer. Since jobs don't run here, the first task's
  // "complete" listener is still waiting when the second answer arrives. Both votes count because
  // an outcome is stored before the completing stage begins.
  for (const { id } of tasksOf(trial).slice(0, 2)) trial.do(completeTask(id, "accept", []));
  expect(trial.value("$OUTCOME")).toMatchObject({ accept: 2, decline: 0 });
});

test("a content task evaluates only the fields of its operation, and a failure quotes no secret", () => {
  const run = (more: object) => {
    // The file name refers to a variable that doesn't exist, yet the step reaches its work,
    // because this operation doesn't need a file name and so the expression isn't evaluated.
    const properties = { category: "file", operation: "UPDATE_ACL", filename: fill("gone"), ...more };
    return new Trial(
      [begin, step("CMSContentTask", "task", "", properties)],
      [flow("begin", "task")],
    ).start();
  };
  expect(run({}).waits).toEqual({ task: "work" });
  // The login data is evaluated, and its expression fails. The message must name the field so that
  // the cause can be found, but must not repeat any text of the expression.
  const { message } = run({ authenticationdetails: { password: `x${fill("q9z")}` } }).wait("retry");
  expect(message).toContain("password");
  expect(message).not.toContain("q9z");
});

const fromField = (taskDueDateField: string, taskDueDateCalculationType: string, span: object) => ({
  duedate: { field: { taskDueDateField, taskDueDateCalculationType, ...span } },
});

// Durations count from the start at 08:00 on January 1. A fixed span wins over an expression, so
// two days beat "P9D". One month before March 31 is February 28, since February has no 31st. Text
// that is no ISO date, or a field whose variable is missing, makes the step fail with a message
// instead of leaving the task without a due date.
test.for<[unknown, string | null]>([
  ["", null],
  ["PT4H", "2030-01-01T12:00"],
  [{ duedateExpression: fill("arrival") }, "2030-03-31T10:00"],
  [{ duedate: { fixed: { days: 2, minutes: 30 } } }, "2030-01-03T08:30"],
  [{ duedate: { fixed: { days: 2 } }, duedateExpression: "P9D" }, "2030-01-03T08:00"],
  ["01.02.2030", '"01.02.2030" is no date such as 2030-01-31T08:00:00Z'],
  [fromField("arrival", "add", { days: 1 }), "2030-04-01T10:00"],
  [fromField("arrival", "subtract", { months: 1 }), "2030-02-28T10:00"],
  [fromField("departure", "add", {}), "The due date needs the variable departure"],
])("the due date %j gives %s", ([duedatedefinition, expected]) => {
  const trial = onlyTask({ duedatedefinition }).start({ arrival: "2030-03-31T10:00:00Z" });
  // Compares the failure message if there is one, else the due date cut to the minute, else null.
  expect(trial.wait("retry")?.message ?? tasksOf(trial)[0]?.dueDate?.slice(0, 16) ?? null).toBe(expected);
});

test("listeners run in their order around the step, and a failed one can be tried again", () => {
  const script = (event: string, text: string) => ({ event, scriptInfo: { script: text } });
  const trial = new Trial(
    [
      begin,
      user("work", {
        executionlisteners: {
          executionListeners: [script("start", "first"), script("start", "second"), script("end", "last")],
        },
        tasklisteners: { taskListeners: [script("create", "created")] },
      }),
      end,
    ],
    [flow("begin", "work"), flow("work", "end")],
  ).start();
  // Each listener waits under a new work id, so the current one has to be read again before every
  // answer.
  const ordered = () => {
    const { id, work } = trial.wait("work");
    return { id, script: work.type === "script" ? work.script : "" };
  };
  expect(ordered().script).toBe("first");
  trial.do(finishWork(ordered().id, { changes: [{ name: "a", value: 1, isLocal: false }] }));
  expect(ordered().script).toBe("second");
  trial.do(failWork(ordered().id, { code: "", message: "No" }));
  expect(trial.waits).toEqual({ work: "retry" });
  // The retry repeats the failed listener alone. "first" has already succeeded and must not run a
  // second time, so "second" is expected next.
  trial.do(retry(trial.wait("retry").id));
  for (const expected of ["second", "created"]) {
    expect(ordered().script).toBe(expected);
    trial.do(finishWork(ordered().id, {}));
  }
  // Completing the task doesn't end the step yet, because the "end" listener still has to finish
  // before the path moves on.
  trial.complete("work");
  expect(ordered().script).toBe("last");
  expect(trial.do(finishWork(ordered().id, {})).hasEnded).toBe(true);
});

const onStart = (listener: object) => ({
  executionlisteners: { executionListeners: [{ event: "start", ...listener }] },
});

test.for<[object, string]>([
  [onStart({ className: "acme.Audit" }), "no listener class acme.Audit"],
  [
    onStart({ className: "org.workflow.scripting.secure.Listener", delegateExpression: "audit" }),
    "class audit",
  ],
  [
    onStart({
      fields: [
        { name: "language", stringValue: "ruby" },
        { name: "script", string: "1" },
      ],
    }),
    "scripts in ruby",
  ],
  [onStart({ publishToEventService: true, eventTypeId: "paid" }), "to publish paid"],
  [onStart({ additionalTracing: true }), "tracing data"],
  [{ executionlisteners: { executionListeners: [{ event: "take", expression: "x" }] } }, '"take" only'],
  [{ eventlisteners: { eventListeners: [{ event: "TASK_CREATED" }] } }, "TASK_CREATED"],
])("a listener that the sandbox can't run fails by name: $1", ([properties, message]) => {
  // The settings belong to the process itself, not to a step, so they fail as soon as the instance
  // starts. The message has to contain the part that can't be run, because it is all a modeler
  // gets to see at the retry.
  const trial = new Trial([begin, end], [flow("begin", "end")], properties).start();
  expect(trial.wait("retry").message).toContain(message);
});

test("a flow runs its start, take and end listeners in this order", () => {
  // The listeners are listed as end, start, take on purpose, so that the list order can't produce
  // the expected log. Each one appends its event to what the log already holds, which makes the
  // real order visible.
  const executionListeners = ["end", "start", "take"].map((event) => ({
    event,
    expression: fill(`execution.setVariable("log", log + " ${event}")`),
  }));
  const flows = [{ ...flow("begin", "hold"), properties: { executionlisteners: { executionListeners } } }];
  expect(new Trial([begin, user("hold")], flows).start({ log: ">" }).value("log")).toBe("> start take end");
});

test.for<[unknown, string]>([
  ['{"expression":{"type":"static","staticValue":""}}', "person"],
  [{ expression: { type: "variables", fieldId: "amount" } }, "retry"],
])("the condition %j leaves the process waiting for: %s", ([conditionexpression, wait]) => {
  // A static condition with nothing in it counts as no condition, and the path goes on to the
  // task. The second condition can't be evaluated, so the flow isn't taken and a retry is left.
  const flows = [{ ...flow("begin", "hold"), properties: { conditionexpression } }];
  expect(Object.values(new Trial([begin, user("hold")], flows).start().waits)).toEqual([wait]);
});

test("form properties give their default values to variables that a completed task leaves unset", () => {
  const formProperties = ["days", "amount"].map((id) => ({ id, type: "int", value: "3" }));
  const trial = new Trial(
    [begin, user("work", { formproperties: { formProperties } }), user("hold")],
    [flow("begin", "work"), flow("work", "hold")],
  );
  // The task is completed without any variables. "days" is unset and takes its default, converted
  // from "3" to the number 3, while "amount" already holds 9 and keeps it.
  trial.start({ amount: 9 }).complete("work");
  expect([trial.value("days"), trial.value("amount")]).toEqual([3, 9]);
});

test.for<[object, string]>([
  [{ tasknature: { deliveryType: "Single Instance", linkedTask: ["other"] } }, "task nature Single Instance"],
  [{ formproperties: { formProperties: [{ id: "pin", readable: false }] } }, "pin isn't readable"],
])("a task setting that the sandbox can't honor fails by name: $1", ([properties, message]) => {
  // The setting is reported when the step is reached, before anybody is asked to work on the task,
  // rather than being silently ignored.
  const trial = new Trial([begin, user("work", properties)], [flow("begin", "work")]).start();
  expect(trial.wait("retry").message).toContain(message);
});

test.for<[object, string]>([
  [{ writable: false }, "size isn't writable"],
  [{ enumValues: [{ id: "S" }, { value: "M" }] }, "size takes S or M, not XL"],
])("data objects and form properties with %j refuse a value", ([rule, message]) => {
  const size = [toVariable("size", "XL")];
  const flows = [flow("begin", "work")];
  const items = [{ dataproperty_name: "size", dataproperty_type: "enum", dataproperty_value: "S", ...rule }];
  const data = () => new Trial([begin, user("work")], flows, { dataproperties: { items } });
  // Starts the trial at once and returns only the completion as a function. An error during the
  // start would thus fail the test and not pass for the expected refusal.
  const complete = (trial: Trial) => {
    const task = trial.start().instance.executions.find((execution) => execution.task)?.task;
    return () => trial.do(completeTask(task?.id ?? "", "", size));
  };
  const formproperties = { formProperties: [{ id: "size", type: "enum", ...rule }] };
  // The rules of a data object hold at the start and again when a task is completed, and those of
  // a form property hold at completion. In all three cases the command itself throws, so no retry
  // is left behind.
  expect(() => data().start({ size: "XL" })).toThrow(message);
  expect(complete(data())).toThrow(message);
  expect(complete(new Trial([begin, user("work", { formproperties })], flows))).toThrow(message);
});

test("a mail carries its headers", () => {
  const mail = step("MailTask", "mail", "", { mailtaskto: "a@x", mailtaskheaders: `X-Case: ${fill("id")}` });
  const trial = new Trial([begin, mail], [flow("begin", "mail")]).start({ id: 7 });
  // The mail isn't sent here, so its content can be read from the waiting work. The number 7 is
  // put into the header as text.
  expect(trial.wait("work").work).toMatchObject({ mail: { headers: "X-Case: 7" } });
});

test("a boundary event that can't be awaited fails its step, also on a retry", () => {
  // The timer has no time at all, so there is no moment to wait for. The step must not offer its
  // task as if the timer were set, and a retry meets the same problem and fails again.
  const late = step("BoundaryTimerEvent", "late", "", {}, { on: "work" });
  const trial = new Trial([begin, user("work"), late], [flow("begin", "work")]).start();
  expect(trial.do(retry(trial.wait("retry").id)).waits).toEqual({ work: "retry" });
});

test("a suspended instance keeps what comes, and goes on with it later", () => {
  const trial = new Trial(
    [begin, step("ScriptTask", "count", "", { script: "1" }), user("check")],
    [flow("begin", "count"), flow("count", "check")],
  ).start();
  const { id } = trial.wait("work");
  trial.do(suspend).do(finishWork(id, {}));
  // The result is taken in while the instance is suspended, but the path stops at "count".
  // Activating is enough to go on from there, and the result needn't be delivered a second time.
  expect(trial.path).toEqual(["begin", "count"]);
  expect(trial.do(activate).waits).toEqual({ check: "person" });
});

test("a debug run stops before each activity", () => {
  const trial = new Trial(
    [begin, step("Task", "one"), step("Task", "two"), end],
    [flow("begin", "one"), flow("one", "two"), flow("two", "end")],
    {},
    { debugMode: true },
  ).start();
  // The run stops at both tasks but not at the start or end events, so continuing twice brings it
  // to its end.
  for (const expected of ["one", "two"]) {
    expect(trial.waits).toEqual({ [expected]: "debugger" });
    trial.do(continueRun(trial.instance.executions.at(-1)?.id ?? ""));
  }
  expect(trial.hasEnded).toBe(true);
});

test("a condition that becomes true while others work lets its event occur", () => {
  const trial = new Trial(
    [
      begin,
      user("assess"),
      step("BoundaryConditionalEvent", "total", "", { condition: fill("damage > 9000") }, { on: "assess" }),
      user("scrap"),
    ],
    [flow("begin", "assess"), flow("total", "scrap")],
  ).start();
  // 100 doesn't meet the condition, so the task stays. The event itself may be waiting as well,
  // which is why only part of the result is compared here.
  expect(trial.do(setVariables("i1", [toVariable("damage", 100)], false)).waits).toMatchObject({
    assess: "person",
  });
  // Setting the variable is what makes the condition be checked again. 9100 meets it, and the
  // event then interrupts the task, so "scrap" alone remains.
  expect(trial.do(setVariables("i1", [toVariable("damage", 9100)], false)).waits).toEqual({
    scrap: "person",
  });
});

test("what is done is undone, the last first", () => {
  // Builds a step together with its undoing. The event on its border isn't linked by a sequence
  // flow but by an association to the task that undoes it, so that task is left out of the normal
  // path.
  const undoable = (id: string) => [
    step("Task", id),
    step("BoundaryCompensationEvent", `${id}-back`, "", {}, { on: id }),
    user(`undo-${id}`, { isforcompensation: true }, { at: [1, id === "book" ? 1 : 2] }),
  ];
  const trial = new Trial(
    [begin, ...undoable("book"), ...undoable("pay"), step("ThrowCompensationEvent", "undo"), end],
    [
      flow("begin", "book"),
      flow("book", "pay"),
      flow("pay", "undo"),
      flow("undo", "end"),
      { ...flow("book-back", "undo-book"), kind: "Association" },
      { ...flow("pay-back", "undo-pay"), kind: "Association" },
    ],
  ).start();
  // Both undoing tasks are reached in one go, the one for "pay" first because it was done last.
  // "end" is missing from the path: the throwing event goes on only after both tasks are
  // completed.
  expect(trial.path).toEqual(["begin", "book", "pay", "undo", "undo-pay", "undo-book"]);
  expect(trial.complete("undo-pay").complete("undo-book").hasEnded).toBe(true);
});

// A sub-process that runs twice in a loop has booked twice, so it is undone twice. Naming "trip"
// reaches the step inside it, while "pay" has nothing that undoes it, and naming it must not touch
// the booking.
test.each<[string, Record<string, unknown>, number]>([
  ["", {}, 1],
  ["", { multiinstance_type: "Sequential", multiinstance_cardinality: "2" }, 2],
  ["trip", {}, 1],
  ["pay", {}, 0],
])(
  "compensation of “%s” after a sub-process with %j undoes its step %i times",
  (activityref, properties, times) => {
    const inside = { inside: "trip" };
    const trial = new Trial(
      [
        begin,
        step("SubProcess", "trip", "", properties, { size: [2, 2] }),
        step("Task", "book", "", {}, { ...inside, at: [0, 0] }),
        step("BoundaryCompensationEvent", "back", "", {}, { on: "book" }),
        step("Task", "undo-book", "", { isforcompensation: true }, { ...inside, at: [1, 1] }),
        step("Task", "pay"),
        step("ThrowCompensationEvent", "undo", "", { activityref }),
        end,
      ],
      [
        flow("begin", "trip"),
        flow("trip", "pay"),
        flow("pay", "undo"),
        flow("undo", "end"),
        { ...flow("back", "undo-book"), kind: "Association" },
      ],
    ).start();
    expect(trial.path.filter((id) => id === "undo-book")).toHaveLength(times);
  },
);

test("a model that goes in circles is stopped", () => {
  // Nothing on this circle ever waits, so a single command would go round without end. The engine
  // has to give up by itself and leave a retry with a message.
  const trial = new Trial(
    [begin, step("Task", "a"), step("Task", "b")],
    [flow("begin", "a"), flow("a", "b"), flow("b", "a")],
  );
  expect(trial.start().wait("retry").message).toContain("in circles");
});
