import { newId } from "#base/id";
import { type AppContext, notify } from "#shell/context";
import type { RunRequest } from "#shell/net";
import { errorFragment } from "./script-error.ts";
import type { ScriptService } from "./script-service.ts";

export interface ScriptCall {
  service: ScriptService;
  /** The live object whose operation is called; without one the call fails. */
  target: object | null | undefined;
  operation: string;
  args: readonly unknown[];
  onOk?(result: unknown): void;
  onError?(error: unknown): void;
  runRequest: RunRequest;
  appCtx: Pick<AppContext, "config">;
  /** Keeps failures out of the notification bar. */
  quiet?: boolean;
}

/** Calls an operation of a component by name and records the call. It never throws. */
export function callScriptApi(call: ScriptCall): void {
  const { service, operation, onOk, onError } = call;
  const start = performance.now();

  const succeed = (result: unknown) => {
    onOk?.(result);
    const failed =
      service.resultTellsSuccess && isObject(result) && "success" in result && result.success === false;
    record(call, start, failed ? "ERROR" : "SUCCESS", recordedResult(result));
  };
  const fail = (error: unknown, isLate: boolean) => {
    const message = error instanceof Error ? error.message : "";
    if (isLate && service.notifies && !call.quiet)
      notify("error", `${operation}|${message || "Forms JS API error, please check console"}`);
    console.error(`${service.logName} - ${operation}`, message);
    console.error(error);
    onError?.(error);
    record(call, start, "ERROR", errorFragment(error));
  };

  try {
    const result = invoke(call);
    if (isPromise(result)) result.then(succeed).catch((error) => fail(error, true));
    else succeed(result);
  } catch (error) {
    fail(error, false);
  }
}

/** Records an event that a component raised. */
export function recordScriptEvent(
  service: ScriptService,
  name: string,
  detail: unknown,
  runRequest: RunRequest,
  appCtx: Pick<AppContext, "config">,
): void {
  if (!service.recordsEvents(appCtx.config)) return;
  runRequest({
    ...scriptRecord(service, "event", name),
    apiTime: 0,
    contentType: isPlainObject(detail) ? "application/json" : service.plainEvent,
    status: "TRIGGERED" as const,
    data: "",
    response: detail,
  });
}

function invoke({ target, operation, args }: ScriptCall): unknown {
  const api = target as Record<string, (...args: readonly unknown[]) => unknown> | null | undefined;
  if (!api) throw new TypeError(`No component is open that could run ${operation}.`);
  if (typeof api[operation] !== "function") throw new TypeError(`${operation} is not a function`);
  return api[operation](...args);
}

function record(call: ScriptCall, start: number, status: "SUCCESS" | "ERROR", response: unknown): void {
  const { service, operation, args, runRequest, appCtx } = call;
  if (!service.recordsCalls(appCtx.config)) return;
  const isJson = isPlainObject(response) || (service.listIsJson && Array.isArray(response));
  runRequest({
    ...scriptRecord(service, "func", operation),
    apiTime: Math.round(performance.now() - start),
    contentType: isJson ? "application/json" : "text/html",
    status,
    data: args.length === 0 && service.emptyIsNull ? null : args,
    response,
  });
}

/** What all records of script interfaces have in common. */
function scriptRecord(service: ScriptService, method: "func" | "event", url: string) {
  const none = { origUrl: "", statusCode: 0, header: {}, params: "", postError: null };
  const flags = { expanded: false, isBackend: false, isJSApi: true, isAction: false, isPinned: false };
  return { ...none, ...flags, id: newId(), method, url, service: service.key };
}

/** DOM events hold the whole page, so the record only names them. */
const recordedResult = (result: unknown): unknown =>
  isObject(result) && "target" in result && "type" in result ? `Event: ${result.type}` : (result ?? "");

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;

const isPlainObject = (value: unknown) => isObject(value) && !Array.isArray(value);

const isPromise = (value: unknown): value is Promise<unknown> =>
  isObject(value) && "then" in value && Object.prototype.toString.call(value) === "[object Promise]";
