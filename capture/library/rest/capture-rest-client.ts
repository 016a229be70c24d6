import { isRecord, type JsonRecord, readList, readRecord } from "#base/json";
import { CultureResolver, queryParameter } from "../base/culture-resolver.ts";
import { exchange, type HttpClient, HttpErrorResponse } from "../base/http-client.ts";
import { asText, JsonTarget, type JsonType } from "../base/json.ts";
import type { ZRModel } from "../batch/model.ts";
import type { TaskCommandRequest } from "../batch/task-service.ts";
import { AccountInfo, Role } from "../wire/account.ts";
import { CaptureFile } from "../wire/capture-file.ts";
import {
  connectionCategories,
  QueryProfileRequest,
  type ServiceCategory,
} from "../wire/designer-requests.ts";
import { entity } from "../wire/entity.ts";
import { HalResource } from "../wire/hal.ts";
import { CaptureServiceName, type Env } from "../wire/names.ts";
import { type ContentType, RestResponse } from "../wire/rest-response.ts";
import type { ServiceRequest } from "../wire/service-request.ts";
import { ServiceResponse } from "../wire/service-response.ts";
import * as history from "../wire/workflow-history.ts";
import { base64Chunks, blobChunks, type Chunk, defaultChunkSize, uploadChunks } from "./chunked-upload.ts";

const halJson = "application/hal+json";
const sessionHeaders = { "Content-Type": `${halJson}; charset=utf-8`, Accept: halJson };

/** Asks the service to answer with HTTP success, and to give the real outcome in the status block. */
const suppressCodes = { suppress_response_codes: "suppress_response_codes" };

const historyLists = {
  "historic-process-instances": history.HistoricProcessInstanceList,
  "historic-activity-instances": history.HistoricActivityInstanceList,
  "process-instances-audit-log": history.AuditLogList,
  "failedasync-jobs": history.FailedAsyncJobList,
  "workflow-definitions": history.WorkflowDefinitionList,
  "process-models": history.ProcessModelList,
};
type HistoryList<Name extends keyof typeof historyLists> = InstanceType<(typeof historyLists)[Name]>;

export class WorkflowSession extends entity(() => ({
  workflowSessionId: "",
  processInstanceId: "",
  batchName: "",
})) {}

export class SessionToken extends entity(() => ({ token: "" })) {}

type Texts = Record<string, string>;

/**
 * The client of the capture REST service. The session travels in the browser's cookies. The session calls and the
 * uploads throw a failed exchange as a `RestResponse`, all others as an `HttpErrorResponse`.
 */
