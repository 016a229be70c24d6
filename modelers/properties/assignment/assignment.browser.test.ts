import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { Diagram, Shape } from "#diagram/shapes";
import {
  alertText,
  changeModel,
  control,
  dialog,
  field,
  fill,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  openTab,
  press,
  select,
  shape,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

const single = (assignee: string) => ({
  assignment: {
    assignee,
    candidateUsers: [{ value: "a" }, { value: "b" }],
    candidateGroups: [{ value: "" }],
    type: "static",
    initiatorCanCompleteTask: false,
  },
});

testPopups([
  {
    stencil: "UserTask",
    property: "assignment",
    stored: single("ann"),
    summary: "ann",
    shows: ["ann", "a,b"],
    edit: () => fill("assignee", "bob"),
    edited: single("bob"),
  },
  {
    stencil: "UserTask",
    property: "assignment",
    stored: { assignment: {} },
    others: { multiinstance_type: "Parallel", multiinstance_collection: `\${approvers}` },
    summary: "Each of approvers, parallel",
    shows: ["approvers"],
    edit: () => control("radio", "Process initiator").click(),
    edited: { assignment: { type: "idm", idm: { type: "initiator" }, initiatorCanCompleteTask: false } },
  },
]);

async function openAssignment(properties = {}): Promise<void> {
  await open({ childShapes: [shape("task", "UserTask", 100, properties)] });
  await select("task");
  await openPopup("assignment");
}

test("a loop that was kept from another kind of task assigns nobody", async () => {
  const loop = { multiinstance_type: "Parallel", multiinstance_collection: `\${people}` };
  await open({ childShapes: [shape("task", "UserTask", 100, loop)] });
  await select("task");
  expect(field("assignment", "button").textContent).toBe("Add");
});

test("a vote is set up by typing", { timeout: 60_000 }, async () => {
  await openAssignment();
  await expect.element(control("tab", "Outcomes")).toBeDisabled();
  await userEvent.keyboard("{Enter}ann");
  await press("Add");
  await userEvent.keyboard("bob");
  await press("Move up");
  await openTab("Outcomes");
  await press("Add");
  await userEvent.keyboard("accept{Enter}{Enter}accept{Enter}");
  await expect.element(dialog.getByText("The outcome accept exists already.")).toBeVisible();
  await fill("New outcome", "decline");
  await userEvent.keyboard("{Tab}");

  const percentages = control("textbox", "Condition for completion");
  await userEvent.type(percentages, "150");
  await expect.element(percentages).toHaveValue("15%");
  await control("textbox", "Outcome").first().click();
  await userEvent.type(percentages.first(), "5x7{Backspace}9{ArrowUp}");
  // The other row has lost its percentage, and with it its field.
  await expect.element(percentages).toHaveValue("60%");
  await userEvent.keyboard("{ControlOrMeta>}{Enter}{/ControlOrMeta}");

  const task = ofShape("task");
  expect(JSON.parse(String(task.multiinstance_collection))).toMatchObject([
    { assignee: "bob" },
    { assignee: "ann" },
  ]);
  expect(task).toMatchObject({
    possibleoutcomes: "accept,decline",
    multiinstance_collection_class: "$JSONHANDLER",
    multiinstance_condition: `\${($OUTCOME.accept/nrOfInstances)*100 >=60}`,
  });
});

test("a participant that is added to an empty list is the only one", { timeout: 60_000 }, async () => {
  await openAssignment({ assignment: { assignment: { type: "idm", idm: { type: "initiator" } } } });
  await control("radio", "Users and groups").click();
  await press("Add");
  await press("Remove");
  await press("Add");
  await userEvent.keyboard("ann");
  await press("Save");
  expect(ofShape("task")).toMatchObject({
    assignment: { assignment: { assignee: "ann", type: "static" } },
    multiinstance_type: "",
  });
});

test("what others change in the task isn't replaced in silence, and a deleted task takes nothing", async () => {
  await openAssignment({ assignment: single("ann") });
  await fill("assignee", "bob");
  const task = (shapes: Diagram["shapes"]) => shapes.find("task") as Shape;
  changeModel((edit, { shapes }) =>
    edit.setProperty(task(shapes), "diagram-multiinstance_type", "Sequential"),
  );
  await press("Save");
  expect(alertText()).toContain("This value was changed while you edited it.");
  expect(ofShape("task")).toMatchObject({ assignment: single("ann"), multiinstance_type: "Sequential" });
  changeModel((edit, { shapes }) => edit.remove(task(shapes)));
  await press("Save");
  expect(alertText()).toContain("This element was deleted");
});

test("an invalid name is dropped, and a changed outcome counts as unsaved", { timeout: 60_000 }, async () => {
  await openAssignment({ assignment: single("ann"), possibleoutcomes: "done" });
  await openTab("Outcomes");
  const outcome = control("textbox", "Outcome");
  await outcome.fill("not yet");
  await userEvent.keyboard("{Enter}");
  await expect.element(outcome).toHaveValue("done");
  await userEvent.keyboard("_too{Escape}");
  await expect.element(outcome).toHaveValue("done");
  await outcome.fill("later");
  await userEvent.keyboard("{Enter}{Escape}");
  await expect.element(dialog.getByText("Your changes aren't saved.")).toBeVisible();
});

test("who renames an outcome learns that a later step still asks for it", async () => {
  const approval = { tasktype: "approval", possibleoutcomes: "Approve:Approve,Reject:Reject" };
  const text = `\${$OUTCOME == 'Approve' ? "Yes" : "No"}`;
  await open({
    childShapes: [
      shape("task", "UserTask", 100, { assignment: single("ann"), ...approval }),
      shape("mail", "MailTask", 300, { mailtasktext: text }),
    ],
  });
  await select("task");
  await openPopup("assignment");
  await openTab("Outcomes");
  await userEvent.fill(control("textbox", "Customized value").nth(1), "Refused");
  expect(dialog.getByText("Conditions still ask for").elements()).toHaveLength(0);
  await userEvent.fill(control("textbox", "Customized value").first(), "Agreed");
  await expect.element(dialog.getByText("Conditions still ask for Approve.")).toBeVisible();
});
