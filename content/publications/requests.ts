import { type JsonRecord, readCount, readList, readRecord } from "#base/json";
import { dataOr, failure, type Result, success } from "#base/result";
import { appContext, notify } from "#shell/context";
import { type ApiResult, createOnce, expectJson, loadList, request, serviceRequest } from "#shell/net";
import { isPublishing, type Publication, readPublication } from "./publication.ts";
import {
  type ExportSource,
  exportRequest,
  publicationRequest,
  publicationsPath,
} from "./publication-request.ts";
import { contentAddress, publishingTarget, type StoredContent } from "./stored-content.ts";

/** Key of the tag by which a publication is found again: it holds the id of its object. */
const objectTag = (): string => appContext().config.library.viewer_tag_name || "objectId";

const queryPath = (objectId: string): string =>
  `${publicationsPath}?contains(tags,${objectTag()}=${encodeURIComponent(objectId)})`;

interface SourceDocument {
  /** The object of the content service that holds it; the address of its content is "" when it names none. */
  object: { id: string; download_url: string };
  /** Name of the file, whose ending tells its format. */
  name: string;
  content: StoredContent;
  /** Tags the publication as one that the library keeps no record of. */
  isTemporary?: boolean;
}

const expectPublication = expectJson((body) => (body.id ? readPublication(body) : null));

type Occasion = "on-create" | "on-demand";

/**
 * Requests a publication for viewing: "on-create" for a new document, "on-demand" at the user's request. The caller
 * reports a failure. A second one would have to be chosen from at each viewing, so a lost answer is looked up.
 */
export function requestPublication({ object, name, content, isTemporary }: SourceDocument, mode: Occasion) {
  const url = object.download_url || contentAddress(content);
  const tag = { dev: mode, [objectTag()]: object.id, ...(isTemporary && { temporary: "true" }) };
  const data = publicationRequest({ url, name, target: publishingTarget(content), tag });
  return createOnce({
    request: serviceRequest("post", publicationsPath, { data, isAction: mode === "on-demand" }),
    expected: expectPublication,
    // One that somebody else has asked for meanwhile shows the same, but a temporary one is soon deleted.
    lookup: {
      load: loadList(queryPath(object.id), expectJson(readRows)),
      madeAt: "created",
      madeBy: null,
      sent: {},
      read: (row) =>
        readList(row.tags).some((one) => readRecord(one).temporary) === Boolean(isTemporary)
          ? readPublication(row)
          : null,
    },
    quiet: true,
  });
}

/** The same with a notification of a failure, after which it gives null. */
export async function createPublication(source: SourceDocument, mode: Occasion): Promise<Publication | null> {
  const result = await requestPublication(source, mode);
  if (!result.ok) notify("error", `${source.name} could not be published for viewing.|${result.reason}`);
  return dataOr(result, null);
}

/** Converts a document, and resolves when the export is complete or has failed. The caller reports a failure. */
export async function exportPublication(
  source: ExportSource,
  signal: AbortSignal,
): Promise<Result<Publication>> {
  const call = serviceRequest("post", publicationsPath, {
    data: exportRequest(source),
    isAction: true,
    signal,
  });
  const created = await request(call, expectPublication, { quiet: true });
  return created.ok ? followPublication(created.data.id, signal) : created;
}

const readRows = ({ _embedded }: JsonRecord) =>
  readList(readRecord(_embedded)["p:get_publications"]).map(readRecord);

const readPublications = (body: JsonRecord) => ({
  rows: readRows(body).map(readPublication),
  total: readCount(body.total) ?? 0,
});

/** One page of all publications. The caller reports a failure. */
export const listPublications = (offset: number, count: number, signal: AbortSignal) =>
  request(
    serviceRequest("get", `${publicationsPath}?offset=${offset}&count=${count}`, { signal }),
    expectJson(readPublications),
    { quiet: true },
  );

/** Policies whose publications can be viewed; others make exports. */
const viewerPolicies = ["ComparableCantrixView", "SimpleCantrixView"];

export const isViewable = ({ id, policy }: Publication): boolean =>
  id !== "" && viewerPolicies.includes(policy);

interface ReadOptions {
  signal?: AbortSignal;
  isAction?: boolean;
}

/** The viewable publications of an object, without their page links. The caller reports a failure. */
export function queryPublications(objectId: string, options: ReadOptions): Promise<ApiResult<Publication[]>> {
  const expected = expectJson((body) => readPublications(body).rows.filter(isViewable));
  return request(serviceRequest("get", queryPath(objectId), options), expected, { quiet: true });
}

/** The viewable publication of an object, with its page links; null if there is none. The caller reports a failure. */
export async function findPublication(
  objectId: string,
  signal: AbortSignal,
): Promise<Result<Publication | null>> {
  const list = await queryPublications(objectId, { signal });
  if (!list.ok) return list;
  const [found] = list.data;
  return found ? fetchPublication(found.id, { signal }) : success(null);
}

/** Reads a publication with its page links, which lists omit. The caller reports a failure. */
export function fetchPublication(id: string, options: ReadOptions): Promise<ApiResult<Publication>> {
  const path = `${publicationsPath}/${encodeURIComponent(id)}?embed=page_links`;
  return request(serviceRequest("get", path, options), expectPublication, { quiet: true });
}

/** Milliseconds between two reads, which double from the first to the longest, and of all waiting. */
const polling = { first: 125, longest: 2_000, limit: 600_000 };

/** Reads a publication until the service has finished it. A failed read, the signal and ten minutes end that too. */
export async function followPublication(id: string, signal: AbortSignal): Promise<Result<Publication>> {
  const deadline = Date.now() + polling.limit;
  for (let reads = 0; Date.now() < deadline && !signal.aborted; reads++) {
    const read = await fetchPublication(id, { signal, isAction: true });
    if (!read.ok || !isPublishing(read.data)) return read;
    const interval = Math.min(polling.first * 2 ** reads, polling.longest);
    await new Promise((resolve) => setTimeout(resolve, interval));
  }
  return failure(`The publication ${id} isn't finished yet. Try again later.`);
}
