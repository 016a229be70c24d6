import { readList, readRecord } from "#base/json";
import { appContext } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { type Publication, readPublication } from "./publication.ts";
import { contentAddress, publishingTarget, type StoredContent } from "./stored-content.ts";

const publicationsPath = "/publication/api/v1/publications";

/** Key of the tag by which a publication is found again: it holds the id of its object. */
const objectTag = (): string => appContext().config.library.viewer_tag_name || "objectId";

interface SourceDocument {
  /** The object of the content service that holds it; the address of its content is "" when it names none. */
  object: { id: string; download_url: string };
  /** Name of the file, whose ending tells its format. */
  name: string;
  content: StoredContent;
}

/** Some types have another name than their files' ending. */
const formatOf = (name: string): string =>
  /\.msg$/i.test(name) ? "application/vnd.ms-outlook" : (name.split(".").at(-1) ?? "");

/**
 * Has the publication service prepare a document for viewing: "on-create" for a new one, "on-demand" for one that somebody
 * wants to look at. The answer is null when the service refused.
 */
export async function createPublication(
  { object, name, content }: SourceDocument,
  mode: "on-create" | "on-demand",
): Promise<Publication | null> {
  const url = object.download_url || contentAddress(content);
  const data = {
    publicationVersion: "1.x",
    policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
    tags: [{ dev: mode, [objectTag()]: object.id }],
    featureSettings: [
      {
        feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
        path: "/documents",
        value: [{ url, formatHint: formatOf(name), filenameHint: name }],
      },
      {
        feature: { namespace: "orvessa.publishing.execution", name: "SetPublishingTarget", version: "1.x" },
        path: "/publishingTarget",
        value: publishingTarget(content),
      },
    ],
  };
  const isAction = mode === "on-demand";
  const answer = await request(serviceRequest("post", publicationsPath, { data, isAction }));
  return answer.message === undefined ? readPublication(answer.data) : null;
}

/** Policies whose publications can be viewed; others make exports. */
const viewerPolicies = ["ComparableCantrixView", "SimpleCantrixView"];

/** The publications of an object that can be viewed. */
export async function findPublications(objectId: string, signal: AbortSignal): Promise<Publication[]> {
  const path = `${publicationsPath}?contains(tags,${objectTag()}=${encodeURIComponent(objectId)})`;
  const { data } = await request(serviceRequest("get", path, { signal }));
  return readList(readRecord(readRecord(data)._embedded)["p:get_publications"])
    .map(readPublication)
    .filter(({ id, policy }) => id !== "" && viewerPolicies.includes(policy));
}

/** Milliseconds between two looks at a publication that isn't complete. */
const interval = 2_000;

/** Reads a publication with its page links, and again as long as the service works on it. `report` gets each state. */
export async function followPublication(
  id: string,
  report: (publication: Publication) => void,
  signal: AbortSignal,
): Promise<void> {
  const path = `${publicationsPath}/${encodeURIComponent(id)}?embed=page_links`;
  while (!signal.aborted) {
    const { data, message } = await request(serviceRequest("get", path, { signal }));
    if (message !== undefined || signal.aborted) return;
    const publication = readPublication(data);
    report(publication);
    if (["Complete", "Failed", ""].includes(publication.status)) return;
    await new Promise((resolve) => setTimeout(resolve, interval));
  }
}
