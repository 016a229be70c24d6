import axios from "axios";
import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { continueBreakpoint, triggerExecution } from "./index.ts";

test.each([
  ["a trigger", triggerExecution],
  ["a continue", continueBreakpoint],
])("%s without an answer succeeds only if the execution has moved on", async (_, advance) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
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
  axios.defaults.adapter = async (config) => {
    if (config.method !== "get") {
      if (arrives) step++;
      throw new Error("Network Error");
    }
    const executions = [{ ...execution, activityId: `step${step}` }];
    const data = new Blob([JSON.stringify({ _embedded: { executions } })]);
    return { status: 200, statusText: "", data, headers: {}, config };
  };
  expect(await advance("i", execution)).toBe(false);
  arrives = true;
  expect(await advance("i", execution)).toBe(true);
  expect(step).toBe(1);
});
