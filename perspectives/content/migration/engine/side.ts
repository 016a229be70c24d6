import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { serviceHost } from "#shell/context";
import type { CallOptions, FileContent, RequestContext, RequestResult } from "./requests.ts";

/** Ends the item in work with the status "ERROR", or the run if no item is in work. */
export class StepFailure extends Error {
  /** The call that failed, if one did. */
  readonly result?: RequestResult;

  constructor(logLine: string, result?: RequestResult) {
    super(logLine);
    this.result = result;
  }

  /** The log line with the service's reason. */
  get description(): string {
    return this.result?.reason ? `${this.message} (${this.result.reason})` : this.message;
  }
}

/** The log line for a failed call. */
type FailureText = string | ((status: number) => string);

export interface Page {
  entries: JsonRecord[];
  /** Entries on the pages before. */
  offset: number;
}

type Request = (context: RequestContext, url: string, options?: CallOptions) => Promise<RequestResult>;

/** The records that a list answer holds under a key of `_embedded`. */
export const embedded = (answer: unknown, key = "collection"): JsonRecord[] =>
  readList(readRecord(readRecord(answer)._embedded)[key]).map(readRecord);

/** The body of a successful call. */
export function requireSuccess(result: RequestResult, failure: FailureText): JsonRecord {
  if (!result.error && isRecord(result.data)) return result.data;
  const reason = result.reason || "The service's answer isn't in the expected format.";
  throw new StepFailure(typeof failure === "string" ? failure : failure(result.status), {
    ...result,
    reason,
  });
}

/** The source or the destination, as the steps call it. A path is taken from the side's base URL. */
export class Side {
  readonly baseUrl: string;
  readonly cssUrl: string;
  /** Calls in a row that haven't reached the service. */
  unreachableCount = 0;
  readonly #context: RequestContext;
  readonly #request: Request;

  constructor(context: RequestContext, baseUrl: string, request: Request) {
    this.baseUrl = baseUrl;
    this.cssUrl = serviceHost("css", baseUrl);
    this.#context = context;
    this.#request = request;
  }

  url(path: string): string {
    return path.startsWith("/") ? this.baseUrl + path : path;
  }

  /** For steps that handle a failure themselves. Throws the signal's reason once the run is to stop. */
  async request(path: string, options?: CallOptions): Promise<RequestResult> {
    const { pause, signal } = this.#context;
    await pause(0);
    signal.throwIfAborted();
    const result = await this.#request(this.#context, this.url(path), options);
    if (result.error) signal.throwIfAborted();
    this.unreachableCount = result.isUnreachable ? this.unreachableCount + 1 : 0;
    return result;
  }

  /** A call that must succeed. */
  async call(path: string, failure: FailureText, options?: CallOptions): Promise<JsonRecord> {
    return requireSuccess(await this.request(path, options), failure);
  }

  post(path: string, body: unknown, failure: FailureText): Promise<JsonRecord> {
    return this.call(path, failure, { method: "post", body });
  }

  /** A post that the status alone may confirm. */
  send(path: string, body: unknown, failure: FailureText): Promise<JsonRecord> {
    return this.call(path, failure, { method: "post", body, mayBeEmpty: true });
  }

  /** What is gone already counts as deleted. */
  async delete(path: string, failure: string): Promise<void> {
    const result = await this.request(path, { method: "delete", mayBeEmpty: true });
    if (result.status !== 404) requireSuccess(result, failure);
  }

  async file(url: string, failure: string): Promise<FileContent> {
    const result = await this.request(url, { asFile: true });
    if (result.error || !(result.data instanceof Blob)) throw new StepFailure(failure, result);
    return { blob: result.data, fileName: result.fileName ?? "blob" };
  }

  /** The pages of a list, following its next links. */
  async *pages(path: string, failure: FailureText): AsyncGenerator<Page> {
    for (let next = path, offset = 0; next !== ""; ) {
      const answer = await this.call(next, failure);
      const entries = embedded(answer);
      yield { entries, offset };
      offset += entries.length;
      next = readText(readRecord(readRecord(answer._links).next).href);
    }
  }

  async list(path: string, failure: FailureText): Promise<JsonRecord[]> {
    const all: JsonRecord[] = [];
    for await (const { entries } of this.pages(path, failure)) all.push(...entries);
    return all;
  }
}
