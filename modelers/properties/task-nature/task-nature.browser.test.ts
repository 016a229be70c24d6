/*
 * Runs the task nature popup in a browser, against a model with one task to edit, two tasks beside
 * it and one nested in a sub-process. Each test opens the popup on a given link, saves, and
 * compares the model's JSON with what was stored.
 */
import { expect, test } from "vitest";
import {
  choose,
  control,
  field,
  find,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  shape,
  undo,
} from "../testing/modeler-page.ts";

mountModelerForEachTest();

/**
 * Returns the stored value for comparison. Its `note` is a member that the popup doesn't know and
 * has to keep.
 */
async function openTaskNature(linkedId: string) {
  const tasknature = {
    deliveryType: "Single Instance",
    linkedTask: [linkedId],
    shareComments: true,
    note: "kept",
  };
  await open({
    childShapes: [
      shape("task", "UserTask", 100, { name: "Decide", tasknature }),
      shape("first", "UserTask", 220, { name: "Check" }),
      shape("second", "UserTask", 340, { name: "Review", overrideid: "review" }),
      { ...shape("sub", "SubProcess", 460), childShapes: [shape("inner", "UserTask", 0, { name: "Pack" })] },
    ],
  });
  await select("task");
  await openPopup("tasknature");
  return tasknature;
}

test("links to one of the other top-level user tasks, in one undo step", { timeout: 60_000 }, async () => {
  const stored = await openTaskNature("first");
  const before = JSON.stringify(modeler.processModelJSON);
  // The labels of both options run together. "Decide", the task itself, and the nested "Pack" are
  // not offered.
  expect(find("#taskNaturePopupGrid")?.textContent).toBe("CheckReview");
  await expect.element(control("radio", "Check")).toBeChecked();
  await press("Save");
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);

  await openPopup("tasknature");
  await control("radio", "Review").click();
  await press("Save");
  // The link stores the task's `overrideid`, "review", instead of its resource id "second".
  expect(ofShape("task").tasknature).toEqual({ ...stored, linkedTask: ["review"] });
  undo();
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);
});

test("a link to a deleted task can only be replaced or removed", { timeout: 60_000 }, async () => {
  await openTaskNature("deleted");
  // No task has the id "deleted", so saving stays blocked until the delivery type is emptied.
  await expect.element(control("button", "Save")).toBeDisabled();
  await choose("Delivery type", "No task nature");
  await press("Save");
  expect(ofShape("task").tasknature).toBe("");
  await expect.poll(() => field("tasknature", "button").textContent).toBe("No task nature");
});
