/*
 * Talks to the conversion and validation endpoints for process models. Both calls go through one
 * POST helper, and both tell success from failure by whether the answer has a message. Callers get
 * an outcome with either a value or a problem.
 */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { Conversion } from "#perspectives/process/models";
import { type Outcome, problemOf } from "#perspectives/process/services";
import { type ApiResult, request, serviceRequest } from "#shell/net";

export const conversionPath = "/workflow/v1/models/conversion";
export const validationPath = "/workflow/v1/models/validation";

/** Makes a model of a BPMN document. */
export async function convertDocument(document: File, signal: AbortSignal): Promise<Outcome<Conversion>> {
  const modelContent = await toBase64(document);
  const answer = await send(conversionPath, { modelType: "xml", modelContent }, signal);
  return answer.message === undefined
    ? { value: readConversion(readRecord(answer.data)) }
    : problemOf(answer);
}

/**
 * Name and description are joined only if both are there: "Ship" and "No mail server" give "Ship:
 * No mail server", while a warning without a name is just its description.
 */
const readConversion = ({ modelContent, warnings }: JsonRecord): Conversion => ({
  model: readRecord(modelContent),
  warnings: readList(warnings)
    .map(readRecord)
    .map(({ activityName, defaultDescription }) =>
      [readText(activityName), readText(defaultDescription)].filter(Boolean).join(": "),
    ),
});

/** What the service finds wrong with a model. */
export async function findIssues(modelContent: JsonRecord): Promise<Outcome<object[]>> {
  const answer = await send(validationPath, { modelType: "json", modelContent });
  // Only a list counts as a finding. Reading anything else as an empty list would make an
  // unchecked model look valid.
  if (answer.message === undefined)
    return Array.isArray(answer.data)
      ? { value: answer.data.map(readRecord) }
      : { problem: "The answer can't be read." };
  // Some services refuse a model that has problems.
  const failure = problemOf(answer);
  // With issues, the refusal becomes a value like any other finding. An empty or absent list
  // leaves it a problem, since it then says nothing about the model.
  return failure.issues?.length ? { value: failure.issues } : failure;
}

const send = (path: string, data: object, signal?: AbortSignal): Promise<ApiResult> =>
  request(serviceRequest("post", path, { data, signal, isAction: true }), { quiet: true });

/** What a file holds, whatever type the system gives it. */
const toBase64 = (file: File): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    // Cuts off the head of the data URL, which names the type, and keeps the base64 text after it.
    reader.onload = () => resolve(String(reader.result).split(";base64,")[1] ?? "");
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
