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

const sourcesSetting = (url: string, name: string) => ({
  feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
  path: "/documents",
  value: [{ url, formatHint: formatOf(name), filenameHint: name }],
});

/** The body that asks the publication service to prepare a document for viewing. */
export const publicationRequest = ({ url, name, target, tag }: PublicationSource) => ({
  publicationVersion: "1.x",
  policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
  tags: [tag],
  featureSettings: [
    sourcesSetting(url, name),
    {
      feature: { namespace: "orvessa.publishing.execution", name: "SetPublishingTarget", version: "1.x" },
      path: "/publishingTarget",
      value: target,
    },
  ],
});

/** The name of an export's artifact, which is also the extension of its file. */
export type ExportFormat = "pdf" | "tif";

/** The value of `cantrixView` in the first tag of an export. */
export const exportTags: Record<ExportFormat, string> = { pdf: "pdfExport", tif: "tiffExport" };

export interface ExportSource extends Pick<PublicationSource, "url" | "name"> {
  format: ExportFormat;
  /** The pages with what is done to each. Without them all are exported as they are. */
  pages?: object[];
  /** Further tags. */
  tags?: Record<string, string>[];
}

/** The body that asks the publication service to convert a document. */
export const exportRequest = ({ url, name, format, pages, tags = [] }: ExportSource) => ({
  publicationVersion: "1.x",
  policy: { namespace: "orvessa.publishing.policies", name: "CantrixExport", version: "1.x" },
  tags: [{ cantrixView: exportTags[format] }, ...tags],
  featureSettings: [
    sourcesSetting(url, name),
    ...(pages
      ? [
          {
            feature: { namespace: "orvessa.publishing.export", name: "ExportPages" },
            path: "/pages",
            value: pages,
          },
        ]
      : []),
  ],
});
