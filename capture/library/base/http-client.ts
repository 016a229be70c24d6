import { readBody } from "#base/json";

/** The page's `fetch`, or a function that wraps it. */
export type HttpClient = (url: string, init: RequestInit) => Promise<Response>;

/** A failed exchange. Its status is 0 when no answer came from the service. */
export class HttpErrorResponse extends Error {
  override readonly name = "HttpErrorResponse";
  readonly ok = false;

  constructor(
    readonly url: string,
    readonly status: number,
    readonly statusText: string,
    /** The body of the answer. */
    readonly error?: unknown,
  ) {
    super(`The request to ${url} failed: ${status ? `${status} ` : ""}${statusText}`);
  }
}

/** Gives the answer's body, parsed when it is JSON. Throws `HttpErrorResponse` unless the status says success. */
export async function exchange(http: HttpClient, url: string, init: RequestInit): Promise<unknown> {
  const response = await http(url, init).catch((failure: unknown) => {
    if (failure instanceof Response) return failure;
    // These are the ways in which `fetch` says that no answer came.
    if (failure instanceof TypeError || failure instanceof DOMException)
      throw new HttpErrorResponse(url, 0, failure.message);
    throw failure ?? new HttpErrorResponse(url, 0, "No answer");
  });
  const body = await readBody(response);
  if (!response.ok) throw new HttpErrorResponse(url, response.status, response.statusText, body);
  return body;
}
