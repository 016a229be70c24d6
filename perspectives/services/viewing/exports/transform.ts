/*
 * Finds the files that can be converted for a document, and converts a chosen one into a download.
 * The search combines the object's own content with the sources of publications related to it, and
 * only a failure to list the renditions makes it fail. The conversion exports the file, picks the
 * artifact of the wanted format and hands it to `downloadExport`, which also deletes the service's
 * copy.
 */
import { dataOr, type Result, success } from "#base/result";
import type { ContentObject } from "#content/objects";
import {
  type ExportFormat,
  exportPublication,
  fetchPublication,
  findArtifactFile,
  queryPublications,
} from "#content/publications";
import { listRenditions } from "#content/renditions";
import { findViewerRendition, readViewerRendition } from "../publication/viewer-data.ts";
import { exportedName } from "./export-names.ts";
import { downloadExport } from "./export-results.ts";

export interface TransformSource {
  /** The address of the file. */
  id: string;
  name: string;
}

/** What can be transformed: the object's content, and the files that its viewer data names if they are others. */
export async function findSources(
  object: ContentObject,
  signal: AbortSignal,
): Promise<Result<TransformSource[]>> {
  // Neither request needs the other's answer, so they run together.
  const [renditions, publications] = await Promise.all([
    listRenditions(object, signal),
    queryPublications(object.id, { signal, isAction: true }),
  ]);
  if (!renditions.ok) return renditions;
  const sources = [{ id: object.download_url, name: "Content of the document" }];
  const viewerRendition = findViewerRendition(renditions.data);
  const id = viewerRendition && (await readViewerRendition(viewerRendition, signal));
  // A viewer rendition that can't be read costs only its own entry; the other sources are still
  // offered.
  if (id && !id.ok) console.log("Not a valid JSON", id.reason);
  const kept = id?.ok ? await fetchPublication(id.data, { signal }) : undefined;
  if (kept?.ok) sources.push({ id: kept.data.source.url, name: "CMS Viewer Rendition" });
  const found = dataOr(publications, []);
  // With several publications it would be unclear which one belongs to the document, so none is
  // offered.
  if (found[0] && found.length === 1)
    sources.push({ id: found[0].source.url, name: "Source of its publication" });
  else if (publications.ok)
    console.log(`Publication service returned ${found.length} results, expected exactly 1.`);
  // Drops blank addresses and repeats. The first entry of an address stays, so a publication made
  // from the content itself appears only as "Content of the document".
  return success(
    sources.filter(({ id }, index) => id !== "" && sources.findIndex((other) => other.id === id) === index),
  );
}

/** Converts a file and saves the result on the user's disk. Resolves with the name that it got. */
export async function transformDocument(
  source: { url: string; name: string; format: ExportFormat },
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<Result<string>> {
  const { name, format } = source;
  const exported = await exportPublication(source, signal);
  if (!exported.ok) return exported;
  const file = findArtifactFile(exported.data, format);
  if (!file.ok) return file;
  // The service's name goes first. Otherwise "report.docx" as pdf becomes "report.pdf", while a
  // name without a dot is kept.
  const nameOf = (sent: string) => sent || exportedName(name, format, "download");
  return downloadExport(exported.data, file.data, nameOf, { signal, onProgress });
}
