import type { AppContext } from "#shell/context";
import type { RunRequest } from "#shell/net";
import { callScriptApi, recordScriptEvent, type ScriptCall } from "./script-call.ts";
import { scriptServices } from "./script-service.ts";

type ComponentCall = Omit<ScriptCall, "service">;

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
export const FormsJsApiCall = (call: ComponentCall): void =>
  callScriptApi({ ...call, service: scriptServices.forms });

/** Calls a method of the capture image widget. */
export const CaptureJsApiCall = (call: ComponentCall): void =>
  callScriptApi({ ...call, service: scriptServices.capture });

/** Calls an operation of the viewing service's script. */
export function ViewerJsApiCall(call: ComponentCall): void {
  const [layout] = call.args;
  if (call.operation === "setLayout" && layout) window.lib_app_view_layout = layout;
  callScriptApi({ ...call, service: scriptServices.viewer });
}

export const recordCaptureWidgetEvent = (
  name: string,
  detail: unknown,
  runRequest: RunRequest,
  appCtx: Pick<AppContext, "config">,
): void => recordScriptEvent(scriptServices.capture, name, detail, runRequest, appCtx);

export const recordViewerEvent = (
  name: string,
  detail: unknown,
  runRequest: RunRequest,
  appCtx: Pick<AppContext, "config">,
): void => recordScriptEvent(scriptServices.viewer, name, detail, runRequest, appCtx);
