import { isRecord, type JsonRecord, readRecord, storedValue } from "#base/json";

/**
 * The rows of a stored list, which is the value itself or the wrapper's `member`. Both may be JSON text.
 * `undefined` for any other value: saving over it would lose data.
 */
export function readRows(value: unknown, member?: string): JsonRecord[] | undefined {
  const stored = storedValue(value);
  const list = member !== undefined && isRecord(stored) ? storedValue(stored[member]) : stored;
  if (list === undefined || list === null || list === "") return [];
  return Array.isArray(list) && list.every(isRecord) ? list : undefined;
}

/** The value that replaces `value`: null without rows in any of its lists. The wrapper's other members are preserved. */
export function writeRows(rows: readonly JsonRecord[], value: unknown, member?: string): unknown {
  if (member === undefined) return rows.length > 0 ? rows : null;
  const wrapper = readRecord(storedValue(value));
  if (rows.length > 0) return { ...wrapper, [member]: rows };
  const { [member]: _, ...others } = wrapper;
  return Object.values(others).some((other) => readRows(other)?.length) ? others : null;
}

/** The reason why a row can't be saved, or `undefined`. */
export type RowValidator = (
  row: JsonRecord,
  index: number,
  rows: readonly JsonRecord[],
) => string | undefined;

export function firstInvalidRow(
  rows: readonly JsonRecord[],
  validate: RowValidator | undefined,
): { readonly index: number; readonly error: string } | undefined {
  for (const [index, row] of rows.entries()) {
    const error = validate?.(row, index, rows);
    if (error) return { index, error };
  }
  return undefined;
}
