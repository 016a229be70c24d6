/*
 * Asks the publication service to turn a freshly stored file into a form that the viewer can show.
 * The request names where the service loads the content, where it puts the result, and a tag with
 * the object's id. Service addresses and the name of that tag come from the app's context.
 */
import type { ContentObject } from "#perspectives/content/objects";
import { appContext } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import type { StoredContent } from "./storage.ts";

interface PublishedDocument {
  object: ContentObject;
  /** Name of the file. */
  name: string;
  content: StoredContent;
}

/** Some types have another name than their files' ending. */
const formatOf = (name: string): string =>
  /\.msg$/i.test(name) ? "application/vnd.ms-outlook" : (name.split(".").at(-1) ?? "");

/** Has the publication service prepare a new document for viewing. The viewer finds the publication by the object's id. */
export async function requestPublication({ object, name, content }: PublishedDocument): Promise<void> {
  // Without a configured viewer_tag_name the tag is called "objectId".
  const { cssUrl, config } = appContext();
  const { blob_id, source } = content;
  // Source and target must fit each other, so they are chosen as a pair: content with a `source`
  // uses the v3 stream and an upload target, other content the v2 download and its renditions. The
  // object's own download_url, if it has one, takes precedence over this url, but the target stays
  // as chosen here.
  const [url, target] = source
    ? [`${cssUrl}/v3/files/${blob_id}/stream`, "css-v3://upload?authzPolicy=delegateToSource"]
    : [`${cssUrl}/v2/content/${blob_id}/download`, `${cssUrl}/v2/content/${blob_id}/renditions`];
  const data = {
    publicationVersion: "1.x",
    policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
    tags: [{ dev: "on-create", [config.library.viewer_tag_name || "objectId"]: object.id }],
    featureSettings: [
      {
        feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
        path: "/documents",
        value: [{ url: object.download_url || url, formatHint: formatOf(name), filenameHint: name }],
      },
      {
        feature: { namespace: "orvessa.publishing.execution", name: "SetPublishingTarget", version: "1.x" },
        path: "/publishingTarget",
        value: target,
      },
    ],
  };
  await request(serviceRequest("post", "/publication/api/v1/publications", { data }));
}
