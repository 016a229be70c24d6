import { type ItemList, type MigrationItem, parentKey, type StatusLine } from "./engine/index.ts";

export interface CurrentAction extends Pick<StatusLine, "repository" | "progress"> {
  /** Key of the item in work. */
  indent: string;
}

/** The items from the top down, each before its children. `isExpanded` says whose children count. */
export function flattenTree(items: ItemList, isExpanded: (key: string) => boolean): MigrationItem[] {
  const rows: MigrationItem[] = [];
  const add = (key: string) => {
    for (const item of items.childrenOf(key)) {
      rows.push(item);
      if (isExpanded(item.indent)) add(item.indent);
    }
  };
  add("");
  return rows;
}

export const ancestorsOf = (key: string): string[] =>
  key.includes("-") ? [parentKey(key), ...ancestorsOf(parentKey(key))] : [];

/** Keys of the items below which something has failed. */
export const keysAboveFailures = (items: MigrationItem[]): Set<string> =>
  new Set(items.filter(({ status }) => status === "ERROR").flatMap(({ indent }) => ancestorsOf(indent)));

export const depthOf = ({ indent }: MigrationItem): number => indent.split("-").length;

export const nodeLabel = ({ name, objectId, versionNo }: MigrationItem): string =>
  (name || objectId) + (versionNo ? ` (v.${versionNo})` : "");

/** Whether the item is in work, or hides one that is. */
export function isWorking(
  { indent, status }: MigrationItem,
  isExpanded: boolean,
  action?: CurrentAction,
): boolean {
  if (!action || status === "ERROR") return false;
  return action.indent === indent || (!isExpanded && action.indent.startsWith(`${indent}-`));
}

/** The ring fills during a download and empties during an upload; -1 without a transfer. */
export function nodeProgress({ indent }: MigrationItem, action?: CurrentAction): number {
  if (action?.indent !== indent || !action.progress) return -1;
  return action.repository === "source" ? action.progress : 100 - action.progress;
}
