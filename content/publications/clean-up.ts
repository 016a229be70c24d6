import { type JsonRecord, readList, readRecord } from "#base/json";
import { allOf, failure, mapResult, type Result } from "#base/result";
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
import { isViewable } from "./requests.ts";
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

/** The source of an object's markups that the configuration asks for; "" leaves it to the viewer. */
export function markupIdOf({ id, download_url }: { id: string; download_url: string }): string {
  const ids: Record<string, string> = { objectId: id, blobId: blobIdOf(download_url) };
  return ids[appContext().config.library.viewer_markup_id] ?? "";
}

/**
 * The calls that delete a publication with its markups and its stored files. The publication comes last, so that what
 * a failure leaves behind can be found again. The file of an export stays: a document may have been saved from it.
 * @param markupId a source of its markups besides its own id, or ""
 * @param blobCss the storage's generation; by default that of the published document
 */
export async function prepareCleanUp(
  publication: Publication,
  markupId: string,
  signal?: AbortSignal,
  blobCss?: "v2" | "v3",
): Promise<Result<ApiCallStep[]>> {
  const { id, artifacts, source } = publication;
  const storage = storedFilesPath(blobCss ?? (source.url.includes("/v2/content/") ? "v2" : "v3"));
  const ofFiles = ((isViewable(publication) && artifacts) || []).flatMap(({ name, file }) =>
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
  const ofMarkups = await prepareMarkupDeletion([id, markupId], signal);
  return mapResult(ofMarkups, (steps) => [
    ...steps,
    ...ofFiles,
    { label: `Publication ${id}`, method: "DELETE", url: publicationPath(id) },
  ]);
}

export const publicationPath = (id: string): string => `${publicationsPath}/${encodeURIComponent(id)}`;

export const storedFilesPath = (generation: "v2" | "v3"): string =>
  appContext().cssUrl + (generation === "v3" ? "/v3/files" : "/v2/content");

/** The call that deletes all markups of some sources; none if there are no markups. Empty sources don't count. */
export async function prepareMarkupDeletion(
  sources: string[],
  signal?: AbortSignal,
): Promise<Result<ApiCallStep[]>> {
  const read = async (source: string): Promise<Result<JsonRecord[]>> => {
    const query = serviceRequest("post", markupsPath, { data: markupsQuery(source), signal });
    const answer = await request(query, expectJson(readRecord), { quiet: true });
    const problem = answer.ok ? readMarkupError(answer.data) : undefined;
    return problem === undefined ? mapResult(answer, readMarkups) : failure(problem);
  };
  const found = await Promise.all([...new Set(sources)].filter(Boolean).map(read));
  return mapResult(allOf(found), (lists) => {
    const markups = lists.flat().map(erased);
    if (markups.length === 0) return [];
    const label = `Markups (${markups.length})`;
    return [{ label, method: "POST", url: markupsPath, payload: saveMutation(markups) }];
  });
}

const written = ["title", "comment", "text", "hyperlink", "dataImage"];

/** The service keeps deleted markups, and gives them to whoever asks. So what was written goes first. */
const erased = (markup: JsonRecord): JsonRecord => ({
  ...markup,
  ...Object.fromEntries(written.filter((name) => markup[name]).map((name) => [name, ""])),
  ...(markup.markups ? { markups: readList(markup.markups).map(readRecord).map(erased) } : {}),
  deleted: true,
});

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
