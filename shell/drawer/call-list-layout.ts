import type { ApiCallRecord } from "#shell/net";
import { tokens } from "#shell/theme";
import { callReason } from "./call-text.ts";

/** A call, or a group heading. */
export type ListEntry = ApiCallRecord | string;

export interface CallListLayout {
  entries: readonly ListEntry[];
  /** Where each entry begins, in pixels; the last one is the height of all. */
  tops: Float64Array;
}

/** Pinned calls first, then all others, the newest first in both. */
export function layOutCalls(records: readonly ApiCallRecord[]): CallListLayout {
  const pinned: ApiCallRecord[] = [];
  const others: ApiCallRecord[] = [];
  for (let index = records.length - 1; index >= 0; index--) {
    const record = records[index] as ApiCallRecord;
    (record.isPinned ? pinned : others).push(record);
  }
  const entries = pinned.length > 0 ? ["Pinned", ...pinned, "Newest first", ...others] : others;
  const tops = new Float64Array(entries.length + 1);
  for (const [index, entry] of entries.entries()) tops[index + 1] = (tops[index] ?? 0) + entryHeight(entry);
  return { entries, tops };
}

function entryHeight(entry: ListEntry): number {
  if (typeof entry === "string") return tokens.height.listHead;
  return callReason(entry) ? tokens.height.callRowWithMessage : tokens.height.callRow;
}

/** Index of the entry at a height, in pixels from the top. */
export function entryAt({ tops }: CallListLayout, height: number): number {
  let low = 0;
  let high = tops.length - 2;
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if ((tops[middle] ?? 0) <= height) low = middle;
    else high = middle - 1;
  }
  return Math.max(low, 0);
}
