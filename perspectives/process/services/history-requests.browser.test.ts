import { expect, test } from "vitest";
import { useNotification } from "#shell/context";
import { getHistoricActivities, getHistoricTasks } from "./index.ts";
import { fakeService } from "./testing/index.ts";

test.each([
  ["historic-activity-instances", getHistoricActivities],
  ["historic-task-instances", getHistoricTasks],
])("reads an instance's %s, and leaves a failure to the caller", async (name, read) => {
  fakeService(({ line }) =>
    line.startsWith(`GET /workflow-history/v1/${name}?`) && line.includes("processInstanceId=a%26b")
      ? { _embedded: { [name]: [{ assignee: "ann" }] } }
      : 404,
  );
  expect(await read("a&b")).toMatchObject({ ok: true, data: [{ assignee: "ann" }] });
  expect(await read("other")).toMatchObject({ ok: false });
  expect(useNotification.getState().current).toBeNull();
});
