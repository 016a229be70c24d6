/*
 * Asks the host's services to validate a model or to convert it between JSON and XML. Each
 * question goes to the configured URL, or to the usual path if that is missing or empty, and
 * brings a reader that takes its value out of the parsed answer. A reader that returns `undefined`
 * rejects the answer, and `post` then words the problem. A failed request thus resolves to a
 * `problem` instead of rejecting, so callers test that first.
 */
import { readRecord, readText } from "#base/json";
import type { DiagramJson } from "#diagram/shapes";
import type { Endpoints } from "../modeler-config.ts";
import { textFromBase64 } from "./base64.ts";
import { usualPaths } from "./service-paths.ts";
import { type Issue, readIssues } from "./validation-issue.ts";

/** A model, or a document as the Base64 form of its bytes. */
export type ModelEnvelope =
  | { readonly modelType: "json"; readonly modelContent: DiagramJson }
  | { readonly modelType: "xml"; readonly modelContent: string };

/** What a service has found out, or why it hasn't. */
export type Outcome<Value> =
  { readonly value: Value; readonly problem?: undefined } | { readonly problem: string };

/** A question to one of the host's services. */
export type Service<Question, Value> = (
  endpoints: Endpoints,
  question: Question,
  signal: AbortSignal,
) => Promise<Outcome<Value>>;

export const validate: Service<ModelEnvelope, readonly Issue[]> = (endpoints, envelope, signal) =>
  post(
    endpoints.validateProcessModel || usualPaths().validation,
    endpoints,
    envelope,
    signal,
    (body, isFine) => {
      // An empty array with a 2xx status is a real answer, "no problems", and passes the
      // `undefined` test in `post`.
      if (isFine && Array.isArray(body)) return readIssues(body);
      // Some services refuse a model that has problems.
      const issues = readIssues(readRecord(body).validationErrors);
      // An empty list proves nothing here, since an error body without `validationErrors` has no
      // issues either. Status 400 with two errors gives a value of two issues; status 500 with
      // none becomes a problem.
      return issues.length > 0 ? issues : undefined;
    },
  );

export interface XmlDocument {
  readonly text: string;
  readonly base64: string;
}

export const convertToXml: Service<DiagramJson, XmlDocument> = (endpoints, modelContent, signal) => {
  const url = endpoints.convertJsonToBPMNXml || usualPaths().conversion;
  return post(url, endpoints, { modelType: "json", modelContent }, signal, (body) => {
    const base64 = readText(readRecord(body).modelContent);
    // Empty text counts as no answer, so the caller gets a problem and not a blank document.
    const text = textFromBase64(base64);
    return text ? { text, base64 } : undefined;
  });
};

export const convertFromXml: Service<string, unknown> = (endpoints, modelContent, signal) => {
  const url = endpoints.importProcessModelXml || usualPaths().conversion;
  return post(url, endpoints, { modelType: "xml", modelContent }, signal, (body) => {
    // Some services answer with the bare model.
    const model = readRecord(readRecord(body).modelContent ?? body);
    // A record such as `{ message }` is no model, even with status 200. Refusing it lets `post`
    // show that message.
    return "childShapes" in model ? model : undefined;
  });
};

async function post<Value>(
  url: string,
  { headers }: Endpoints,
  envelope: ModelEnvelope,
  signal: AbortSignal,
  read: (body: unknown, isFine: boolean) => Value | undefined,
): Promise<Outcome<Value>> {
  let response: Response;
  try {
    const allHeaders = new Headers(headers);
    // Set after the host's headers, so it replaces a Content-Type among them, whatever its letter
    // case.
    allHeaders.set("Content-Type", "application/json");
    response = await fetch(url, {
      method: "POST",
      headers: allHeaders,
      body: JSON.stringify(envelope),
      signal,
    });
  } catch {
    // An aborted request ends here too, so a caller that aborts has to check its signal, as
    // `useAnswer` does.
    return { problem: "The service can't be reached." };
  }
  // A body that isn't JSON becomes `undefined`, so the reader still runs and the status picks the
  // reason.
  const body: unknown = await response.json().catch(() => undefined);
  const value = read(body, response.ok);
  if (value !== undefined) return { value };
  const reason = response.ok
    ? "The service gave no answer that can be read."
    : `The service answered ${response.status}.`;
  return { problem: readText(readRecord(body).message) || reason };
}
