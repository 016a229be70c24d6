import { expect, test } from "vitest";
import {
  addTaskVariables,
  changeVariable,
  completeTask,
  continueBreakpoint,
  deleteComment,
  deleteTaskVariable,
  deleteVariable,
  type Execution,
  processFamily,
  putInstanceVariable,
  putTaskVariable,
  sendInstanceAction,
  triggerExecution,
} from "./index.ts";
import { fakeService } from "./testing/index.ts";

test.each([
  ["a trigger", triggerExecution],
  ["a continue", (_: unknown, id: string, execution: Execution) => continueBreakpoint(id, execution)],
])("%s without an answer succeeds only if the execution has moved on", async (_, advance) => {
  const execution = {
    id: "e",
    parentId: "i",
    activityId: "step0",
    activityName: "",
    state: "",
    triggerable: true,
  };
  let arrives = false;
  let step = 0;
  fakeService(({ line }) => {
    if (line.startsWith("GET"))
      return { _embedded: { executions: [{ ...execution, activityId: `step${step}` }] } };
    if (arrives) step++;
    throw new Error("Network Error");
  });
  expect(await advance(processFamily, "i", execution)).toBe(false);
  arrives = true;
  expect(await advance(processFamily, "i", execution)).toBe(true);
  expect(step).toBe(1);
});

test.each([
  ["variable", "variables", (name: string) => deleteVariable(processFamily, "i", name)],
  ["comment", "comments", (id: string) => deleteComment(processFamily, "i", id)],
])("deleting a %s again after a lost answer succeeds without another request", async (_, list, remove) => {
  let isOnline = false;
  const calls = fakeService(({ line }) => {
    if (line.startsWith("GET") && isOnline) return { _embedded: { [list]: [] } };
    throw new Error("Network Error");
  });
  expect(await remove("a")).toBe(false);
  isOnline = true;
  expect(await remove("a")).toBe(true);
  expect(calls.filter(({ line }) => line.startsWith("DELETE"))).toHaveLength(1);
});

test("deleting what somebody else has deleted succeeds, unless the instance has ended", async () => {
  let hasEnded = false;
  fakeService(({ line }) =>
    line.startsWith("GET") && !hasEnded ? { _embedded: { variables: [], comments: [] } } : 404,
  );
  const remove = async () => [
    await deleteVariable(processFamily, "i", "a"),
    await deleteComment(processFamily, "i", "a"),
  ];
  expect(await remove()).toEqual([true, true]);
  hasEnded = true;
  expect(await remove()).toEqual([false, false]);
});

test("a change that the service confirms by its status alone is done, a variable's if it has the value", async () => {
  const variable = { name: "due", type: "date", encryption: false, scope: "local" };
  fakeService(({ line }) =>
    line.startsWith("GET")
      ? { _embedded: { variables: [{ ...variable, value: "2026-01-02T00:00:00Z" }] } }
      : new Response(null, { status: 200 }),
  );
  expect(await sendInstanceAction(processFamily, "i", "suspend", "")).toBe(true);
  expect(await changeVariable(processFamily, "i", { ...variable, value: "2026-01-02T00:00:00.000Z" })).toBe(
    true,
  );
  expect(await changeVariable(processFamily, "i", { ...variable, value: "2026-01-03T00:00:00.000Z" })).toBe(
    false,
  );
});

const secret = { name: "a b", type: "string", value: "x", encryption: true, scope: "local" };
const plain = { ...secret, encryption: false };

test.each([
  ["POST", "tasks/t", { action: "complete", outcome: "" }, () => completeTask(processFamily, "t")],
  ["POST", "tasks/t/variables", [plain], () => addTaskVariables(processFamily, "t", [secret])],
  ["PUT", "tasks/t/variables/a%20b", plain, () => putTaskVariable(processFamily, "t", secret)],
  ["DELETE", "tasks/t/variables/a%20b", undefined, () => deleteTaskVariable(processFamily, "t", "a b")],
  [
    "PUT",
    "process-instances/i/variables/a%20b",
    plain,
    () => putInstanceVariable(processFamily, "i", secret),
  ],
])(
  "%s %s sends nothing as encrypted, and succeeds if the service confirms",
  async (method, path, body, send) => {
    const answers = [204, 500];
    const calls = fakeService(() => answers.shift() ?? 404);
    expect([await send(), await send()]).toEqual([true, false]);
    expect(calls[0]).toMatchObject({ line: `${method} /workflow/v1/${path}`, body });
  },
);
