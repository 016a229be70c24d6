/*
 * Checks how stored due dates are read into a draft and written back.
 */
import { expect, test } from "vitest";
import { type DueDateDraft, readDueDate, writeDueDate } from "./due-date-value.ts";

test("a due date in an unknown form is unreadable, so that it isn't overwritten as none", () => {
  const values = [
    { duedate: "2030-01-31" },
    { duedate: { fixed: "P2D" } },
    { duedateExpression: { days: 2 } },
  ];
  expect(values.map(readDueDate)).toEqual([undefined, undefined, undefined]);
});

test("saving drops an expression that the popup doesn't show", () => {
  const duedate = { fixed: { days: 2 } };
  // The fixed date wins on reading, so the draft is unchanged, yet the extra expression forces a
  // rewrite.
  const stored = { duedate, duedateExpression: "P9D" };
  expect(writeDueDate(readDueDate(stored) as DueDateDraft, stored)).toEqual({ duedate });
});
