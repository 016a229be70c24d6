import { newId } from "#base/id";
import { readRecord, readText } from "#base/json";
import { appContext } from "#shell/context";
import { isPlatformAddress } from "./api-request.ts";
import { addRecords } from "./call-log.ts";
import type { ApiCallRecord, CallStatus } from "./call-record.ts";
import { recordedBody } from "./run-request.ts";
import { maskSecrets } from "./secrets.ts";
import { serviceKey, splitAddress } from "./service-key.ts";

/** A call that a workflow or case instance made, as the instance reports it. */
interface InstanceCall {
  url: string;
  method: string;
  /** Lines, each a name, a colon and a value. */
  headers: string;
  data: unknown;
  status: CallStatus;
  statusCode: number;
  response: unknown;
}

/** Puts the calls that an instance reported into the log. A list that can't be read is logged and skipped. */
export function recordCallArray(callArray: unknown): void {
  try {
    addRecords(...(callArray as unknown[]).map(readCall).map(toRecord));
  } catch (error) {
    console.error("Error adding new calls", error, "srvArray values:", callArray);
  }
}

/** Any script of the instance can write the list, so its values can have any type. */
function readCall(value: unknown): InstanceCall {
  const { url, method, headers, data, status, statusCode, response } = readRecord(value);
  if (typeof url !== "string") throw new Error("A call has no address.");
  return {
    url,
    method: readText(method) || "get",
    headers: readText(headers),
    data,
    status: status === "SUCCESS" || status === "CANCELED" ? status : "ERROR",
    statusCode: Number(readText(statusCode)) || 0,
    response,
  };
}

function toRecord(call: InstanceCall): ApiCallRecord {
  const header = readHeaderLines(call.headers);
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
    response: appContext().saveOutput || call.status === "ERROR" ? maskSecrets(call.response) : undefined,
    postError: null,
    isAction: false,
    isPinned: false,
    // An instance hides its tokens. For the platform, the user's own does as well.
    usesAppToken:
      /^Bearer \*+$/i.test(headerValue(header, "authorization") ?? "") && isPlatformAddress(call.url),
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
