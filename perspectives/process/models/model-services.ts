/*
 * Sends documents and models to service endpoints whose paths the caller gives, and turns the
 * answers into results. Converting and checking share one POST helper and differ in the answer
 * they expect. A conversion hands its result back to the caller, whereas a check reports for
 * itself, by a notification or through showIssues.
 */
import { fileToBase64 } from "#base/file";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { validationErrorsOf } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { type Expected, expectData, expectJson, request, serviceRequest } from "#shell/net";
import type { Conversion } from "#shell/widgets";
import type { ModelKind } from "./model-kind.ts";

/** Makes a model of a document that other tools write. */
export async function convertDocument(
  conversionPath: string,
  document: File,
  signal: AbortSignal,
): Promise<Result<Conversion>> {
  const modelContent = await fileToBase64(document);
  // Only undefined counts as unreadable; an empty text would pass and be sent.
  if (modelContent === undefined) return failure(`${document.name} can't be read.`);
  return send(conversionPath, { modelType: "xml", modelContent }, expectModel, signal);
}

/**
 * A warning for "Pay" with the description "No form" reads "Pay: No form". If one of the two is
 * empty it is filtered out first, so that no stray colon is left.
 */
const readConversion = ({ modelContent, warnings }: JsonRecord): Conversion => ({
  model: readRecord(modelContent),
  warnings: readList(warnings)
    .map(readRecord)
    .map(({ activityName, defaultDescription }) =>
      [readText(activityName), readText(defaultDescription)].filter(Boolean).join(": "),
    ),
});

/** Validates a model and shows the result. */
export async function checkModel(
  validationPath: string,
  model: JsonRecord,
  showIssues: (issues: object[]) => void,
): Promise<void> {
  const found = await findIssues(validationPath, model);
  if (!found.ok) notify("error", `The model could not be checked.|${found.reason}`);
  else if (found.data.length > 0) showIssues(found.data);
  else notify("success", "Model is valid");
}

async function findIssues(validationPath: string, modelContent: JsonRecord): Promise<Result<object[]>> {
  const answer = await send(validationPath, { modelType: "json", modelContent }, expectData(200, 204));
  const issues = validationErrorsOf(answer);
  // A refusal that lists issues is a success here, because the issues are what was asked for. Only
  // a failure without any is passed on, so checkModel never calls such a model valid.
  return answer.ok || issues.length > 0 ? success(issues) : answer;
}

/**
 * Null instead of a conversion when the body has no model, so that an empty record isn't taken for
 * one.
 */
const expectModel = expectJson((body) => (body.modelContent ? readConversion(body) : null));

const send = <Data>(path: string, data: object, expected: Expected<Data>, signal?: AbortSignal) =>
  request(serviceRequest("post", path, { data, signal, isAction: true }), expected, { quiet: true });

/** A model from a file or the clipboard, fitted to what is stored here. */
export const adoptModel = async (kind: ModelKind, model: JsonRecord): Promise<Result<Conversion>> =>
  (await kind.adopt?.(model)) ?? success({ model, warnings: [] });
