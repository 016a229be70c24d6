/*
 * Runs validateModel on small models and compares the issues that come out, so that the rules are
 * tested together rather than one by one. One test holds a model without faults, two deal with
 * variables in conditions, and a table gives a faulty model for each rule it covers. As the whole
 * validator runs each time, a model must be correct in everything but the fault it is meant to
 * show. The helpers at the top supply the start, the end and the flows for that.
 */
import { expect, test } from "vitest";
import { noteText } from "../language/import-note.ts";
import type { Properties, ShapeJson } from "../model/model-json.ts";
import { flow, holding, model, step } from "../testing/model.ts";
import { validateModel } from "./validate.ts";

/**
 * Wraps an expression in its delimiters: "1 > 0" becomes a dollar sign and braces around 1 > 0.
 */
const text = (expression: string) => "$".concat(`{${expression}}`);
/**
 * Names "in" as its outgoing flow, so a model that uses it must also contain a flow with that id.
 * Otherwise a lost reference would be reported as well.
 */
const begin = step("begin", "StartNoneEvent", {}, ["in"]);
/**
 * Shared by many models, and the target of most flows by its id "end".
 */
const end = step("end", "EndNoneEvent");

/** Between start and end. */
const around = (kind: string, properties: Properties = {}, ...more: ShapeJson[]): ShapeJson[] => [
  begin,
  flow("in", "it"),
  step("it", kind, { name: "It", ...properties }, ["out", ...more.map(({ resourceId }) => resourceId)]),
  flow("out", "end"),
  end,
  ...more,
];

// Puts many constructs into one model: pool and lane, a gateway with a condition and a default
// flow, a boundary timer, and a sub-process with its own start and end. A rule that becomes too
// strict shows up here as an unexpected issue.
test("a model that can run has no issues", () => {
  // This record becomes the value of a property that is also called assignment, which gives the
  // two levels that the user task check unwraps. The type "static" wouldn't be enough without the
  // assignee.
  const assignment = { assignment: { assignee: "kim", type: "static" } };
  // The start by a message is one of the steps that may set any variable, so names in conditions
  // aren't checked in this model. It isn't the script's setVariable that keeps the condition on
  // amount quiet.
  const shapes = [
    holding(
      step("pool", "Pool"),
      holding(
        step("lane", "Lane"),
        step("begin", "StartMessageEvent", { messageref: "paid" }, ["in"]),
        step("choose", "ExclusiveGateway", {}, ["yes", "no"]),
        step("check", "UserTask", { assignment }, ["late", "done"]),
        step("late", "BoundaryTimerEvent", { timeduration: "PT5M" }, ["missed"]),
        end,
        holding(
          step("sub", "SubProcess", {}, ["over"]),
          step("inner", "StartNoneEvent", {}, ["on"]),
          step("run", "ScriptTask", { script: "execution.setVariable('amount', 1)" }, ["off"]),
          step("out", "EndNoneEvent"),
        ),
      ),
    ),
    ...[
      flow("in", "choose"),
      flow("yes", "check", { conditionexpression: text("amount gt 5 and amount lt 9") }),
    ],
    ...[
      flow("no", "sub", { defaultflow: true }),
      flow("done", "end"),
      flow("missed", "end"),
      flow("over", "end"),
    ],
    ...[flow("on", "run"), flow("off", "out")],
  ];
  expect(validateModel(model(...shapes))).toEqual([]);
});

