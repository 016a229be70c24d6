import { textFromBase64 } from "#base/file";
import { readJson, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";

/** The request body of conversion and validation: a model, or the Base64 bytes of an XML document. */
export type ModelEnvelope =
  | { readonly modelType: "json"; readonly modelContent: object }
  | { readonly modelType: "xml"; readonly modelContent: string };

/** Evaluated for each request, so that a retry sends the host's current token. A failure: not configured. */
export type Endpoint = () => Result<{
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>> | undefined;
  /** "application/json" if absent. */
  readonly contentType?: string;
}>;

/** Gives `undefined` for an unexpected body. `ok` is whether the status was 2xx; `text` is the body, JSON or not. */
export type BodyReader<Value> = (body: unknown, ok: boolean, text: string) => Value | undefined;

/** Posts a model to a service. An answer that `read` doesn't accept is a failure, whatever its status. */
export async function postModel<Value>(
  endpoint: Endpoint,
  envelope: ModelEnvelope,
  read: BodyReader<Value>,
  signal: AbortSignal,
): Promise<Result<Value>> {
  const target = endpoint();
  if (!target.ok) return target;
  let response: Response;
  let text: string;
  try {
    const headers = new Headers(target.data.headers);
    headers.set("Content-Type", target.data.contentType ?? "application/json");
    const body = JSON.stringify(envelope);
    response = await fetch(target.data.url, { method: "POST", headers, body, signal });
    text = await response.text();
  } catch {
    return failure("The service can't be reached.");
  }
  const body = readJson(text);
  const value = read(body, response.ok, text);
  if (value !== undefined) return success(value);
  const reason = response.ok
    ? "The service's answer can't be read."
    : reasonIn(text) || `The service answered ${response.status}.`;
  return failure(readText(readRecord(body).message) || reason);
}

/** Some services refuse a model in plain text. A gateway's page isn't meant for the user. */
const reasonIn = (text: string): string =>
  readJson(text) === undefined && !text.trimStart().startsWith("<") ? text.trim() : "";

export interface XmlDocument {
  readonly text: string;
  readonly base64: string;
}

export const readXmlDocument: BodyReader<XmlDocument> = (body, ok) => {
  const base64 = readText(readRecord(body).modelContent);
  const text = ok && textFromBase64(base64);
  return text ? { text, base64 } : undefined;
};
