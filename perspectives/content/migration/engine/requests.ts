import { fileNameFromHeader } from "#base/file";
import { readRecord, readText } from "#base/json";
import { serviceHost } from "#shell/context";
import {
  type ApiRequest,
  failureReason,
  hasOriginOf,
  isPassing,
  isPlatformAddress,
  type Method,
  newRecord,
  type RawResponse,
  type send,
} from "#shell/net";
import { type MigrationCall, type Repository, recordMigrationCall } from "./call-log.ts";
import { type MigrationOptions, type MigrationState, simulatedId, type WriteConnection } from "./state.ts";

/** What a run needs from its surroundings. */
export interface Environment {
  transport: typeof send;
  /** The developer's token, which is renewed while a run lasts. */
  readToken(): string;
  /** Waits before each call and each poll, at least so many milliseconds. */
  pause(milliseconds: number): Promise<void>;
}

export interface RequestContext extends Environment {
  state: MigrationState;
  options: MigrationOptions;
  /** Aborts when the run is to stop. */
  signal: AbortSignal;
}

export interface RequestResult {
  /** {} when the answer has no body. */
  data: unknown;
  error: boolean;
  /** 500 when no answer arrived. */
  status: number;
  /** Why the call failed, in the service's words if it has any. */
  reason: string;
  /** The service wasn't reached, was too busy or didn't accept the token. The same call may succeed later. */
  isUnreachable: boolean;
  fileName?: string;
}

export interface FileContent {
  blob: Blob;
  fileName: string;
}

export interface CallOptions {
  method?: Method;
  body?: unknown;
  /** Sent as a multipart form. */
  upload?: FileContent;
  /** Reads the answer as a blob. */
  asFile?: boolean;
  /** Status 200 without a body confirms the call. Elsewhere it would pass for an empty list or an object without id. */
  mayBeEmpty?: boolean;
}

/** One recorded call to the read subscription. */
export async function sourceRequest(
  context: RequestContext,
  url: string,
  options: CallOptions = {},
): Promise<RequestResult> {
  const token = isOn(context.state.envConfigRead, url) ? context.readToken() : "";
  const response = await sendRecorded(context, "source", token, url, options);
  const result = toRequestResult(response, options);
  if (result.error) console.log(`Error calling the read subscription, url: ${url}`);
  if (result.error || !(response.data instanceof Blob)) return result;
  const { state } = context;
  state.downloadSize += megabytes(response.data);
  const fallback = readText(state.currentObject.name) || "blob";
  return { ...result, fileName: fileNameFromHeader(response.headers["content-disposition"]) || fallback };
}

/** One recorded call to the write subscription; it is repeated once with a new token if the old one has expired. */
export async function destinationRequest(
  context: RequestContext,
  url: string,
  options: CallOptions = {},
): Promise<RequestResult> {
  if (context.options.simulateOnly) {
    const data = { id: simulatedId, name: simulatedId, url, status: "Complete" };
    return { data, error: false, status: 200, reason: "", isUnreachable: false };
  }
  const { state } = context;
  const call = () => {
    const token = isOn(state.envConfigWrite, url) ? state.envConfigWrite.token : "";
    return sendRecorded(context, "destination", token, url, options);
  };
  let response = await call();
  if (response.status === 401 && (await refreshWriteToken(context))) response = await call();
  const result = toRequestResult(response, options);
  if (result.error)
    console.log(`Error calling the write subscription, url: ${url}, method: ${options.method ?? "get"}`);
  else if (options.upload) state.uploadSize += megabytes(options.upload.blob);
  return result;
}

/** Whether a subscription's token may go to an address. The links in its answers can lead elsewhere. */
const isOn = ({ baseUrl }: { baseUrl: string }, url: string): boolean =>
  hasOriginOf(url, [baseUrl, serviceHost("css", baseUrl)]) || isPlatformAddress(url);

