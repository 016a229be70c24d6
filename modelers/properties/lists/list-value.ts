import { isSameJson, type JsonRecord } from "#base/json";
import type { EditedList } from "#modelers/kit";
import { displayValue, formatCount } from "#modelers/values";
import { firstInvalidRow, type RowValidator, readRows, writeRows } from "./stored-list.ts";

export interface ListRules {
  /** The wrapper's member that holds the list. Without it, the value is the list itself. */
  readonly member?: string;
  /** The singular for summaries and hints, such as "parameter". */
  readonly noun: string;
  /** For a plural that is more than the noun with an "s". */
  readonly plural?: string;
  /** The first invalid row blocks saving and becomes the selected one. */
  readonly validate?: RowValidator;
  /** Replaces `readRows` for a list with other stored forms. */
  parse?(value: unknown): JsonRecord[] | undefined;
  /** Completes a stored row on opening, for example with derived members. */
  readRow?(row: JsonRecord): JsonRecord;
  /** Gives a row its stored form on saving. */
  writeRow?(row: JsonRecord): JsonRecord;
  /** Hidden rows aren't shown or counted. They are saved unchanged, after the others. */
  isHidden?(row: JsonRecord): boolean;
}

export type Rows = EditedList<JsonRecord>;

/** Summarizes, reads and writes a list property. Saving without an edit keeps the value in its stored form. */
export function listValue(rules: ListRules) {
  const { member, noun, validate, parse = (value) => readRows(value, member) } = rules;
  const { readRow = (row) => row, writeRow = (row) => row, isHidden = () => false } = rules;
  const shownRows = (value: unknown) =>
    parse(value)
      ?.filter((row) => !isHidden(row))
      .map((row) => readRow(row));

  return {
    display(value: unknown): string | undefined {
      const rows = shownRows(value);
      if (!rows) return displayValue(value);
      return rows.length > 0 ? formatCount(rows.length, noun, rules.plural) : undefined;
    },
    read(value: unknown): Rows | undefined {
      const items = shownRows(value);
      return items && { items, selected: -1 };
    },
    /**
     * Whatever others have added, changed or removed meanwhile is so in the draft too. `undefined` if the draft no longer
     * has one of those rows as it was, or if only their order is another one.
     */
    merge<Draft extends Rows>(draft: Draft, opened: Rows, stored: Rows): Draft | undefined {
      const removed = difference(opened.items, stored.items);
      const added = difference(stored.items, opened.items);
      const isMoved = removed.length + added.length === 0 && !isSameJson(opened.items, stored.items);
      if (isMoved || !removed.every((row) => draft.items.includes(row))) return undefined;
      /** What has taken the place of a removed row. */
      const successor = (row: JsonRecord) => {
        const next = stored.items[opened.items.indexOf(row)];
        return next && added.includes(next) ? [next] : [];
      };
      const successors = removed.flatMap(successor);
      const items = [
        ...draft.items.flatMap((row) => (removed.includes(row) ? successor(row) : [row])),
        ...added.filter((row) => !successors.includes(row)),
      ];
      return { ...draft, items, selected: items.indexOf(draft.items[draft.selected] ?? {}) };
    },
    write(
      { items }: Rows,
      { value }: { readonly value: unknown },
    ): { value: unknown } | { error: string; draft: Rows } {
      const invalid = firstInvalidRow(items, validate);
      if (invalid) return { error: invalid.error, draft: { items, selected: invalid.index } };
      if (isSameJson(items, shownRows(value))) return { value };
      const hiddenRows = parse(value)?.filter(isHidden) ?? [];
      return { value: writeRows([...items.map((row) => writeRow(row)), ...hiddenRows], value, member) };
    },
  };
}

/** The rows that `others` lacks. Equal rows count one by one. */
function difference(rows: readonly JsonRecord[], others: readonly JsonRecord[]): JsonRecord[] {
  const left = others.map((row) => JSON.stringify(row));
  return rows.filter((row) => {
    const index = left.indexOf(JSON.stringify(row));
    if (index >= 0) left.splice(index, 1);
    return index < 0;
  });
}
