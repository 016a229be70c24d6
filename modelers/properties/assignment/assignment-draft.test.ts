import { expect, test } from "vitest";
import type { JsonRecord } from "#base/json";
import { workflowEditorVariant } from "../editor-variants.ts";
import { type AssignmentDraft, readDraft, writeDraft } from "./assignment-draft.ts";
import { emptyParticipant } from "./participants.ts";

const expression = (text: string) => `\${${text}}`;
const list = <Item>(...items: Item[]) => ({ items, selected: 0 });
const assignees = (...names: string[]) =>
  list(...names.map((assignee) => ({ ...emptyParticipant, assignee })));
const rules = workflowEditorVariant.assignment;
const read = (task: JsonRecord) => readDraft(task.assignment, task, rules) as AssignmentDraft;

/** The task's properties after an edit is saved, or the error. */
function save(task: JsonRecord, changes: Partial<AssignmentDraft>): JsonRecord {
  const result = writeDraft({ ...read(task), ...changes }, task.assignment, task, rules);
  return "error" in result ? result : { ...task, assignment: result.value, ...result.otherProperties };
}

const blank = {
  multiinstance_type: "",
  multiinstance_collection: "",
  multiinstance_variable: "",
  multiinstance_collection_class: "",
  multiinstance_condition: "",
  tasktype: "default",
  outcomevariable: "",
  possibleoutcomes: "",
};
const loopAssignment = {
  assignment: {
    assignee: expression("assignment.assignee"),
    candidateUsers: [{ value: expression("assignment.candidateUsers") }],
    candidateGroups: [{ value: expression("assignment.candidateGroups") }],
  },
};
const vote = {
  ...blank,
  assignment: loopAssignment,
  multiinstance_type: "Sequential",
  multiinstance_collection:
    '[{"assignee":"ann","candidateUsers":"","candidateGroups":""},{"assignee":"bob","candidateUsers":"","candidateGroups":""}]',
  multiinstance_variable: "assignment",
  multiinstance_collection_class: "$JSONHANDLER",
  multiinstance_condition: expression("($OUTCOME.Rückfrage/nrOfInstances)*100 >=60"),
  possibleoutcomes: "Rückfrage,decline",
};
const approval = (approve: string, reject: string, conditionForCompletion?: number) => ({
  taskType: "approval",
  outcomeApprovalArray: list(
    { outcome: "Approve", customizedValue: approve },
    { outcome: "Reject", customizedValue: reject, conditionForCompletion },
  ),
});

test.for<[string, Partial<AssignmentDraft>, JsonRecord]>([
  [
    "one row",
    { participants: list({ ...emptyParticipant, candidateUsers: ` a, b ,${expression("pick(x, y)")}` }) },
    {
      assignment: {
        assignment: {
          assignee: "",
          candidateUsers: [{ value: "a" }, { value: "b" }, { value: expression("pick(x, y)") }],
          candidateGroups: [{ value: "" }],
          type: "static",
          initiatorCanCompleteTask: false,
        },
      },
    },
  ],
  [
    "the initiator, whose percentage has no effect",
    { assignToInitiator: true, initiatorCanCompleteTask: true, ...approval("Yes", "No", 50) },
    {
      assignment: { assignment: { type: "idm", idm: { type: "initiator" }, initiatorCanCompleteTask: true } },
      tasktype: "approval",
      possibleoutcomes: "Approve:Yes,Reject:No",
    },
  ],
  [
    "two rows, with an outcome that is still in the input row",
    {
      participants: assignees("ann", "bob"),
      outcomesArray: list({ outcome: "Rückfrage", conditionForCompletion: 60 }),
      newOutcome: "decline",
    },
    vote,
  ],
  [
    "a variable",
    {
      enableMultiInstanceVariable: true,
      multiInstanceCollectionVariable: "approvers",
      isParallelTask: true,
      outcomeVariable: "decision",
      ...approval("Yes", "No", 1),
    },
    {
      assignment: loopAssignment,
      multiinstance_type: "Parallel",
      multiinstance_collection: expression("approvers"),
      multiinstance_variable: "assignment",
      multiinstance_condition: expression("(decision.No/nrOfInstances)*100 >=1"),
      tasktype: "approval",
      outcomevariable: "decision",
      possibleoutcomes: "Approve:Yes,Reject:No",
    },
  ],
])("%s: is stored exactly, and reads back the same", ([, changes, stored]) => {
  const task = save({}, changes);
  expect(task).toEqual({ ...blank, ...stored });
  expect(save({}, read(task))).toEqual(task);
});

test.for<[string, Partial<AssignmentDraft>, JsonRecord]>([
  ["no participants clear everything", { participants: list() }, { ...blank, assignment: {} }],
  [
    "no outcomes clear them and their condition",
    { outcomesArray: list() },
    { ...vote, possibleoutcomes: "", multiinstance_condition: "" },
  ],
  [
    "0% is no condition",
    { outcomesArray: list({ outcome: "Rückfrage", conditionForCompletion: 0 }) },
    { ...vote, possibleoutcomes: "Rückfrage", multiinstance_condition: "" },
  ],
])("%s", ([, changes, stored]) => expect(save(vote, changes)).toEqual(stored));

test.for<[string, Partial<AssignmentDraft>]>([
  ["name of the collection variable", { enableMultiInstanceVariable: true }],
  ["Outcomes must be unique", { outcomesArray: list({ outcome: "a" }, { outcome: "a" }) }],
  ["Customized values of outcomes must be unique", approval("Yes", "Yes")],
  ["can't be empty", { outcomesArray: list({ outcome: "" }) }],
  ["only letters", { newOutcome: "not yet" }],
  ["begin with a digit", { outcomesArray: list({ outcome: "2nd", conditionForCompletion: 50 }) }],
  ["outcome variable", { outcomeVariable: "the-vote" }],
])("refuses to save: %s", ([message, changes]) => expect(save(vote, changes).error).toContain(message));

test("keeps what other tools have written", () => {
  const imported = {
    assignment: { assignment: '{"assignee":"ann","priority":3}', note: "kept" },
    multiinstance_type: "Parallel",
    multiinstance_collection: expression("reviewers"),
    multiinstance_variable: "reviewer",
    multiinstance_cardinality: "3",
    multiinstance_condition: expression("nrOfCompletedInstances >= 2"),
  };
  expect(save(imported, {})).toEqual(imported);
  expect(save(imported, { participants: assignees("bob") })).toMatchObject({
    ...imported,
    assignment: { assignment: { assignee: "bob", priority: 3 }, note: "kept" },
  });
  expect(save(imported, { keepsCustomLoop: false })).toMatchObject({
    ...blank,
    multiinstance_cardinality: "",
  });

  const { multiinstance_condition } = imported;
  expect(save({ ...vote, multiinstance_condition }, { isParallelTask: true })).toMatchObject({
    multiinstance_condition,
  });
  for (const value of [
    "ann",
    { assignment: "{broken" },
    { assignment: { type: "idm", idm: { type: "groups" } } },
  ]) {
    expect(readDraft(value, {}, rules)).toBeUndefined();
  }
});
