import { newId } from "#base/id";
import { appContext } from "#shell/context";
import { addRecords } from "./call-log.ts";
import type { ApiCallRecord, CallStatus } from "./call-record.ts";
import { recordedBody } from "./run-request.ts";
import { serviceKey, splitAddress } from "./service-key.ts";

/** A call that a workflow or case instance made, as the instance reports it. */
interface InstanceCall {
  url: string;
  method: string;
  /** Lines, each a name, a colon and a value. */
  headers?: string;
  data?: unknown;
  status: CallStatus;
  statusCode: number;
  response?: unknown;
}

/** Puts the calls that an instance reported into the log. A list that can't be read is logged and skipped. */
export function recordCallArray(callArray: unknown): void {
  try {
    addRecords(...(callArray as InstanceCall[]).map(toRecord));
  } catch (error) {
    console.error("Error adding new calls", error, "srvArray values:", callArray);
  }
}

function toRecord(call: InstanceCall): ApiCallRecord {
  const header = readHeaderLines(call.headers ?? "");
  const isMultipart = headerValue(header, "content-type") === "multipart/form-data";
  return {
    id: newId(),
    origUrl: call.url,
    apiTime: 0,
    expanded: false,
    method: call.method,
    isBackend: false,
    isJSApi: false,
    contentType: "",
    ...splitAddress(call.url),
    service: serviceKey(call.url),
    status: call.status,
    statusCode: call.statusCode,
    header,
    data: isMultipart ? "file-content" : recordedBody(call.data),
    response: appContext().saveOutput || call.status === "ERROR" ? call.response : undefined,
    postError: null,
    isAction: false,
    isPinned: false,
  };
}

const readHeaderLines = (text: string): Record<string, string> =>
  Object.fromEntries(
    text
      .split("\n")
      .filter((line) => line.trim() !== "")
      .map((line) => {
        const colon = line.indexOf(":");
        return colon < 0 ? [line, ""] : [line.slice(0, colon), line.slice(colon + 1)];
      }),
  );

const headerValue = (header: Record<string, string>, name: string): string | undefined =>
  Object.entries(header)
    .find(([key]) => key.toLowerCase() === name)?.[1]
    .trim();
