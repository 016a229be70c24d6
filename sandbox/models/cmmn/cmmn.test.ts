/*
 * Tests the conversion between diagram models and CMMN in both directions, and the validation of
 * cases. Models are drawn with the sketch helpers, exported and imported again, or small files are
 * written by hand to stand for those of other tools. The import tests compare the resulting model
 * and also the exact warnings, so that a silent loss fails. The validation tests each draw a case
 * that breaks one rule and expect the id of the shape at fault.
 */
import { expect, test } from "vitest";
import { cmmnStencilSet } from "#diagram/stencilsets";
import { readModel } from "#sandbox/models/bpmn";
import { type CaseSketch, drawCase, fill, planItem } from "#sandbox/models/sketch";
import { caseFromXml, caseToXml, validateCase } from "./index.ts";
import { otherStencils, planItemTypes, stencilSet } from "./stencils.ts";

const bytes = (text: string) => new TextEncoder().encode(text);

test("every shape of the modeler has its place in CMMN", () => {
  const known = cmmnStencilSet.stencils.map(({ id }) => id);
  // The canvas is in neither list, so it is added by hand. Sorting leaves only membership to
  // compare, and a stencil that is missing or listed twice fails.
  expect(["CMMNDiagram", ...planItemTypes.keys(), ...otherStencils].sort()).toEqual(known.sort());
  expect(stencilSet.namespace).toBe(cmmnStencilSet.namespace);
});

/**
 * Gathers what is hard to carry over: markup characters in names and conditions, an id with a
 * digit and a space, a line break, a nested stage, an edge that begins at an exit criterion and a
 * timer started by a task.
 */
const full = drawCase({
  key: "claim",
  name: "Schäden & <mehr>",
  properties: { documentation: "Two\nlines", dataproperties: { items: [{ dataproperty_name: "a" }] } },
  planModel: { autocompleteenabled: true, formfieldvalidation: true },
  items: [
    planItem(
      "Stage",
      "stage",
      "Prüfung",
      { requiredenabled: true, requiredrulecondition: fill("a < 3") },
      { size: [2, 1], exit: [{ when: "b" }] },
    ),
    planItem(
      "HttpTask",
      "1 call",
      "",
      { httptaskrequesturl: "/x", isblocking: true, overrideid: "ask" },
      { inside: "stage" },
    ),
    planItem(
      "UserTask",
      "work",
      "Work",
      { isblocking: false, repetitionenabled: false },
      {
        inside: "stage",
        at: [1, 0],
        entry: [{ on: ["1 call:start"], when: "c", triggermode: "onEvent" }],
      },
    ),
    planItem(
      "ProcessTask",
      "process",
      "",
      { processreference: { id: "m1", name: "Payout" } },
      { at: [0, 2], entry: [{ on: ["stage-exit-1"] }] },
    ),
    planItem(
      "TimerEventListener",
      "timer",
      "",
      { timerexpression: "P1D", starttrigger: { id: "work", name: "Work" }, standardevent: "start" },
      { at: [1, 2] },
    ),
  ],
  exit: [{ on: ["timer:occur"] }],
});

test("an exported case comes back the same, and other tools find its meaning in standard CMMN", async () => {
  const xml = await caseToXml(full);
  // The whole model must be equal, so each property that gets lost or added on the way fails here.
  expect(await caseFromXml(bytes(xml))).toEqual({ model: full, warnings: [] });

  // The standard's schema is stricter than the library's in these two.
  expect(xml).toMatch(/<cmmn:planItemStartTrigger[^>]*>\s*<cmmn:standardEvent>start</);
  expect(xml.match(/<cmmndi:CMMNLabel/g)).toHaveLength(readModel(full).shapes.length);

  // Without the extension elements, only what stands in standard members can come back. The `s`
  // flag lets a match run over several lines.
  const standard = xml.replace(/<lumetry:shape>.*?<\/lumetry:shape>/gs, "");
  const { model, warnings } = await caseFromXml(bytes(standard));
  // Turns each shape into a pair of its id and a flat record, in which parent, host and source are
  // given by their ids. The expectation below can then name just the details that count.
  const shapes = readModel(model).shapes.map(({ id, kind, properties, parent, host, source }) => [
    id,
    { kind, ...properties, in: parent?.id, on: host?.id, from: source?.id },
  ]);
  expect(warnings).toEqual([]);
  // The HttpTask comes back as a plain Task, because only the extension tells them apart. It goes
  // by its `overrideid`, "ask", while the id of its edge still has "_1_call" for "1 call".
  expect(Object.fromEntries(shapes)).toMatchObject({
    casePlanModel: { autocompleteenabled: true },
    stage: { name: "Prüfung", requiredenabled: true, requiredrulecondition: fill("a < 3") },
    ask: { kind: "Task", in: "stage" },
    work: { kind: "UserTask", isblocking: false },
    "work-entry-1": { kind: "EntryCriterion", on: "work", condition: fill("c") },
    "_1_call-to-work-entry-1": { from: "ask", standardevent: "start" },
    "stage-exit-1-to-process-entry-1": { from: "stage-exit-1" },
    process: { processreference: { key: "m1" } },
    timer: { timerexpression: "P1D", starttrigger: { id: "work" }, standardevent: "start" },
    "casePlanModel-exit-1": { on: "casePlanModel" },
  });
});

