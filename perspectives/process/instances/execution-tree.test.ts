import { expect, test } from "vitest";
import type { HistoricActivity } from "#perspectives/process/services";
import { findActivity, findTriggerable, indentExecutions, indentPlanItems } from "./execution-tree.ts";

const execution = (id: string, parentId = "", triggerable = true) => ({
  id,
  parentId,
  activityId: id,
  activityName: "",
  state: "",
  triggerable,
});

test("executions stand below the one that holds them", () => {
  const executions = [execution("a"), execution("b", "a"), execution("c", "b"), execution("d", "a")];
  expect(indentExecutions(executions).map(({ id, indent }) => id + indent)).toEqual(["b0", "c1", "d0"]);
  const userTask = execution("e", "a", false);
  expect(findTriggerable([...executions, userTask]).map(({ id }) => id)).toEqual(["c", "d"]);
});

test("each repetition of a sub-process stands above its own steps", () => {
  const parents = {
    root: "",
    all: "root",
    first: "all",
    second: "all",
    wait: "root",
    one: "first",
    two: "second",
  };
  const executions = Object.entries(parents).map(([id, parentId]) => execution(id, parentId));
  const shown = indentExecutions(executions).map(({ id, indent }) => id + indent);
  expect(shown).toEqual(["all0", "first1", "one2", "second1", "two2", "wait0"]);
});

test("plan items stand below their stage, whenever they were created", () => {
  const items = [execution("stage", "case"), execution("task", "case"), execution("inner", "stage")];
  expect(indentPlanItems(items).map(({ id, indent }) => id + indent)).toEqual(["stage0", "inner1", "task0"]);
});

test.each<[activityIds: string[], asked: string, found: number | null]>([
  [["a", "b", "a", "c"], "a", 2],
  [["a"], "b", 0],
  [["a", "c"], "b", null],
  [["a", "c"], "", 0],
  [[], "", null],
])("of %j the step %j is number %s", (activityIds, asked, found) => {
  const activities = activityIds.map((activityId) => ({ activityId }) as HistoricActivity);
  expect(findActivity(activities, asked)).toBe(found === null ? null : activities[found]);
});