// The word "decision" appears twice in this model, as the name of the gateway and as a field of
// the form, and still counts as unset. Names are what people read, and a form's fields are reached
// only through the form's variable.
test("a condition on a variable that nothing sets is named, with the way to a form's field", () => {
  // Builds the same process around a given expression and returns the warning flag and the advice
  // of each issue. The replacement cuts off everything up to "sets. ", so that only the advice is
  // compared.
  const condition = (expression: string) =>
    validateModel({
      ...model(
        begin,
        flow("in", "ask"),
        step("ask", "UserTask", { assignment: { assignment: { type: "idm" } } }, ["on"]),
        flow("on", "choose"),
        step("choose", "ExclusiveGateway", { name: "decision" }, ["yes", "no"]),
        flow("yes", "end", { conditionexpression: text(expression) }),
        flow("no", "end", { defaultflow: true }),
        end,
      ),
      properties: {
        process_id: "p",
        dataproperties: {
          items: [
            { dataproperty_name: "limit" },
            {
              property_type: "form",
              dataproperty_name: "hr$leave-request",
              dataproperty_value: [{ name: "decision" }],
            },
          ],
        },
      },
    }).map(({ warning, defaultDescription }) => [warning, defaultDescription.replace(/.*sets\. /, "")]);
  // The advice must quote the form's variable as it stands, with its dollar sign and hyphen.
  const path = 'execution.getVariable("hr$leave-request").decision';
  expect(condition('decision == "yes"')).toEqual([
    [true, `It is a field of a form. Write ${path} in its place.`],
  ]);
  // Only days is reported, since limit is a data object. As no form has a field called days, the
  // general advice is given.
  expect(condition("days > limit")).toEqual([[true, expect.stringContaining("data objects")]]);
  // These use only names that need no setting: execution, through which the form is read, the
  // outcome, and a counter of a repeated step.
  for (const known of [`${path} == "yes"`, '$OUTCOME == "Approve"', "nrOfCompletedInstances > 1"])
    expect(condition(known)).toEqual([]);
});

// Each row has one thing that can set variables under names the model doesn't show: a name joined
// from "item" and 1, a class whose code isn't in the model, and a message that may bring its own
// data.
test.each([
  ["a script that puts names together", "ScriptTask", { script: 'execution.setVariable("item" + 1, 1)' }],
  [
    "a listener's class",
    "Task",
    { executionlisteners: { executionListeners: [{ event: "end", className: "a.B" }] } },
  ],
  ["a message", "CatchMessageEvent", { messageref: "paid" }],
])("%s may set any variable", (_, kind, properties) => {
  // Nothing in the model spells out item1, so without the row's step or listener this condition
  // would give a warning.
  const more = [flow("more", "end", { conditionexpression: text("item1 > 0") })];
  expect(validateModel(model(...around(kind, properties, ...more)))).toEqual([]);
});

