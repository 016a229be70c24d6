/*
 * Checks and stores a requested publication at once, then prepares its document in the background
 * and stores the outcome, either a document or an error. The stored publication is the only link
 * between the two phases: settings are read from it again when processing starts, so resume can
 * process one from an earlier run in the same way. After stop no outcome is stored, which leaves
 * the publication unprocessed for a later resume.
 */
import { randomUUID } from "node:crypto";
import { DocumentError, inspect } from "#sandbox/documents";
import {
  asFields,
  type Collection,
  type Fields,
  malformed,
  optionalList,
  requireText,
  type Store,
} from "#sandbox/kernel";
import { Files } from "#sandbox/services/storage";
import { exportDocuments, readExportRequest } from "./export.ts";
import {
  type FeatureSetting,
  isProcessed,
  type Publication,
  type PublishedDocument,
  publicationsIn,
  settingAt,
} from "./publication.ts";

const FILE_ID = /\/(?:v3\/files|v2\/content)\/([^/?]+)/;

/** Accepts publications, and processes them in the background. */
export class Publisher {
  readonly #files: Files;
  readonly #publications: Collection<Publication>;
  #isStopped = false;

  constructor(store: Store) {
    this.#files = new Files(store);
    this.#publications = publicationsIn(store);
  }

  /** A malformed request is refused; an unreadable document makes the publication fail later. */
  submit(contractId: string, body: Fields): Publication {
    const policy = asFields(body.policy, "policy");
    requireText(policy, "name");
    const publication: Publication = {
      id: randomUUID(),
      contractId,
      created: new Date().toISOString(),
      policy: policy as unknown as Publication["policy"],
      tags: optionalList(body, "tags").map((tag) => asFields(tag, "A tag")),
      featureSettings: optionalList(body, "featureSettings").map(readSetting),
    };
    // Both readers are called here only for what they throw, so that a malformed request is
    // refused before anything is stored.
    readSources(publication);
    readExportRequest(publication);
    this.#publications.put(publication.id, publication);
    void this.#process(publication);
    return publication;
  }

  /** Takes up what the last run left unfinished. */
  resume(): void {
    // Meant for the start: a publication still being processed also counts as unprocessed and
    // would be run a second time.
    for (const publication of this.#publications.values()) {
      if (!isProcessed(publication)) void this.#process(publication);
    }
  }

  /**
   * Running work isn't broken off; its outcome is dropped.
   */
  stop(): void {
    this.#isStopped = true;
  }

  async #process(publication: Publication): Promise<void> {
    let outcome: Pick<Publication, "document" | "error">;
    try {
      outcome = { document: await this.#prepare(publication) };
    } catch (error) {
      // A DocumentError is an expected outcome for the caller, and failures after a stop are
      // likely due to closing, so neither is logged.
      if (!(error instanceof DocumentError || this.#isStopped)) console.error(error);
      outcome = { error: (error as Error).message };
    }
    // Storing the outcome of a publication deleted meanwhile would bring it back.
    if (this.#isStopped || !this.#publications.get(publication.id)) return;
    this.#publications.put(publication.id, { ...publication, ...outcome });
  }

  async #prepare(publication: Publication): Promise<PublishedDocument> {
    // The sources are read in parallel but keep their order, and one failure fails the whole
    // publication.
    const sources = await Promise.all(
      readSources(publication).map(async ({ fileId, filenameHint }) => {
        const file = this.#files.get(fileId);
        if (!file) throw new DocumentError("The source document is not in the content storage");
        // It would show as its source.
        if (file.mimeType.startsWith("text/html")) throw new DocumentError("HTML files are not supported");
        const path = await this.#files.locate(file);
        const pages = (await inspect(path)).pages.map(({ width, height }) => ({ width, height }));
        return { file, path, pages, name: filenameHint || file.name };
      }),
    );
    const request = readExportRequest(publication);
    const [first] = sources;
    // Several sources make sense only for an export, which joins them into one file.
    if (!first || (sources.length > 1 && !request)) {
      throw new DocumentError("A publication for viewing takes exactly one source document");
    }
    const { name, file, pages } = first;
    if (!request) return { name, fileId: file.id, pages };
    const { format } = request;
    // An ending is replaced only if it contains a letter: "Plan.docx" becomes "Plan.pdf", but
    // "Plan 1.2" becomes "Plan 1.2.pdf".
    const exported = await this.#files.add(await exportDocuments(sources, request), {
      name: `${name.replace(/\.\d*[a-z][a-z\d]*$/i, "")}.${format}`,
      mimeType: format === "pdf" ? "application/pdf" : "image/tiff",
      generation: file.generation,
    });
    // The empty list matters: without pages, isProcessed would count the export as unfinished.
    return { name, fileId: file.id, pages: [], export: { format, fileId: exported.id } };
  }
}

function readSources(publication: Publication): { fileId: string; filenameHint: string }[] {
  const sources = settingAt(publication, "/documents");
  if (!Array.isArray(sources) || !sources.length) throw malformed("/documents must list the sources");
  return sources.map((source) => {
    const { url, filenameHint } = asFields(source, "A source at /documents");
    if (typeof url !== "string") throw malformed("A source at /documents needs a url");
    return {
      fileId: FILE_ID.exec(url)?.[1] ?? "",
      filenameHint: typeof filenameHint === "string" ? filenameHint : "",
    };
  });
}

/**
 * The value isn't checked here, so each reader of a setting has to do that.
 */
function readSetting(given: unknown): FeatureSetting {
  const setting = asFields(given, "A feature setting");
  requireText(asFields(setting.feature, "feature"), "name");
  requireText(setting, "path");
  return setting as unknown as FeatureSetting;
}
