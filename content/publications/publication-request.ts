export const publicationsPath = "/publication/api/v1/publications";

interface PublicationSource {
  /** Download address of the document. */
  url: string;
  /** Name of the file, whose ending tells its format. */
  name: string;
  /** See `publishingTarget`. */
  target: string;
  tag: Record<string, string>;
}

/** The format is the file extension, except for mail messages. */
const formatOf = (name: string): string =>
  /\.msg$/i.test(name) ? "application/vnd.ms-outlook" : (name.split(".").at(-1) ?? "");

/** The body that asks the publication service to prepare a document for viewing. */
export const publicationRequest = ({ url, name, target, tag }: PublicationSource) => ({
  publicationVersion: "1.x",
  policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
  tags: [tag],
  featureSettings: [
    {
      feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
      path: "/documents",
      value: [{ url, formatHint: formatOf(name), filenameHint: name }],
    },
    {
      feature: { namespace: "orvessa.publishing.execution", name: "SetPublishingTarget", version: "1.x" },
      path: "/publishingTarget",
      value: target,
    },
  ],
});