const file = (content: string, drawn: string[]) => `<?xml version="1.0"?>
<definitions xmlns="http://www.omg.org/spec/CMMN/20151109/MODEL" xmlns:x="urn:other" targetNamespace="urn:cases"
    xmlns:di="http://www.omg.org/spec/CMMN/20151109/CMMNDI" xmlns:dc="http://www.omg.org/spec/CMMN/20151109/DC">
  ${content}
  <di:CMMNDI><di:CMMNDiagram>${drawn
    .map(
      (id) =>
        `<di:CMMNShape cmmnElementRef="${id}"><dc:Bounds x="0" y="0" width="9" height="9"/></di:CMMNShape>`,
    )
    .join("")}</di:CMMNDiagram></di:CMMNDI>
</definitions>`;

test("an import names all that it leaves out", async () => {
  // `hidden` is in the plan but not drawn. It has no name of its own, so its warning uses that of
  // its definition, “Call”, as does the one for the discretionary item.
  const content = `<case id="c">
    <caseFileModel><caseFileItem id="photo" name="Photo"/></caseFileModel>
    <casePlanModel id="plan">
      <planItem id="a" definitionRef="task"><entryCriterion id="in" sentryRef="s"/></planItem>
      <planItem id="hidden" definitionRef="task"/>
      <sentry id="s"><caseFileItemOnPart id="update" sourceRef="photo"/></sentry>
      <planningTable><discretionaryItem id="maybe" definitionRef="task"/></planningTable>
      <humanTask id="task" name="Call" x:formKey="f"><extensionElements><x:form/></extensionElements></humanTask>
      <unheardOf/>
    </casePlanModel>
  </case><case id="second"/>`;
  const { model, warnings = [] } = await caseFromXml(bytes(file(content, ["plan", "a", "in"])));
  // Shapes come in the order of drawing, which is that of the list given to `file`.
  expect(readModel(model).shapes.map(({ id }) => id)).toEqual(["plan", "a", "in"]);
  expect(warnings.map(({ defaultDescription }) => defaultDescription).toSorted()).toEqual([
    "The attribute x:formKey of the human task “Call” was left out.",
    "The case file item on part “update” was left out.",
    "The case file item “Photo” was left out.",
    "The case “second” was left out.",
    "The discretionary item “Call” was left out.",
    "The element unheardOf in line 12 couldn't be read and was left out.",
    "The extension x:form was left out.",
    "The plan item “Call” was left out.",
  ]);
});

test("another tool's file keeps its namespace, and its tasks their people", async () => {
  const content = `<case id="c"><casePlanModel id="plan"><planItem id="a" definitionRef="task"/>
    <humanTask id="task" x:assignee="ann" x:candidateGroups="clerks, heads"/></casePlanModel></case>`;
  const { model, warnings } = await caseFromXml(bytes(file(content, ["plan", "a"])));
  expect(warnings).toEqual([]);
  // Index 1 is the task, since the plan model is drawn first.
  expect(readModel(model).shapes[1]?.properties.assignment).toMatchObject({
    assignment: { assignee: "ann", candidateGroups: [{ value: "clerks" }, { value: "heads" }] },
  });
  const exported = await caseToXml(model);
  expect(exported).toContain('targetNamespace="urn:cases"');
  // The second import reads our own export, so the namespace and the people must survive both
  // directions.
  expect((await caseFromXml(bytes(exported))).model).toEqual(model);
});

