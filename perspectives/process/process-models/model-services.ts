import { type JsonRecord, readRecord } from "#base/json";
import type { Outcome } from "#perspectives/process/models";
import { notify } from "#shell/context";
import { failureReason, request, serviceRequest } from "#shell/net";

export const conversionPath = "/workflow/v1/models/conversion";
export const validationPath = "/workflow/v1/models/validation";

/** Makes a model of a BPMN document. */
export async function convertDocument(document: File, signal: AbortSignal): Promise<Outcome<JsonRecord>> {
  const data = { modelType: "xml", modelContent: await toBase64(document) };
  const answer = await request(serviceRequest("post", conversionPath, { data, signal, isAction: true }), {
    quiet: true,
  });
  return answer.message === undefined
    ? { value: readRecord(readRecord(answer.data).modelContent) }
    : { problem: failureReason(answer).replaceAll("|", " ") };
}

/** What the service finds wrong with a model; null when it can't say, for a reason in the notification bar. */
export async function findIssues(modelContent: JsonRecord): Promise<object[] | null> {
  const data = { modelType: "json", modelContent };
  const answer = await request(serviceRequest("post", validationPath, { data, isAction: true }));
  if (Array.isArray(answer.data)) return answer.data.map(readRecord);
  // Some services refuse a model that has problems.
  const { validationErrors } = readRecord(answer.data);
  if (Array.isArray(validationErrors) && validationErrors.length > 0) return validationErrors.map(readRecord);
  if (answer.message === undefined)
    notify("error", "The model could not be checked.|The answer can't be read.");
  return null;
}

/** What a file holds, whatever type the system gives it. */
const toBase64 = (file: File): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(";base64,")[1] ?? "");
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
