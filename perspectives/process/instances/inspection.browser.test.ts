import { createElement } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { caseFamily, processFamily, readInstance } from "#perspectives/process/services";
import { fakeService } from "#perspectives/process/services/testing";
import type { Answer } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { CommentList } from "./comment-list.tsx";
import { inspect } from "./inspection.ts";
import { InstanceProperties } from "./instance-properties.tsx";

test("the whole case shows when it started, though it has no record among the plan items", async () => {
  fakeService(() => ({ _embedded: { "historic-plan-item-instances": [] } }));
  const instance = readInstance({ id: "c1", name: "Storm", startTime: "2026-01-02T03:04:05Z" });
  if (!instance) throw new Error("The instance isn't readable.");
  const inspection = inspect(caseFamily, instance);
  const item = { parentId: "", activityId: "", activityName: "", state: "active", triggerable: true };
  const chosen = async (id: string) => {
    await inspection.choose({ ...item, id });
    return inspection.useState.getState().chosen?.activity?.startTime;
  };
  expect(await chosen("c1")).toBe("2026-01-02T03:04:05Z");
  expect(await chosen("other")).toBeUndefined();
});

test("a slow load doesn't take back what a later one has shown", async () => {
  const ended = (name: string) => ({ id: "p1", name, endTime: "2026-01-02T03:04:05Z" });
  let answerFirst = () => {};
  const first = new ReadableStream({
    start(body) {
      answerFirst = () => {
        body.enqueue(new TextEncoder().encode(JSON.stringify(ended("First"))));
        body.close();
      };
    },
  });
  const answers: Answer[] = [new Response(first), ended("Second")];
  fakeService(({ line }) => (line.endsWith("=true") && answers.shift()) || 404);
  const instance = readInstance({ id: "p1" });
  if (!instance) throw new Error("The instance isn't readable.");
  const inspection = inspect(processFamily, instance);
  const loading = inspection.reload();
  await inspection.reload();
  answerFirst();
  await loading;
  expect(inspection.useState.getState().instance.name).toBe("Second");
});

test("a comment that is still being typed stays with a case that an event ends", async () => {
  const calls = fakeService(({ body }) => (body ? 204 : {}));
  const instance = readInstance({ id: "c1" });
  if (!instance) throw new Error("The instance isn't readable.");
  render(createElement(OpenDialog));
  render(createElement(CommentList, { family: caseFamily, instanceId: "c1" }));
  await page.getByRole("textbox", { name: "New comment" }).fill("The tenant has moved out");
  const event = { id: "e1", parentId: "", activityId: "withdrawn", activityName: "", state: "available" };
  const triggered = inspect(caseFamily, instance).trigger({ ...event, triggerable: true });
  await page.getByRole("button", { name: "Trigger" }).click();
  await triggered;
  expect(calls.flatMap(({ body }) => body ?? [])).toMatchObject([
    { message: "The tenant has moved out" },
    { action: "trigger" },
  ]);
});

test("the properties of an instance say why a step has failed, also beside open tasks", async () => {
  const job = { id: "j1", elementName: "Mark the policy", exceptionMessage: "The policy is locked" };
  fakeService(({ line }) =>
    line.includes("jobs")
      ? { _embedded: { "case-failedasync-jobs": [job] } }
      : { _embedded: { "case-tasks": [{ id: "t1", name: "Inspect" }] } },
  );
  const instance = readInstance({ id: "p1" });
  if (!instance) throw new Error("The instance isn't readable.");
  render(createElement(InstanceProperties, { family: caseFamily, instance }));
  await expect.element(page.getByText("Mark the policy: The policy is locked")).toBeVisible();
});
