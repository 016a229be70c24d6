/*
 * Tests the due date popup in the mounted modeler. The table covers what one edit does to each
 * stored form, with the summary shown for it. The last test covers saving a plain text and
 * choosing a date field from an earlier step.
 */
import { expect, test } from "vitest";
import type { ShapeJson } from "#diagram/shapes";
import {
  choose,
  control,
  fill,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  shape,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

const property = "duedatedefinition";
const kind = (name: string) => control("radio", name).click();

testPopups([
  {
    stencil: "UserTask",
    property,
    stored: { duedate: { fixed: { days: 2, hours: 1, calendar: "work" } } },
    summary: "2 days, 1 hour after the start",
    shows: ["2"],
    // Clearing a unit removes its member instead of storing 0, and the unknown `calendar` stays.
    edit: () => fill("Hours", ""),
    edited: { duedate: { fixed: { days: 2, calendar: "work" } } },
  },
  {
    stencil: "UserTask",
    property,
    stored: { duedate: { field: { taskDueDateField: "arrival", taskDueDateCalculationType: "add" } } },
    summary: "On arrival",
    shows: ["arrival"],
    // Another kind starts empty, so nothing of the field is carried over into `fixed`.
    edit: () => kind("Fixed time after the start"),
    edited: { duedate: { fixed: {} } },
  },
  {
    property,
    stored: { duedate: { fixed: { days: 2 } } },
    summary: "2 days after the start",
    shows: ["2"],
    // The direction is stored even while no field is chosen.
    async edit() {
      await kind("Based on a field");
      await kind("Add");
    },
    edited: { duedate: { field: { taskDueDateCalculationType: "add" } } },
  },
  {
    property,
    stored: { duedateExpression: "P2D" },
    summary: "P2D",
    shows: ["P2D"],
    // Without its text the whole due date is removed, leaving "" and not an empty record.
    edit: () => fill("Due date expression", ""),
    edited: "",
  },
]);

test("a plain text is saved as an expression; only earlier steps offer their dates", {
  timeout: 60_000,
}, async () => {
  // Gives a step one date and one text property; only the date should be offered.
  const asks = (name: string, id: string) => ({
    name,
    formproperties: {
      formProperties: [
        { id, type: "date" },
        { id: "remark", type: "string" },
      ],
    },
  });
  const leadsTo = (from: ShapeJson, resourceId: string) => ({ ...from, outgoing: [{ resourceId }] });
  const flow = {
    ...shape("flow", "SequenceFlow", 200),
    dockers: [
      { x: 50, y: 40 },
      { x: 50, y: 40 },
    ],
  };
  // "book" leads to "task" through the flow, while "other" is connected to nothing, so its
  // departure must not be offered.
  await open({
    childShapes: [
      leadsTo(shape("book", "UserTask", 100, asks("Book", "arrival")), "flow"),
      leadsTo(flow, "task"),
      shape("task", "UserTask", 300, { [property]: "PT4H" }),
      shape("other", "UserTask", 500, asks("Other", "departure")),
    ],
  });
  await select("task");
  await openPopup(property);
  await press("Save");
  // Saving without an edit still turns the plain text into a record.
  expect(ofShape("task")[property]).toEqual({ duedateExpression: "PT4H" });

  await openPopup(property);
  await kind("Based on a field");
  // The text of all options runs together: "None", then the only date on offer.
  expect(control("combobox", "Field of an earlier step").element().textContent).toBe("NoneBook: arrival");
  await choose("Field of an earlier step", "Book: arrival");
  await kind("Subtract");
  await fill("Days", "3");
  await press("Save");
  // The typed "3" is stored as a number.
  expect(ofShape("task")[property]).toEqual({
    duedate: { field: { taskDueDateField: "arrival", taskDueDateCalculationType: "subtract", days: 3 } },
  });
});
