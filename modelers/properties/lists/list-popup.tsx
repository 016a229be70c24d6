import type { ComponentType } from "react";
import type { JsonRecord } from "#base/json";
import { type FormProps, type PropertyEditor, type PropertyEntry, popupEditor } from "#modelers/frame";
import { type Column, type DialogStyle, type EditedList, ListEditor } from "#modelers/kit";
import { displayValue, formatCount } from "#modelers/values";
import type { RowProps } from "./row-fields.tsx";
import { firstInvalidRow, type RowValidator, readRows, writeRows } from "./stored-list.ts";

export interface DetailsProps extends RowProps {
  readonly entry: PropertyEntry;
}

interface ListDefinition extends DialogStyle {
  /** The wrapper's member that holds the list. Without it, the value is the list itself. */
  readonly member?: string;
  /** The singular for summaries and hints, such as "parameter". */
  readonly noun: string;
  /** The heading of the table. */
  readonly label: string;
  readonly columns: readonly Column<JsonRecord>[];
  readonly isReorderable?: boolean;
  /** The form for the selected row. */
  readonly Details: ComponentType<DetailsProps>;
  /** The first invalid row blocks saving and becomes the selected one. */
  readonly validate?: RowValidator;
  /** An invalid row also blocks adding. */
  readonly validatesOnAdd?: boolean;
  /** Shows errors in a banner with this class instead of the modeler's alert. */
  readonly errorBannerClass?: string;
  create(rows: readonly JsonRecord[]): JsonRecord;
  /** Completes a stored row on opening, for example with derived members. */
  readRow?(row: JsonRecord): JsonRecord;
  /** Hidden rows aren't shown or counted. They are saved unchanged, after the others. */
  isHidden?(row: JsonRecord): boolean;
  /** The reason why the row can't be removed, or `undefined`. */
  removalError?(row: JsonRecord): string | undefined;
}

type Rows = EditedList<JsonRecord>;

/** The summary and the popup of a list property. Saving without an edit keeps the value in its stored form. */
export function listPopup(definition: ListDefinition): Required<Omit<PropertyEditor, "type">> {
  const { member, noun, validate, readRow = (row) => row, isHidden = () => false } = definition;
  const shownRows = (value: unknown) =>
    readRows(value, member)
      ?.filter((row) => !isHidden(row))
      .map((row) => readRow(row));

  return {
    display(value) {
      const rows = shownRows(value);
      if (!rows) return displayValue(value);
      return rows.length > 0 ? formatCount(rows.length, noun) : undefined;
    },
    edit: popupEditor<Rows>({
      size: definition.size,
      className: definition.className,
      titleClassName: definition.titleClassName,
      errorBannerClass: definition.errorBannerClass,
      read(value) {
        const items = shownRows(value);
        return items && { items, selected: -1 };
      },
      write({ items }, { value }) {
        const invalid = firstInvalidRow(items, validate);
        if (invalid) return { error: invalid.error, draft: { items, selected: invalid.index } };
        if (JSON.stringify(items) === JSON.stringify(shownRows(value))) return { value };
        const hiddenRows = readRows(value, member)?.filter(isHidden) ?? [];
        return { value: writeRows([...items, ...hiddenRows], value, member) };
      },
      // biome-ignore lint/correctness/noComponentHookFactories: created once for each editor, not in a render
      Form: (props) => <ListForm definition={definition} {...props} />,
    }),
  };
}

function ListForm({
  definition,
  draft,
  entry,
  onChange,
  onError,
}: FormProps<Rows> & { readonly definition: ListDefinition }) {
  const { noun, validate, label, columns, isReorderable = false, Details, validatesOnAdd } = definition;
  const allowAdding = () => {
    const invalid = validatesOnAdd ? firstInvalidRow(draft.items, validate) : undefined;
    if (invalid) onError(invalid.error, { ...draft, selected: invalid.index });
    return !invalid;
  };
  const allowRemoving = (row: JsonRecord) => {
    const error = definition.removalError?.(row);
    if (error) onError(error);
    return !error;
  };
  return (
    <ListEditor
      label={label}
      list={draft}
      columns={columns}
      isReorderable={isReorderable}
      emptyText={`Select ${/^[aeiou]/.test(noun) ? "an" : "a"} ${noun}, or add one.`}
      create={() => definition.create(draft.items)}
      allowAdding={allowAdding}
      allowRemoving={allowRemoving}
      renderDetails={(row, change) => (
        <Details key={draft.selected} row={row} entry={entry} onChange={change} />
      )}
      onChange={onChange}
    />
  );
}
