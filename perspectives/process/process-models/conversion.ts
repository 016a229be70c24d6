/*
 * Posts a BPMN document as base64 text to the conversion endpoint and gives either the model or
 * the reason for the refusal. Of the answer only modelContent is used.
 */
import { type JsonRecord, readRecord } from "#base/json";
import type { Outcome } from "#perspectives/process/models";
import { failureReason, request, serviceRequest } from "#shell/net";

export const conversionPath = "/workflow/v1/models/conversion";

/** Makes a model of a BPMN document. */
export async function convertDocument(document: File, signal: AbortSignal): Promise<Outcome<JsonRecord>> {
  const data = { modelType: "xml", modelContent: await toBase64(document) };
  const answer = await request(serviceRequest("post", conversionPath, { data, signal, isAction: true }), {
    quiet: true,
  });
  // An answer with a message is a failure. The bars in its reason become spaces, so "Refused|No
  // start" reads "Refused No start".
  return answer.message === undefined
    ? { value: readRecord(readRecord(answer.data).modelContent) }
    : { problem: failureReason(answer).replaceAll("|", " ") };
}

/** What a file holds, whatever type the system gives it. */
const toBase64 = (file: File): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    // A data URL names the type first, and the content follows ";base64,". A result without that
    // marker gives the empty text.
    reader.onload = () => resolve(String(reader.result).split(";base64,")[1] ?? "");
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
