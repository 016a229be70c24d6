import { appContext } from "#shell/context";
import { type ApiCallRecord, type RunRequest, runRequest } from "#shell/net";
import { CaptureJsApiCall, FormsJsApiCall, scriptApis, ViewerJsApiCall } from "#shell/script-calls";
import { selectCall } from "./drawer-store.ts";
import { type ScriptParameter, toArguments } from "./script-arguments.ts";

/** The result of a repeated script call. */
export interface ScriptOutcome {
  text: string;
  failed: boolean;
}

/** Calls an operation again on the component that is open now. The call becomes a record, which is then selected. */
export function runScriptCallAgain(
  { service, url }: ApiCallRecord,
  parameters: readonly ScriptParameter[],
  onEnd: (outcome: ScriptOutcome) => void,
): void {
  const record: RunRequest = (added) => {
    runRequest(added);
    if ("isJSApi" in added) selectCall(added);
  };
  const onOk = (result: unknown) => onEnd({ text: resultText(result), failed: false });
  const onError = (error: unknown) =>
    onEnd({ text: (error instanceof Error && error.message) || "Error, check console", failed: true });
  const call = {
    operation: url,
    args: toArguments(parameters),
    onOk,
    onError,
    runRequest: record,
    appCtx: appContext(),
  };

  if (service === "forms") FormsJsApiCall({ ...call, target: scriptApis.formsRef.current });
  else if (service === "viewer") ViewerJsApiCall({ ...call, target: scriptApis.viewerRef.current });
  else if (service === "capture")
    CaptureJsApiCall({ ...call, target: document.querySelector("pxw-image-widget") });
  else {
    const text = `Function execution for ${service} not found!`;
    console.error(text);
    onEnd({ text, failed: true });
  }
}

function resultText(result: unknown): string {
  if (result === undefined || result === null || result === "") return "(void)";
  return typeof result === "object" ? JSON.stringify(result, null, 2) : String(result);
}
