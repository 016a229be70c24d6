/*
 * Shapes a stored publication into the JSON that callers get. The status is worked out from the
 * clock at each call, and artifacts are added only once it is Complete. An export yields one
 * artifact that points to its stored result, while a viewed document yields its page sizes and one
 * URL template per kind of page content.
 */
import { POINTS_PER_INCH } from "#sandbox/documents";
import { downloadPath, type Files, storageOrigin } from "#sandbox/services/storage";
import { readExportRequest } from "./export.ts";
import { type Publication, type PublishedDocument, statusOf } from "./publication.ts";

export const PUBLICATIONS = "/publication/api/v1/publications";

const PAGED_ARTIFACTS = { thumbnails: "image/jpeg", pages: "image/svg+xml", text: "application/json" };

/** A publication as the service shows it. Artifacts are there once it is complete. */
export function publicationView(files: Files, publication: Publication, origin: string, withLinks: boolean) {
  // Taken out so that the spread below doesn't show them: the error reappears under errors, and
  // the document only as artifacts.
  const { document, error, contractId, ...shown } = publication;
  const status = statusOf(publication);
  const address = `${origin}${PUBLICATIONS}/${publication.id}`;
  return {
    ...shown,
    status,
    errors: status === "Failed" ? [{ message: error }] : [],
    warnings: readExportRequest(publication)?.warnings.map((message) => ({ message })) ?? [],
    _links: { self: { href: address } },
    ...(status === "Complete" &&
      document && {
        _embedded: { "pa:get_publication_artifacts": artifacts(files, document, address, origin, withLinks) },
      }),
  };
}

function artifacts(
  files: Files,
  document: PublishedDocument,
  address: string,
  origin: string,
  withLinks: boolean,
) {
  if (document.export) {
    const { format, fileId } = document.export;
    // The id stays a placeholder in the template, and contentLinks supplies its value. The
    // fallback applies when the stored file is gone.
    const path = downloadPath("{id}", files.get(fileId)?.generation ?? "v3");
    const content = { urlTemplate: storageOrigin(origin) + path, contentLinks: [{ id: fileId }] };
    return [
      artifact(format, false, {
        paged: false,
        acceptHint: format === "pdf" ? "application/pdf" : "image/tiff",
        ...content,
      }),
    ];
  }
  const { pages } = document;
  const docInfo = { pageCount: pages.length, unitsPerInch: POINTS_PER_INCH, pages };
  // Pages count from 0 and are strings: two pages give "0" and "1".
  const links = pages.map((_, page) => ({ page: String(page) }));
  return [
    artifact("docInfo", false, { paged: false, acceptHint: "application/json", content: docInfo }),
    ...Object.entries(PAGED_ARTIFACTS).map(([name, acceptHint]) => {
      // {page} is literal text here, for the caller to replace with a page number.
      const urlTemplate = `${address}/${name}/{page}`;
      return artifact(name, true, {
        paged: true,
        acceptHint,
        urlTemplate,
        _embedded: { urlTemplate, ...(withLinks && { "urn:quennel:page_links": links }) },
      });
    }),
  ];
}

function artifact(name: string, paged: boolean, content: { acceptHint: string; [field: string]: unknown }) {
  return {
    name,
    types: [content.acceptHint],
    available: true,
    paged,
    _embedded: { "ac:get_artifact_content": content },
  };
}
