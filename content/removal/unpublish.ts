import type { ContentObject } from "#content/objects";
import {
  blobIdOf,
  fetchPublication,
  markupIdOf,
  prepareCleanUp,
  prepareMarkupDeletion,
  queryPublications,
  runCleanUpStep,
} from "#content/publications";

/** A file that is gone, or only the content of one of its renditions, whose address it has then. */
export interface GoneFile extends Pick<ContentObject, "id" | "name" | "download_url"> {
  isRendition?: boolean;
  /** Stands for others that nobody lists. */
  hasUnknown?: boolean;
}

export const isMissing = (result: object): boolean => "status" in result && result.status === 404;

/**
 * Deletes the publications and the markups of what is gone. Those that View and the viewer of a rendition have made are kept
 * under the address or the id of the content.
 * @returns why something is left
 */
export async function unpublish(file: GoneFile): Promise<string | undefined> {
  const { id, download_url: url, isRendition } = file;
  const blobId = blobIdOf(url);
  const found = await queryPublications(id, {});
  if (!found.ok) return found.reason;
  const steps = await prepareMarkupDeletion([url, blobId, isRendition ? "" : markupIdOf(file)]);
  if (!steps.ok) return steps.reason;
  for (const { id, source } of found.data) {
    if (isRendition && blobIdOf(source.url) !== blobId) continue;
    const whole = await fetchPublication(id, {});
    if (isMissing(whole)) continue;
    const ofOne = whole.ok ? await prepareCleanUp(whole.data, "") : whole;
    if (!ofOne.ok) return ofOne.reason;
    steps.data.push(...ofOne.data);
  }
  for (const step of steps.data) {
    const { err } = await runCleanUpStep(step);
    // The storage may ask who could read the document, and that is gone.
    const isOutOfReach = err?.status === 403 && /\/(files|content)\//.test(step.url);
    if (err && !isMissing(err) && !isOutOfReach) return err.reason;
  }
  if (file.hasUnknown) return "The library doesn't list them.";
}
