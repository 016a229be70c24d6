import type { Size } from "#sandbox/documents";
import { type Call, type Collection, HttpError, type Store } from "#sandbox/kernel";
import { Files } from "#sandbox/services/storage";

/** A document that was prepared for viewing or exported, as its caller asked for it. */
export interface Publication {
  id: string;
  contractId: string;
  created: string;
  policy: { namespace: string; name: string; version?: string };
  tags: Record<string, unknown>[];
  featureSettings: FeatureSetting[];
  /** Processing ends with one of these. */
  document?: PublishedDocument;
  error?: string;
}

export interface FeatureSetting {
  feature: { namespace: string; name: string; version?: string };
  path: string;
  value: unknown;
}

export interface PublishedDocument {
  name: string;
  /** The stored file that was published. */
  fileId: string;
  /** Empty for an export. */
  pages: Size[];
  /** The stored result of an export. */
  export?: { format: "pdf" | "tif"; fileId: string };
}

export type Status = "Pending" | "Active" | "Complete" | "Failed";

const STEP_MS = 1000;

export function publicationsIn(store: Store): Collection<Publication> {
  return store.collection("publications");
}

/** The caller's publication that the path names. */
export function findPublication(store: Store, { caller, params: { id = "" } }: Call): Publication {
  const publication = publicationsIn(store).get(id);
  if (publication?.contractId === caller.contractId) return publication;
  throw new HttpError(404, `There is no publication ${id}`, { errorCode: "PUBLICATION_NOT_FOUND" });
}

/** The file and the pages of a complete publication. */
export async function locateDocument(
  store: Store,
  publication: Publication | undefined,
): Promise<{ path: string; pages: Size[] }> {
  const files = new Files(store);
  const document = publication && statusOf(publication) === "Complete" ? publication.document : undefined;
  const file = document && files.get(document.fileId);
  if (!file) throw new HttpError(404, "The publication has no pages", { errorCode: "ARTIFACT_NOT_FOUND" });
  return { path: await files.locate(file), pages: document.pages };
}

export function settingAt({ featureSettings }: Publication, path: string): unknown {
  return featureSettings.find((setting) => setting.path === path)?.value;
}

/** Documents in older data folders lack `pages`, and are processed again. */
export function isProcessed({ document, error }: Publication): boolean {
  return Boolean(error ?? document?.pages);
}

/** Publishing takes at least two steps of a second each, which exercises the callers' polling. */
export function statusOf(publication: Publication): Status {
  const age = Date.now() - Date.parse(publication.created);
  if (age < STEP_MS) return "Pending";
  if (age < 2 * STEP_MS || !isProcessed(publication)) return "Active";
  return publication.error ? "Failed" : "Complete";
}
