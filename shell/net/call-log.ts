import { create } from "zustand";
import { appContext } from "#shell/context";
import type { ApiCallRecord } from "./call-record.ts";

/** Drops the oldest records beyond the newest `limit`; pinned ones among them stay, ahead of the rest. */
function withinLimit(records: ApiCallRecord[], limit: number): ApiCallRecord[] {
  const surplus = records.length - limit;
  if (limit <= 0 || surplus <= 0) return records;
  return [...records.slice(0, surplus).filter((record) => record.isPinned), ...records.slice(surplus)];
}

const alwaysKept = ["RUNNING", "ERROR", "CANCELED"];

interface CallLog {
  /** Oldest first. */
  records: ApiCallRecord[];
  /** Reported calls since the start, kept or not. */
  count: number;
}

export const useCallLog = create<CallLog>(() => ({ records: [], count: 0 }));

const append = (records: ApiCallRecord[], added: ApiCallRecord[]) =>
  withinLimit([...records, ...added], appContext().limitNr);

/** Adds finished records, such as those of script interfaces, whatever the recording settings say. */
export const addRecords = (...added: ApiCallRecord[]): void =>
  useCallLog.setState(({ records }) => ({ records: append(records, added) }));

/** Pins or unpins a record. Pinned records are exempt from the limit. */
export const setPinned = (id: string, isPinned: boolean): void =>
  useCallLog.setState(({ records }) => ({
    records: records.map((record) => (record.id === id ? { ...record, isPinned } : record)),
  }));

/** Forgets all calls but those that are pinned or still run. */
export const clearLog = (): void =>
  useCallLog.setState(({ records }) => ({
    records: records.filter((record) => record.isPinned || record.status === "RUNNING"),
  }));

/** Adds the record of a call that starts, or, with the `id` of that call, puts its final record in place. */
export function reportCall(record: ApiCallRecord, id?: string): void {
  const kept = !appContext().onlyActionAPI || record.isAction || alwaysKept.includes(record.status);
  useCallLog.setState(({ records, count }) => {
    if (id === undefined) return { records: kept ? append(records, [record]) : records, count: count + 1 };
    const position = records.findLastIndex((entry) => entry.id === id);
    if (position < 0) return {};
    const final = { ...record, isPinned: records[position]?.isPinned ?? false };
    return { records: records.toSpliced(position, 1, ...(kept ? [final] : [])) };
  });
}
