import type { Collection, Store } from "#sandbox/kernel";

/** A document that was prepared for viewing or exported, as its caller asked for it. */
export interface Publication {
  id: string;
  contractId: string;
  created: string;
  policy: { namespace: string; name: string; version?: string };
  tags: Record<string, unknown>[];
  featureSettings: FeatureSetting[];
  /** Undefined when the source couldn't be read. */
  document?: PublishedDocument;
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
  pageCount: number;
  /** The stored result of an export. */
  export?: { format: "pdf" | "tif"; fileId: string };
}

export type Status = "Pending" | "Active" | "Complete" | "Failed";

const STEP_MS = 1000;

export function publicationsIn(store: Store): Collection<Publication> {
  return store.collection("publications");
}

/** Publishing takes two steps of a second each, which exercises the callers' polling. */
export function statusOf({ created, document }: Publication, now = Date.now()): Status {
  const age = now - Date.parse(created);
  if (age < STEP_MS) return "Pending";
  if (age < 2 * STEP_MS) return "Active";
  return document ? "Complete" : "Failed";
}
