/** What all calls of the capture service share: addresses, the request and response envelopes, error texts. */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { type Failure, failure } from "#base/result";
import { captureRequest, type ServiceCall, type ServiceResult } from "#perspectives/services/clients/tokens";
import { appContext } from "#shell/context";
import { type Expected, expectJson, type RequestOptions } from "#shell/net";

export const sessionPath = "/capture/zr-rest/v2/session";

/** A file of the capture session. */
export interface FileReference {
  name: string;
  /** The file's id; its Base64 text where inline data was asked for. */
  value: string;
  contentType: string;
  fileType: string;
}

export interface CaptureOptions extends Pick<RequestOptions, "onProgress" | "progressKind" | "quiet"> {
  /** The user asked for this call. */
  isAction?: boolean;
  signal?: AbortSignal;
}

export interface NameValue {
  name: string;
  value: unknown;
}

export interface RequestItem {
  nodeId: 1;
  values: NameValue[] | null;
  files?: readonly FileReference[];
}

export interface ServiceRequest {
  serviceProps: NameValue[];
  requestItems: [RequestItem];
}

export interface ResultItem {
  /** By name; of several with one name, the last. */
  values: JsonRecord | null;
  files: FileReference[] | null;
}

export const captureEnvironment = ({ config } = appContext()): string => config.capture.captureEnv || "D";

export const environmentQuery = (key: string): string => `${key}=${encodeURIComponent(captureEnvironment())}`;

/** Entries whose value is undefined are left out. */
export const nameValues = (record: JsonRecord): NameValue[] =>
  Object.entries(record).flatMap(([name, value]) => (value === undefined ? [] : [{ name, value }]));

export const requestItem = (files?: readonly FileReference[], values?: JsonRecord): RequestItem => ({
  nodeId: 1,
  values: values ? nameValues(values) : null,
  ...(files && { files }),
});

/** Sends a call with the capture token. The caller reports a failure, unless `quiet` is false. */
export const callCapture = <Data>(
  call: ServiceCall,
  expected: Expected<Data>,
  { isAction = false, signal, ...options }: CaptureOptions = {},
): Promise<ServiceResult<Data>> =>
  captureRequest({ ...call, isAction, signal }, expected, { quiet: true, ...options });

/** A list that must be present at `body[holder][key]`. */
export const expectRecords = (holder: string, key: string): Expected<JsonRecord[]> =>
  expectJson((body) => {
    const list = readRecord(body[holder])[key];
    return Array.isArray(list) ? list.map(readRecord) : null;
  });

/** The first result item of a service response. */
export function readResultItem(response: unknown): ResultItem {
  const { values, files } = firstItem(response);
  const pairs = readList(values).map(readRecord);
  return {
    values: Array.isArray(values)
      ? Object.fromEntries(pairs.map(({ name, value }) => [readText(name), value]))
      : null,
    files: Array.isArray(files) ? files.map(readFileReference) : null,
  };
}

export const captureErrorCode = (failed: Failure): string => readText(firstItem(bodyOf(failed)).errorCode);

/** The failure that a response reports in its first result item or its status block, whatever its HTTP status. */
export function failureIn(response: unknown): Failure | undefined {
  const { errorCode, errorMessage } = firstItem(response);
  const { status, code, message } = readRecord(readRecord(response).returnStatus);
  const [error, text] = Number(status) >= 400 ? [code || status, message] : [errorCode, errorMessage];
  return error
    ? failure(readText(text) || `The capture service reports the error ${readText(error)}.`)
    : undefined;
}

/** What to show for a failed call. */
export function captureErrorText(
  failed: Failure,
  fallback = failureIn(bodyOf(failed))?.reason ?? failed.reason,
): string {
  if ("message" in failed && failed.message === "canceled") return "Call was cancelled";
  return readText(firstItem(bodyOf(failed)).errorMessage) || fallback;
}

const bodyOf = (failed: Failure): unknown => ("data" in failed ? failed.data : null);

const firstItem = (response: unknown): JsonRecord =>
  readRecord(readList(readRecord(response).resultItems)[0]);

/** The UimData in a service response, or the record itself when it is one. */
export const readUimData = (source: unknown): unknown =>
  readRecord(source).nodeList ? source : readResultItem(source).values?.UimData;

function readFileReference(json: unknown): FileReference {
  const { name, value, contentType, fileType } = readRecord(json);
  return {
    name: readText(name),
    value: readText(value),
    contentType: readText(contentType),
    fileType: readText(fileType),
  };
}