// The library would drop such ids, so they are encoded before it reads the text and decoded
// afterwards: "2-a" passes through it as "id-322d61". The encoded form must not show in the model.
test("ids may begin with a digit and have any letters", async () => {
  const content = `<case id="7"><casePlanModel id="1">
    <planItem id="2-a" definitionRef="3"/><processTask id="3" name="Pay" processRef="4"/>
    <planItem id="prüfen" definitionRef="5"/><humanTask id="5" name="Check"/>
  </casePlanModel></case><process id="4" name="Payout"/>`;
  const { model, warnings } = await caseFromXml(bytes(file(content, ["1", "2-a", "prüfen"])));
  expect(warnings).toEqual([]);
  expect(model?.properties).toMatchObject({ case_id: "7" });
  expect(readModel(model).shapes.map(({ id, kind }) => [id, kind])).toEqual([
    ["1", "CasePlanModel"],
    ["2-a", "ProcessTask"],
    ["prüfen", "UserTask"],
  ]);
});

test.each([
  [file("<case>\n</cas>", []), 5, "unexpected close tag"],
  ['<definitions xmlns="http://www.omg.org/spec/BPMN/20100524/MODEL"/>', 1, "no CMMN 1.1 file"],
  [file('<case><casePlanModel id="plan"/></case>', []), 2, "no diagram"],
])("a file that can't be imported gives the line and the reason (%#)", async (xml, line, reason) => {
  expect(await caseFromXml(bytes(xml))).toMatchObject({
    issues: [{ xmlLineNumber: line, defaultDescription: expect.stringContaining(reason) }],
  });
});

const decision = (id: string, outcomevariable = "") =>
  planItem("UserTask", id, "", { possibleoutcomes: "yes,no", outcomevariable });
/**
 * Waits for `a` and tests its outcome; `more` adds to the settings of the criterion or replaces
 * them.
 */
const afterYes = (more = {}) => ({ entry: [{ on: ["a"], when: "$OUTCOME == 'yes'", ...more }] });
const timer = (properties: object) => planItem("TimerEventListener", "a", "", { ...properties });

// Each row has the expected problem, the id of the shape that must carry it and the items that
// cause it. Ids of criteria consist of host, kind and number, as in "a-entry-1"; those of edges
// name both ends, as in "a-to-a-exit-1". In the row of OUTCOME_SHARED, `sound` differs from `next`
// in its trigger mode and must not be reported.
test.each<[string, string, CaseSketch["items"]]>([
  ["SENTRY_EMPTY", "a-entry-1", [planItem("Task", "a", "", {}, { entry: [{}] })]],
  ["CRITERION_UNATTACHED", "a-exit-1", [planItem("Milestone", "a", "", {}, { exit: [{ when: "x" }] })]],
  [
    "OUTCOME_SHARED",
    "next-entry-1",
    [
      ...[decision("a"), decision("b"), decision("c", "own")],
      planItem("Task", "next", "", {}, afterYes()),
      planItem("Task", "sound", "", {}, afterYes({ triggermode: "onEvent" })),
    ],
  ],
  ["EVENT_UNKNOWN", "a-to-a-exit-1", [planItem("Task", "a", "", {}, { exit: [{ on: ["a:fault"] }] })]],
  ["CONDITION_INVALID", "a", [planItem("Task", "a", "", { requiredrulecondition: "x > 1" })]],
  ["EXPRESSION_INVALID", "a-entry-1", [planItem("Task", "a", "", {}, { entry: [{ when: "x >" }] })]],
  ["REPETITION_ENDLESS", "a", [planItem("Milestone", "a", "", { repetitionenabled: true })]],
  ["ITEM_OUTSIDE", "a", [planItem("Task", "a", "", {}, { inside: "nothing" }), planItem("Task", "b")]],
  ["PROCESSREFERENCE_MISSING", "a", [planItem("ProcessTask", "a")]],
  ["HTTPTASKREQUESTURL_MISSING", "a", [planItem("HttpTask", "a")]],
  ["TIMER_INVALID", "a", [timer({ timerexpression: "soon" })]],
  ["REFERENCE_LOST", "a", [timer({ timerexpression: "P1D", starttrigger: { id: "gone" } })]],
])("%s names the shape", (problem, activityId, items) => {
  const issues = validateCase(drawCase({ key: "k", name: "K", items }));
  // Warnings of other kinds may occur beside the expected one, but errors may not: `toMatchObject`
  // compares the length of arrays, so exactly one issue must remain.
  expect(issues.filter((issue) => !issue.warning || issue.problem === problem)).toMatchObject([
    { problem, activityId },
  ]);
});

// XML 1.0 forbids the vertical tab even as a character reference, so the export has to drop it. If
// the import failed, its result would hold issues instead of the text.
test("a pasted control character doesn't make the exported file unreadable", async () => {
  const pasted = drawCase({
    key: "claim",
    name: "Claim",
    properties: { documentation: "One\u000btwo" },
    items: [],
  });
  expect(JSON.stringify(await caseFromXml(bytes(await caseToXml(pasted))))).toContain("Onetwo");
});
