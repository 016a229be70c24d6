/** The configuration document: which perspectives and tabs exist, and each perspective's own switches. */
export interface PerspectiveTab {
  name: string;
  display: string;
  /** Position in the default list; it stays when tabs are hidden or reordered. */
  id: number;
  enabled: boolean;
  visible: boolean;
}

export interface PerspectiveConfig {
  enabled: boolean;
  tabs: PerspectiveTab[];
}

export const perspectiveKeys = [
  "library",
  "process",
  "case",
  "capture",
  "communications",
  "notification",
  "forms",
  "view",
  "retention",
  "signature",
  "bir",
  "admin",
  "debug",
] as const;

export type PerspectiveKey = (typeof perspectiveKeys)[number];

export type AppConfig = Record<PerspectiveKey, PerspectiveConfig>;