// A row holds its title, the shapes, the id the issue must point to and a pattern for its
// description. The step at fault is mostly called "it"; without any shapes the issue is on
// "canvas". Rows set more than their subject needs where another rule would speak up too: the form
// in the repeated sub-process has an assignee, and the missing category comes with an operation.
// The pattern for the password runs to the end of the text, so nothing of the value can follow.
test.each<[string, ShapeJson[], string, RegExp]>([
  ["nothing to start with", [], "canvas", /Nothing starts the process/],
  ["a task without a flow", [begin, flow("in", "end"), end, step("it", "UserTask")], "it", /isn't connected/],
  [
    "two pools that begin by themselves",
    [
      holding(step("one", "Pool"), begin, end),
      holding(step("other", "Pool"), step("it", "StartNoneEvent", {}, ["b"]), step("off", "EndNoneEvent")),
      ...[flow("in", "end"), flow("b", "off")],
    ],
    "it",
    /never starts. Let a message start it/,
  ],
  ["a dead end", [begin, flow("in", "it"), step("it", "Task", { name: "It" })], "it", /stops at “It”/],
  ["a gateway without conditions", around("ExclusiveGateway", {}, flow("b", "end")), "it", /can't decide/],
  [
    "two default flows",
    around(
      "InclusiveGateway",
      {},
      flow("b", "end", { defaultflow: true }),
      flow("c", "end", { defaultflow: "true" }),
    ),
    "it",
    /several default flows/,
  ],
  [
    "a parallel gateway that waits for what it leads to",
    around(
      "ParallelGateway",
      {},
      flow("b", "again"),
      step("again", "Task", {}, ["back"]),
      flow("back", "it"),
    ),
    "it",
    /the one from the task can't come before/,
  ],
  [
    "a parallel gateway behind a choice",
    [
      ...[begin, flow("in", "choose"), step("choose", "ExclusiveGateway", { name: "Choose" }, ["a", "b"])],
      flow("a", "work", { conditionexpression: text("1 > 0") }),
      ...[flow("b", "it", { defaultflow: true }), step("work", "Task", {}, ["c"]), flow("c", "it")],
      ...[step("it", "ParallelGateway", {}, ["out"]), flow("out", "end"), end],
    ],
    "it",
    /but “Choose” chooses one of them/,
  ],
  ["a flow into the start", around("Task", {}, flow("back", "begin")), "begin", /into the start event/],
  ["an id that is no word", around("Task", { overrideid: "<b>1</b>" }), "it", /aren't allowed/],
  ["no script", around("ScriptTask"), "it", /“It” has no script/],
  [
    "a script with a slip",
    around("ScriptTask", { script: "let = 1 1" }),
    "it",
    /script of “It” can't be read/,
  ],
  ["no assignee", around("UserTask"), "it", /neither an assignee nor a form/],
  [
    "a form in a repeated sub-process",
    [
      ...[begin, flow("in", "sub"), flow("out", "end"), end],
      holding(
        step("sub", "SubProcess", { multiinstance_type: "Parallel", multiinstance_collection: "all" }, [
          "out",
        ]),
        ...[step("first", "StartNoneEvent", {}, ["a"]), step("last", "EndNoneEvent")],
        step("it", "UserTask", { formkeydefinition: "f", assignment: { assignment: { type: "idm" } } }, [
          "b",
        ]),
      ),
      ...[flow("a", "it"), flow("b", "last")],
    ],
    "it",
    /repetitions of the sub-process share the form/,
  ],
  [
    "a replacement",
    around("Task", { documentation: noteText({ before: "Was a complex gateway" }) }),
    "it",
    /was a complex gateway/,
  ],
  ["no time", around("CatchTimerEvent"), "it", /has no time/],
  ["a time in words", around("CatchTimerEvent", { timeduration: "5 minutes" }), "it", /Write it like PT5M/],
  [
    "a due date that isn't ISO",
    around("UserTask", {
      duedatedefinition: { duedateExpression: "31.12.2026 23:59" },
      assignment: { assignment: { type: "idm" } },
    }),
    "it",
    /due date “31.12.2026 23:59” of “It” can't be read/,
  ],
  ["no address", around("HttpTask"), "it", /no address/],
  [
    "a wrong expression",
    around("HttpTask", { httptaskrequesturl: text("a +") }),
    "it",
    /expression of “It” is wrong/,
  ],
  [
    "a password that looks like an expression",
    around("HttpTask", { httptaskrequesturl: "/", authenticationdetails: { password: "x${q9" } }),
    "it",
    /wrong: the one in its password can't be read\.$/,
  ],
  ["no category", around("CMSContentTask", { category: "None", operation: "GET" }), "it", /no category/],
  [
    "a condition in words",
    around("ExclusiveGateway", {}, flow("b", "end", { conditionexpression: "a > 1" })).map((shape) =>
      shape.resourceId === "out" ? flow("out", "end", { defaultflow: true }) : shape,
    ),
    "b",
    /is plain text/,
  ],
  ["an unknown message", around("CatchMessageEvent", { messageref: "gone" }), "it", /message gone, which/],
  ["a lost target", [begin, flow("in", "gone")], "in", /leads to gone/],
  ["an id used twice", [...around("Task"), step("it", "Group")], "it", /have the same id/],
  ["a message in one pool", around("Task", {}, flow("m", "end", {}, "MessageFlow")), "m", /in the same pool/],
  [
    "a flow across a border",
    [
      ...around("Task", {}, flow("b", "i")),
      holding(step("s", "AdhocSubProcess", { isforcompensation: true }), step("i", "Task")),
    ],
    "b",
    /crosses the border of a sub-process/,
  ],
  [
    "an event without an activity",
    [...around("Task"), step("b", "BoundaryErrorEvent", {}, ["x"]), flow("x", "end")],
    "b",
    /Drag it there/,
  ],
])("%s is found, and nothing else", (name, shapes, activityId, description) => {
  // The title takes part in the test, see below, so renaming a row can change what is expected.
  const issues = validateModel(model(...shapes));
  // An array must also match in length, so a second issue fails the test. That is what "nothing
  // else" rests on.
  expect(issues).toMatchObject([{ activityId, defaultDescription: expect.stringMatching(description) }]);
  // Warnings are recognized by how the title begins; all other rows expect an error. A new row for
  // a warning needs its title added to this pattern, and one for an error mustn't begin with "a
  // form", for example.
  expect(issues[0]?.warning).toBe(/^no assignee|^a replacement|^a form/.test(name));
});
