import { beforeEach, describe, expect, test, vi } from "vitest";
import { defaultConfig } from "#shell/config";
import { useNotification } from "#shell/context";
import type { ApiCallRecord, RunRequest } from "#shell/net";
import { CaptureJsApiCall, FormsJsApiCall, recordCaptureWidgetEvent, ViewerJsApiCall } from "./invokers.ts";
import { readErrorFragment } from "./script-error.ts";

const records: ApiCallRecord[] = [];
const runRequest: RunRequest = (record) => records.push(record as ApiCallRecord);
const appCtx = { config: defaultConfig };
const context = { runRequest, appCtx };
const last = () => records.at(-1);

beforeEach(() => {
  records.length = 0;
  useNotification.setState({ current: null });
  vi.spyOn(console, "error")
    .mockReset()
    .mockImplementation(() => {});
});

const invokers = { forms: FormsJsApiCall, capture: CaptureJsApiCall, viewer: ViewerJsApiCall };

test.each([
  ["forms", [1], { contentType: "application/json", data: null, status: "SUCCESS" }],
  ["capture", [1], { contentType: "text/html", data: [], status: "SUCCESS" }],
  ["capture", { a: 1 }, { contentType: "application/json", response: { a: 1 } }],
  ["capture", new Event("ready"), { contentType: "text/html", response: "Event: ready" }],
  ["viewer", { success: false }, { status: "ERROR", response: { success: false } }],
  ["forms", { success: false }, { status: "SUCCESS" }],
  ["viewer", undefined, { status: "SUCCESS", response: "", contentType: "text/html" }],
] as const)("records a call of %s that returns %j", (service, result, record) => {
  invokers[service]({ ...context, target: { run: () => result }, operation: "run", args: [] });
  expect(last()).toMatchObject({
    service,
    method: "func",
    url: "run",
    isJSApi: true,
    statusCode: 0,
    ...record,
  });
});

describe("a failed forms call", () => {
  const call = (run: () => unknown, quiet?: boolean, onOk?: () => void) => {
    const onError = vi.fn();
    const target = { getForm: run };
    FormsJsApiCall({ ...context, target, operation: "getForm", args: [{}], onOk, onError, quiet });
    return onError;
  };

  test("reaches its caller, the console, the log and the user", async () => {
    const error = new TypeError("No <b>draft</b>");
    const onError = call(() => Promise.reject(error));
    await expect.poll(() => records.length).toBe(1);
    expect(onError).toHaveBeenCalledWith(error);
    expect(console.error).toHaveBeenCalledWith("formJSError - getForm", "No <b>draft</b>");
    expect(useNotification.getState().current?.text).toBe("getForm|No <b>draft</b>");
    expect(last()?.status).toBe("ERROR");
    expect(last()?.response).not.toContain("<b>");
    expect(readErrorFragment(last()?.response)).toMatchObject({
      name: "TypeError",
      message: "No <b>draft</b>",
    });
  });

  test("stays out of the notification bar when quiet, or when it fails at once", async () => {
    call(() => Promise.reject({}), true);
    await expect.poll(() => records.length).toBe(1);
    call(() => {
      throw new Error("at once");
    });
    expect(records.length).toBe(2);
    expect(useNotification.getState().current).toBeNull();
    expect(readErrorFragment(records[0]?.response)).toEqual({
      name: "ERROR",
      message: "Check console",
      stack: "",
    });
  });

  test("may be the fault of the caller's own callback", () => {
    const onError = call(
      () => 1,
      false,
      () => {
        throw new Error("mine");
      },
    );
    expect(onError).toHaveBeenCalledOnce();
    expect(records.map(({ status }) => status)).toEqual(["ERROR"]);
  });
});

test("an operation that isn't there fails like any other", () => {
  const onError = vi.fn();
  for (const target of [document.createElement("div"), null])
    CaptureJsApiCall({ ...context, target, operation: "fly", args: [], onError });
  expect(onError).toHaveBeenCalledTimes(2);
  expect(records.map(({ status }) => status)).toEqual(["ERROR", "ERROR"]);
});

test("the configuration switches recording off, but nothing else", () => {
  const capture = {
    ...defaultConfig.capture,
    capture_save_function_api: false,
    capture_save_event_api: false,
  };
  const config = { ...defaultConfig, capture };
  const onOk = vi.fn();
  const widget = Object.assign(document.createElement("div"), { init: () => 5 });
  CaptureJsApiCall({
    target: widget,
    operation: "init",
    args: ["en-US"],
    onOk,
    runRequest,
    appCtx: { config },
  });
  recordCaptureWidgetEvent("getPages", { a: 1 }, runRequest, { config });
  expect(onOk).toHaveBeenCalledWith(5);
  expect(records).toEqual([]);

  recordCaptureWidgetEvent("getPages", 4, runRequest, appCtx);
  expect(last()).toMatchObject({
    status: "TRIGGERED",
    method: "event",
    response: 4,
    contentType: "text/plain",
  });
});
