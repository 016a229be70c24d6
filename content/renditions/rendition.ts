import { readName, readNumber, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import {
  type ContentObject,
  createContent,
  loadCollection,
  loadPages,
  objectPath,
  readAllRows,
  readTraits,
  type Traits,
} from "#content/objects";
import { contentAddress, type StoredContent } from "#content/publications";
import { expectJson } from "#shell/net";
import type { HeadCell } from "#shell/widgets";

/** A rendition of a file. Member names are the service's, since columns and filters use them. */
export interface Rendition extends StoredContent {
  id: string;
  name: string;
  mime_type: string;
  /** "primary" is the document itself. */
  rendition_type: string;
  content_size: number | null;
  traits: Traits;
}

function readRendition(row: unknown): Rendition | null {
  const rendition = readRecord(row);
  const id = readText(rendition.id);
  if (id === "") return null;
  return {
    id,
    name: readName(rendition.name),
    blob_id: readText(rendition.blob_id),
    source: rendition.source === "FILE_ID" ? "FILE_ID" : undefined,
    mime_type: readText(rendition.mime_type),
    rendition_type: readText(rendition.rendition_type),
    content_size: readNumber(rendition.content_size),
    traits: readTraits(rendition.traits),
  };
}

const renditionsPath = (object: ContentObject): string => `${objectPath(object)}/contents`;

export const renditionPath = (object: ContentObject, { id }: Rendition): string =>
  `${renditionsPath(object)}/${encodeURIComponent(id)}`;

/** Adds stored content to a file as a rendition. */
export async function addRendition(
  object: ContentObject,
  rendition: StoredContent & Pick<Rendition, "name" | "rendition_type">,
): Promise<boolean> {
  const path = renditionsPath(object);
  const result = await createContent({
    path,
    data: { ...rendition },
    expected: expectJson(readRendition),
    lookup: {
      load: loadCollection(`${path}?page=1&items-per-page=1000`),
      madeAt: null,
      madeBy: null,
      // Content is stored once for each rendition.
      sent: { blob_id: rendition.blob_id },
      read: (row) => (row.blob_id === rendition.blob_id ? readRendition(row) : null),
    },
  });
  return result.ok;
}

/** Loads the pages of the renditions of a file. */
export const loadRenditions = (object: ContentObject, headCells: readonly HeadCell<Rendition>[]) =>
  loadPages(renditionsPath(object), headCells, readRendition);

/** All renditions of a file of any type. The caller reports a failure. */
export const listRenditions = ({ id }: ContentObject, signal: AbortSignal): Promise<Result<Rendition[]>> =>
  readAllRows(`${objectPath({ category: "file", type: "cms_file", id })}/contents`, readRendition, signal);

/** Records of the viewer are JSON under a media type of their own. */
export const viewerRecord = "application/vnd.quennel+json";

/** What a rendition is called on the user's disk. */
export const fileName = ({ name, mime_type }: Rendition): string =>
  mime_type === viewerRecord ? `${name}.json` : name;

/** The download address. Generation v2 would otherwise run a slow virus scan. */
export const downloadAddress = (rendition: Rendition): string =>
  contentAddress(rendition) + (rendition.source ? "" : "?avs-scan=false");
