/** Property paths, row paths, and the one walk along them that values, rows and metadata share. */
import type { JsonRecord } from "#base/json";
import { getMember, isValidObject, isValidPropertyName } from "#forms/definition";
import { DELETE_ACTION, joinPath, lastSegment, parentPath, ROW_ID } from "#forms/protocol";
import type { RowContext } from "../records.ts";

export interface Location {
  /** The object that holds the last segment; absent when the path leads nowhere. */
  config?: JsonRecord;
  lastProp: string;
  /** The first row id that the walk hasn't used: it names a row of the last segment's list. */
  rowId?: string;
}

interface WalkOptions {
  /** Whether the list at a path holds repeat entries. Otherwise it holds rows. */
  holdsEntries?(path: string): boolean;
  /** Makes the member that is missing at a path. With it, missing rows and entries are made too. */
  create?(path: string): object;
}

/** Sees own members only, and refuses names such as `__proto__`. */
export function locate(
  root: unknown,
  path: string,
  context: RowContext,
  options: WalkOptions = {},
): Location {
  const names = path.split(".");
  if (!names.every(isValidPropertyName)) return { lastProp: "" };
  const lastProp = names.pop() ?? "";
  const rowIds = context.rowIndex ? context.rowIndex.split(".") : [];
  const { create, holdsEntries } = options;
  let holder = root;
  let walked = "";
  for (const name of names) {
    if (!isValidObject(holder)) break;
    walked = joinPath(walked, name);
    if (create) holder[name] ??= create(walked);
    holder = getMember(holder, name);
    if (!Array.isArray(holder)) continue;
    holder = holdsEntries?.(walked)
      ? enterEntry(holder, context.repeatIndex, Boolean(create))
      : enterRow(holder, rowIds.shift(), Boolean(create));
  }
  return isValidObject(holder) ? { config: holder, lastProp, rowId: rowIds[0] } : { lastProp: "" };
}

export const rowIdOf = (row: unknown): string => String(getMember(row, ROW_ID) ?? "");

export function findRow(rows: unknown[], rowId: string | undefined): JsonRecord | undefined {
  return rowId ? rows.find((row): row is JsonRecord => rowIdOf(row) === rowId) : undefined;
}

export const withoutDeleteAction = (path: string): string =>
  lastSegment(path) === DELETE_ACTION ? parentPath(path) : path;

function enterRow(rows: unknown[], rowId: string | undefined, create: boolean): unknown {
  const row = findRow(rows, rowId);
  if (row || !create || !rowId) return row;
  rows.push({ [ROW_ID]: rowId });
  return rows.at(-1);
}

function enterEntry(entries: unknown[], repeatIndex: number | undefined, create: boolean): unknown {
  const index = repeatIndex ?? entries.length;
  while (create && entries.length <= index) entries.push({});
  return entries[index];
}
