import { readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { appContext } from "#shell/context";
import {
  type ApiFailure,
  expectAnything,
  expectJson,
  type Method,
  request,
  serviceRequest,
} from "#shell/net";
import { markupsPath, markupsQuery, readMarkupError, readMarkups, saveMutation } from "./markup-messages.ts";
import type { Publication } from "./publication.ts";
import { publicationsPath } from "./publication-request.ts";
import { fetchPublication, queryPublications } from "./requests.ts";
import { blobIdOf } from "./stored-content.ts";

/** A prepared call that cleans up after a publication. */
export interface ApiCallStep {
  method: string;
  url: string;
  payload?: unknown;
  /** What it deletes. */
  label?: string;
  /** None before it ran. */
  status?: "done" | "error";
  /** The answer of a call that failed. */
  err?: ApiFailure;
}

/**
 * The calls that delete a publication with its markups and its stored files. The publication comes last, so that what
 * a failure leaves behind can be found again.
 * @param markupId the source of its markups; the publication's id by default
 */
export async function prepareCleanUp(
  { id, artifacts }: Publication,
  markupId: string,
  blobCss: "v2" | "v3",
  signal: AbortSignal,
): Promise<Result<ApiCallStep[]>> {
  const query = serviceRequest("post", markupsPath, { data: markupsQuery(markupId || id), signal });
  const answer = await request(query, expectJson(readRecord), { quiet: true });
  if (!answer.ok) return answer;
  const problem = readMarkupError(answer.data);
  if (problem !== undefined) return failure(problem);
  const markups = readMarkups(answer.data).map((markup) => ({ ...markup, deleted: true }));
  const ofMarkups = { label: `Markups (${markups.length})`, method: "POST", url: markupsPath };
  const storage = appContext().cssUrl + (blobCss === "v3" ? "/v3/files" : "/v2/content");
  const ofFiles = (artifacts ?? []).flatMap(({ name, file }) =>
    (file?.links ?? []).flatMap((link) =>
      link.id
        ? {
            label: `Stored file of ${name}`,
            method: "DELETE",
            url: `${storage}/${encodeURIComponent(link.id)}`,
          }
        : [],
    ),
  );
  return success([
    ...(markups.length > 0 ? [{ ...ofMarkups, payload: saveMutation(markups) }] : []),
    ...ofFiles,
    { label: `Publication ${id}`, method: "DELETE", url: `${publicationsPath}/${encodeURIComponent(id)}` },
  ]);
}

/** Sends the call of a step and returns the step with its status. */
export async function runCleanUpStep(step: ApiCallStep): Promise<ApiCallStep> {
  const method = step.method.toLowerCase() as Method;
  const data = method === "post" ? step.payload : undefined;
  const call = serviceRequest(method, step.url, { data, isAction: true });
  const result = await request(call, expectAnything, { quiet: true });
  // An earlier attempt whose answer was lost has deleted it.
  if (step.err && method === "delete" && result.status === 404)
    return { ...step, status: "done", err: undefined };
  if (!result.ok) return { ...step, status: "error", err: result };
  const reason = readMarkupError(readRecord(result.data));
  if (reason === undefined) return { ...step, status: "done", err: undefined };
  return { ...step, status: "error", err: { ...result, ok: false, reason, message: reason } };
}

/** The calls that delete what was published of objects, which outlives them. */
export async function prepareCleanUpOf(
  objects: { id: string; download_url: string }[],
  signal: AbortSignal,
): Promise<Result<ApiCallStep[]>> {
  const { config, cssVersion } = appContext();
  const steps: ApiCallStep[] = [];
  for (const { id, download_url } of objects) {
    const found = await queryPublications(id, { signal });
    if (!found.ok) return found;
    const markupIds: Record<string, string> = { objectId: id, blobId: blobIdOf(download_url) };
    const markupId = markupIds[config.library.viewer_markup_id] ?? "";
    for (const listed of found.data) {
      const whole = await fetchPublication(listed.id, { signal });
      if (!whole.ok) return whole;
      const ofOne = await prepareCleanUp(
        whole.data,
        markupId,
        /\/v2\/content\//.test(download_url) ? "v2" : cssVersion,
        signal,
      );
      if (!ofOne.ok) return ofOne;
      steps.push(...ofOne.data);
    }
  }
  return success(steps);
}
