import type { AppContext } from "#shell/context";
import type { RunRequest } from "#shell/net";
import { callScriptApi, recordScriptEvent } from "./script-call.ts";
import { scriptServices } from "./script-service.ts";

type OnOk = (result: unknown) => void;
type OnError = (error: unknown) => void;
type Config = Pick<AppContext, "config">;

declare global {
  interface Window {
    /** The layout that the viewer was last given. */
    lib_app_view_layout?: unknown;
  }
}

/** The components that are open now, for the API Drawer to repeat calls on. Their perspectives fill this in. */
export const scriptApis: Record<"formsRef" | "viewerRef", { current: object | null }> = {
  formsRef: { current: null },
  viewerRef: { current: null },
};

/** Calls an operation of the forms client. */
export function FormsJsApiCall(
  operation: string,
  args: readonly unknown[],
  onOk: OnOk | undefined,
  onError: OnError | undefined,
  runRequest: RunRequest,
  appCtx: Config,
  formsRef: { current: object | null },
  quiet?: boolean,
): void {
  const target = formsRef.current;
  callScriptApi({
    service: scriptServices.forms,
    target,
    operation,
    args,
    onOk,
    onError,
    runRequest,
    appCtx,
    quiet,
  });
}

/** Calls a method of the capture image widget. */
export function CaptureJsApiCall(
  operation: string,
  args: readonly unknown[],
  onOk: OnOk | undefined,
  onError: OnError | undefined,
  target: Element | null,
  runRequest: RunRequest,
  appCtx: Config,
): void {
  callScriptApi({
    service: scriptServices.capture,
    target,
    operation,
    args,
    onOk,
    onError,
    runRequest,
    appCtx,
  });
}

/** Calls an operation of the viewing service's script. */
export function ViewerJsApiCall(
  operation: string,
  args: readonly unknown[],
  onOk: OnOk | undefined,
  onError: OnError | undefined,
  target: object | null,
  runRequest: RunRequest,
  appCtx: Config,
): void {
  if (operation === "setLayout" && args[0]) window.lib_app_view_layout = args[0];
  callScriptApi({
    service: scriptServices.viewer,
    target,
    operation,
    args,
    onOk,
    onError,
    runRequest,
    appCtx,
  });
}

export const recordCaptureWidgetEvent = (
  name: string,
  detail: unknown,
  apiTime: number,
  runRequest: RunRequest,
  appCtx: Config,
): void => recordScriptEvent(scriptServices.capture, name, detail, apiTime, runRequest, appCtx);

export const recordViewerEvent = (
  name: string,
  detail: unknown,
  apiTime: number,
  runRequest: RunRequest,
  appCtx: Config,
): void => recordScriptEvent(scriptServices.viewer, name, detail, apiTime, runRequest, appCtx);