export function tokenRequest(connection: WriteConnection): ApiRequest {
  const { baseUrl, tenantId, clientId, clientSecret, userId, password } = connection;
  const grant_type = connection.grant_type || "client_credentials";
  return {
    method: "post",
    url: `${baseUrl}/tenants/${encodeURIComponent(tenantId)}/oauth2/token`,
    headers: { Accept: "*/*", "Content-Type": "application/json" },
    data: {
      grant_type,
      client_id: clientId,
      client_secret: clientSecret,
      ...(grant_type === "password" && { username: userId, password }),
    },
    hasSecretResponse: true,
  };
}

/** Gives the write connection a new token. The call isn't recorded, since it carries the secret. */
export async function refreshWriteToken({ state, transport, signal }: RequestContext): Promise<boolean> {
  const connection = state.envConfigWrite;
  const { status, data } = await transport(tokenRequest(connection), signal);
  const token = status === 200 ? readText(readRecord(data).access_token) : "";
  if (token) connection.token = token;
  else {
    const { clientId, tenantId } = connection;
    const message = `Could not get write subscription token for clientId: ${clientId} and tenant ID: ${tenantId}`;
    console.log(message, status, data);
  }
  console.log(`${new Date().toISOString()} - refreshed token for write subscription`);
  return token !== "";
}

const transferTexts: Record<Repository, string> = {
  source: "Reading source object (downloading file)",
  destination: "Writing destination object (uploading file)",
};

async function sendRecorded(
  { state, transport, signal }: RequestContext,
  repository: Repository,
  token: string,
  url: string,
  options: CallOptions,
): Promise<RawResponse> {
  const { upload, asFile } = options;
  const request = buildRequest(url, token, options);
  const record: MigrationCall = {
    ...newRecord(request),
    header: { ...request.headers, ...(token && { Authorization: "Bearer ********" }) },
    response: null,
    itemId: state.currentId,
    repository,
  };
  recordMigrationCall(state.callArray, record);

  const report = (progress: number) => {
    const message = `${transferTexts[repository]} ${progress}%`;
    state.envConfigRead.currentStatusCallback?.({ message, progress, repository });
  };
  const isTransfer = upload !== undefined || (asFile && repository === "source");
  // A stop lets a change finish, so that its outcome is known. An upload alone changes no object.
  const isAbortable = request.method === "get" || upload !== undefined;
  const start = performance.now();
  const response = await transport(
    request,
    isAbortable ? signal : new AbortController().signal,
    isTransfer ? { kind: upload ? "upload" : "download", report } : undefined,
  );

  const { data, headers, message, status } = response;
  const isPage = message !== undefined && typeof data === "string" && /<\/[A-Z]+>/.test(data);
  recordMigrationCall(state.callArray, {
    ...record,
    apiTime: Math.round(performance.now() - start),
    status: message === undefined ? "SUCCESS" : "ERROR",
    statusCode: Math.max(status, 0),
    contentType: headers["content-type"]?.split(";")[0] ?? (isPage ? "text/html" : ""),
    response: data instanceof Blob ? "file-content" : data,
  });
  return response;
}

function buildRequest(url: string, token: string, options: CallOptions): ApiRequest {
  const { method = "get", body, upload, asFile } = options;
  const headers: Record<string, string> = {
    Accept: "*/*",
    ...(token && { Authorization: `Bearer ${token}` }),
  };
  if (upload) {
    const form = new FormData();
    form.append("file", upload.blob, upload.fileName);
    return { method, url, headers: { ...headers, "Content-Type": "multipart/form-data" }, data: form };
  }
  if (body !== undefined) headers["Content-Type"] = "application/json";
  return { method, url, headers, data: body, ...(asFile && { responseType: "blob" }) };
}

function toRequestResult(response: RawResponse, { mayBeEmpty }: CallOptions): RequestResult {
  const isRefused = response.message !== undefined;
  const lacksBody = response.status === 200 && !response.data && !mayBeEmpty;
  const reason = lacksBody ? "The service's answer is empty." : "";
  return {
    data: response.data || {},
    error: isRefused || lacksBody,
    status: response.status > 0 ? response.status : 500,
    reason: isRefused ? failureReason(response).replaceAll("|", " ") : reason,
    isUnreachable: isPassing(response),
  };
}

const megabytes = ({ size }: Blob): number => Math.round((size / 1024 / 1024) * 100) / 100;
