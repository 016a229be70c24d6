import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { evaluateCondition } from "./breakpoints.ts";
import { toActivity } from "./debug-activity.ts";
import { loadModelVariables, mergeTaskOverride } from "./run-variables.ts";

const variable = (type: string, value: unknown) => ({
  name: "v",
  type,
  value,
  encryption: false,
  scope: "local",
});

test.each([
  ["integer", 5, "le", 5, undefined, true],
  ["integer", 5, "le", 4, undefined, false],
  ["integer", 5, "eq", "5", undefined, false],
  ["integer", 10, "gt", "9", undefined, true],
  ["integer", null, "lt", 1, undefined, false],
  ["string", "10", "gt", "9", undefined, false],
  ["string", "abc", "ge", 1, undefined, false],
  ["date", "2024-05-01T10:15:30Z", "eq", "2024-05-01T10:15:59Z", undefined, false],
  ["date", "2024-05-01T10:15:30Z", "eq", "2024-05-01T10:15:59Z", "minute", true],
  ["date", "2024-12-15T10:00:00Z", "lt", "2025-01-15T09:00:00Z", "month", true],
])("the %s %j %s %j by %s: %s", (type, value, operator, other, granularity, holds) => {
  const condition = { varName: "v", operator, value: other, granularity };
  expect(evaluateCondition([variable(type, value)], condition)).toBe(holds);
});

test.each([
  ["int", "", "integer", 0],
  ["boolean", "False", "boolean", false],
  ["json", '"{"a":1}"', "json", '{"a":1}'],
  ["json", '"a"', "json", '"a"'],
  ["string", '"a"', "string", "a"],
  ["string", 'say "hi"', "string", 'say "hi"'],
  ["datetime", "2024-05-01", "date", "2024-05-01T00:00:00.000Z"],
  ["datetime", "", "date", null],
  ["date", "01-31-2030 08:00", "date", new Date(2030, 0, 31, 8).toISOString()],
  ["bigDecimal", "1.25", "double", 1.25],
  ["bigInteger", "9007199254740993", "long", new ExactNumber("9007199254740993")],
])("a data object of the type %s with %j", (dataproperty_type, dataproperty_value, type, value) => {
  const items = [{ dataproperty_name: "v", dataproperty_type, dataproperty_value }];
  expect(loadModelVariables({ dataproperties: { items } })).toEqual([variable(type, value)]);
});

test("an outcome names those for whom the developer has completed tasks", () => {
  const properties = { tasktype: "approval", outcomevariable: "v" };
  const shape = { resourceId: "t", stencil: { id: "UserTask" }, properties, outgoing: [] };
  const task = toActivity(shape, { taskOverride: [{ index: 1, assignment: "b" }] });
  const outcome = (...people: string[]) =>
    variable("json", {
      Yes: 2,
      taskAssignments: people.map((assignment) => ({ assignment, outcome: "Yes" })),
    });
  expect(mergeTaskOverride(task, [outcome("me", "me")])).toEqual([outcome("me", "b")]);
});
