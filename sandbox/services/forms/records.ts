import type { Collection, Fields, Store } from "#sandbox/kernel";

export type Status = "DRAFT" | "PUBLISHED";

/** What forms and themes have in common. */
export interface Described {
  id: string;
  namespace: string;
  name: string;
  displayName: string;
  description: string;
  owner: string;
  status: Status;
  versionLabels: string[];
  localizations: { locale: string; displayName?: string; description?: string }[];
}

/** One version of a form. All versions of a form share `id`, `namespace` and `name`. */
export interface FormVersion extends Described {
  versionId: string;
  /** Counts a form's versions from 1. */
  number: number;
  defaultLocale: string;
  aclId?: string;
  createdBy: string;
  createTime: string;
  updatedBy: string;
  updateTime: string;
  /** Schemas and designs are JSON texts. */
  content: Fields & { localizations: (Fields & { locale: string })[] };
}

export interface FormAcl {
  id: string;
  name: string;
  displayName: string;
  description: string;
  permits: Fields[];
  shared: boolean;
  updateTime: string;
}

export interface Theme extends Described {
  /** The JSON text of CSS variables and their values. */
  theme: string;
}

export interface Dictionary {
  id: string;
  name: string;
  /** The names are by language; English is always there. */
  values: { id: string; names: Record<string, string> }[];
}

export interface FormRecords {
  /** By `versionId`. */
  versions: Collection<FormVersion>;
  acls: Collection<FormAcl>;
  themes: Collection<Theme>;
  dictionaries: Collection<Dictionary>;
}

export const formRecordsIn = (store: Store, contractId: string): FormRecords => ({
  versions: store.collection(`forms/${contractId}/versions`),
  acls: store.collection(`forms/${contractId}/acls`),
  themes: store.collection(`forms/${contractId}/themes`),
  dictionaries: store.collection(`forms/${contractId}/dictionaries`),
});
