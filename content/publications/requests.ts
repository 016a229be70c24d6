import { readList, readRecord } from "#base/json";
import { dataOr, type Result, success } from "#base/result";
import { appContext, notify } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { type Publication, readPublication } from "./publication.ts";
import { publicationRequest, publicationsPath } from "./publication-request.ts";
import { contentAddress, publishingTarget, type StoredContent } from "./stored-content.ts";

/** Key of the tag by which a publication is found again: it holds the id of its object. */
const objectTag = (): string => appContext().config.library.viewer_tag_name || "objectId";

interface SourceDocument {
  /** The object of the content service that holds it; the address of its content is "" when it names none. */
  object: { id: string; download_url: string };
  /** Name of the file, whose ending tells its format. */
  name: string;
  content: StoredContent;
}

const expectPublication = expectJson((body) => (body.id ? readPublication(body) : null));

/**
 * Requests a publication for viewing: "on-create" for a new document, "on-demand" at the user's request. Null after a
 * failure.
 */
export async function createPublication(
  { object, name, content }: SourceDocument,
  mode: "on-create" | "on-demand",
): Promise<Publication | null> {
  const url = object.download_url || contentAddress(content);
  const tag = { dev: mode, [objectTag()]: object.id };
  const data = publicationRequest({ url, name, target: publishingTarget(content), tag });
  const isAction = mode === "on-demand";
  const result = await request(
    serviceRequest("post", publicationsPath, { data, isAction }),
    expectPublication,
    { quiet: true },
  );
  if (!result.ok) notify("error", `${name} could not be published for viewing.|${result.reason}`);
  return dataOr(result, null);
}

/** Policies whose publications can be viewed; others make exports. */
const viewerPolicies = ["ComparableCantrixView", "SimpleCantrixView"];

/** The viewable publication of an object, with its page links; null if there is none. The caller reports a failure. */
export async function findPublication(
  objectId: string,
  signal: AbortSignal,
): Promise<Result<Publication | null>> {
  const path = `${publicationsPath}?contains(tags,${objectTag()}=${encodeURIComponent(objectId)})`;
  const expected = expectJson(({ _embedded }) =>
    readList(readRecord(_embedded)["p:get_publications"]).map(readPublication),
  );
  const list = await request(serviceRequest("get", path, { signal }), expected, { quiet: true });
  if (!list.ok) return list;
  const found = list.data.find(({ id, policy }) => id !== "" && viewerPolicies.includes(policy));
  return found ? fetchPublication(found.id, signal) : success(null);
}

/** Reads a publication with its page links, which lists omit. The caller reports a failure. */
export function fetchPublication(id: string, signal: AbortSignal): Promise<Result<Publication>> {
  const path = `${publicationsPath}/${encodeURIComponent(id)}?embed=page_links`;
  return request(serviceRequest("get", path, { signal }), expectPublication, { quiet: true });
}