export class CaptureRestClient {
  readonly #http: HttpClient;
  readonly #model: ZRModel;
  readonly #headers = { ...sessionHeaders, "Accept-Language": CultureResolver.currentCulture };
  readonly #workflowHeaders = { ...this.#headers, Accept: "application/json" };
  readonly #workflowUpdateHeaders = {
    ...this.#workflowHeaders,
    "Content-Type": "application/json; charset=utf-8",
  };

  constructor(httpClient: HttpClient, model: ZRModel) {
    this.#http = httpClient;
    this.#model = model;
  }

  async login(
    username: string,
    password: string,
    subscriptionName = "",
    culture = "",
    extraAuthInfo = "",
    deviceId = "",
    applicationId = "",
    siteName = "",
  ): Promise<RestResponse<AccountInfo>> {
    const client = { subscriptionName, culture, extraAuthInfo, deviceId, applicationId, siteName };
    const body = { username, password, ...client };
    const sent = this.#send("POST", "/session", this.#remoteFlag(), sessionHeaders, body);
    return wrap(await sent.catch(throwAsRestResponse), AccountInfo);
  }

  async logout(): Promise<RestResponse> {
    const sent = this.#send("DELETE", "/session", { ...this.#remoteFlag(), ...suppressCodes }, this.#headers);
    return wrap(await sent.catch(throwAsRestResponse));
  }

  /** Gives the answer to the last chunk, or throws the answer to the first one that fails. */
  postFileBlob(file: Blob, chunkSize = defaultChunkSize): Promise<RestResponse<CaptureFile>> {
    const name = file instanceof File ? file.name : "";
    return this.#upload(blobChunks(file, chunkSize), { name, type: file.type });
  }

  /** Like `postFileBlob`. The chunk size counts bytes of the file, and is rounded up to a multiple of 3. */
  postFileBase64Data(data: string, chunkSize: number, mimeType: string): Promise<RestResponse<CaptureFile>> {
    return this.#upload(base64Chunks(data, chunkSize, mimeType), { name: "", type: mimeType });
  }

  /** The values of each result item are read as `itemType`, or else keyed by name. */
  async callService<Values extends object = JsonRecord>(
    name: CaptureServiceName,
    request: ServiceRequest,
    itemType?: JsonType<Values>,
  ): Promise<RestResponse<ServiceResponse<Values>, JsonType<Values>>> {
    const body = await this._post(request.toJson(JsonTarget.RestService), `/session/services/${name}`);
    return wrap(body, ServiceResponse<Values>, itemType);
  }

  /** `itemType` is `TaskListResult` for a task list, and `TaskResult` for a task. */
  callTaskService<Values extends object = JsonRecord>(
    request: TaskCommandRequest,
    itemType?: JsonType<Values>,
  ) {
    return this.callService(CaptureServiceName.Task, request, itemType);
  }

  /** Each entry under `Item` of a result item gets the `connectionType` for which it was asked. */
  async designerQueryAllConnections(env: Env, categories: readonly ServiceCategory[] = []) {
    const asked = categories.length ? categories : connectionCategories;
    const request = new QueryProfileRequest(env);
    for (const category of asked) request.addRequestItem(category);
    const response = await this.callService(CaptureServiceName.Designer, request);
    for (const { nodeId = 0, values } of response.content?.responseItems ?? []) {
      // Request items are numbered from 1.
      const connectionType = asked[nodeId - 1];
      if (connectionType)
        for (const entry of readList(values?.Item)) readRecord(entry).connectionType = connectionType;
    }
    return response;
  }

  /** An access token of the session, for calls to the platform's other services. */
  async getToken(): Promise<RestResponse<SessionToken>> {
    return wrap(await this._post({}, "/session/token"), SessionToken);
  }

  /** `request` names the workflow in its workflow properties. */
  async startWorkflow(request: ServiceRequest) {
    const json = request.toJson(JsonTarget.RestService, true);
    const body = await this._post(json, "/session/workflow", this.#workflowHeaders);
    return wrap(body, HalResource<WorkflowSession>, WorkflowSession);
  }

  async updateWorkflow(workflowSessionId: string, action: "suspend" | "activate") {
    const path = `/session/workflow/${encodeURIComponent(workflowSessionId)}`;
    const body = await this.#send("PUT", path, suppressCodes, this.#workflowUpdateHeaders, { action });
    return wrap(body, history.ProcessInstanceInfo);
  }

  async getWorkflowHistory<Name extends keyof typeof historyLists>(
    name: Name,
    query: Texts = {},
  ): Promise<RestResponse<HistoryList<Name>>> {
    const path = `/session/workflow/history/${name}`;
    const body = await this.#send("GET", path, { ...suppressCodes, ...query }, this.#workflowHeaders);
    return wrap(body, historyLists[name] as JsonType<HistoryList<Name>>);
  }

  async searchWorkflowHistory(query: history.HistoricInstanceQuery) {
    const path = "/session/workflow/history/historic-instances";
    const body = await this._post(query.toJson(JsonTarget.RestService), path, this.#workflowHeaders);
    return wrap(body, history.HistoricInstanceList);
  }

  #upload(chunks: Iterable<Chunk>, file: Pick<CaptureFile, "name" | "type">) {
    return uploadChunks(chunks, file, async ({ body, headers }, path) =>
      wrap(await this._post(body, path, headers).catch(throwAsRestResponse), CaptureFile),
    );
  }

  /** Posts with the parameters of the active session, and gives the body of the answer. */
  private _post(body: object, path: string, extraHeaders: Texts = {}): Promise<unknown> {
    const { batch, currentEnv = "" } = this.#model.activeSession;
    let query: Texts = suppressCodes;
    if (batch?.workflowSessionId && !path.includes("/token"))
      query = { ...query, "wf-session": batch.workflowSessionId, env: currentEnv };
    if (path.includes(CaptureServiceName.Task)) query = this._addBatchLimitParams(query);
    return this.#send("POST", path, query, { ...this.#headers, ...extraHeaders }, body);
  }

  /** An account administrator may limit task lists through the page's own address. */
  private _addBatchLimitParams(query: Texts): Texts {
    if (!this.#model.activeSession.accountInfo?.hasRole(Role.AccountAdmin)) return query;
    const limit = asText(queryParameter("limit-batches"));
    if (limit !== "true" && limit !== "false") return query;
    const pageSize = Number(queryParameter("batch-page-size"));
    return {
      ...query,
      "limit-batches": limit,
      ...(!Number.isNaN(pageSize) && { "batch-page-size": String(pageSize) }),
    };
  }

  /** The library is a remote client when its page doesn't come from the service's origin. */
  #remoteFlag(): Texts {
    const page = CultureResolver.browserUrl;
    const isRemote = !page || new URL(this.#model.baseRestUrl, page).origin !== new URL(page).origin;
    return { remote: String(isRemote) };
  }

  /** Gives a JSON object, or "" for an empty answer. Anything else, such as a proxy's sign-in page, is a failure. */
  async #send(method: string, path: string, query: Texts, headers: Texts, body?: object): Promise<unknown> {
    const url = `${this.#model.baseRestUrl}${path}?${new URLSearchParams(query)}`;
    const answer = await exchange(this.#http, url, {
      method,
      headers,
      credentials: "include",
      body: body instanceof Blob ? body : JSON.stringify(body),
    });
    if (answer === "" || isRecord(answer)) return answer;
    throw new HttpErrorResponse(url, 0, "The answer is not from the capture service", answer);
  }
}

const wrap = <Content, ItemType = never>(
  body: unknown,
  contentType?: ContentType<Content, ItemType>,
  itemType?: ItemType,
) => new RestResponse({ ok: true, body }, JsonTarget.RestService, contentType, itemType);

function throwAsRestResponse(failure: unknown): never {
  throw failure instanceof HttpErrorResponse ? new RestResponse(failure, JsonTarget.RestService) : failure;
}
