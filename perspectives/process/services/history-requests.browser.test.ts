import axios from "axios";
import { expect, test } from "vitest";
import { updateAppContext, useNotification } from "#shell/context";
import { getHistoricActivities, getHistoricTasks } from "./index.ts";

test.each([
  ["historic-activity-instances", getHistoricActivities],
  ["historic-task-instances", getHistoricTasks],
])("reads an instance's %s, and leaves a failure to the caller", async (name, read) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  axios.defaults.adapter = async (config) => {
    const { pathname, searchParams } = new URL(config.url ?? "");
    const isKnown =
      pathname === `/workflow-history/v1/${name}` && searchParams.get("processInstanceId") === "a&b";
    const data = new Blob([JSON.stringify({ _embedded: { [name]: [{ id: "1" }, null] } })]);
    return { status: isKnown ? 200 : 404, statusText: "", data, headers: {}, config };
  };
  expect(await read("a&b")).toMatchObject({ ok: true, data: [{ id: "1" }] });
  expect(await read("other")).toMatchObject({ ok: false });
  expect(useNotification.getState().current).toBeNull();
});
