import type { ComponentType } from "react";
import type { JsonRecord } from "#base/json";
import {
  type FormProps,
  type PropertyEntry,
  type PropertyPopup,
  popupEditor,
  useModeler,
} from "#modelers/frame";
import { type Column, type DialogStyle, ListEditor } from "#modelers/kit";
import { type ListType, storedLists } from "../stored-lists.ts";
import { type ListRules, listValue, type Rows } from "./list-value.ts";
import type { RowProps } from "./row-fields.tsx";
import { firstInvalidRow } from "./stored-list.ts";

type StoredList = Pick<ListRules, "member" | "noun" | "plural">;

/** Milliseconds for which a banner shows why a row can't be removed. */
const removalErrorDuration = 3000;

export interface DetailsProps extends RowProps {
  readonly entry: PropertyEntry;
  /** All rows, the selected one included. */
  readonly rows: readonly JsonRecord[];
  onError(error: string): void;
}

interface ListDefinition extends DialogStyle, Omit<ListRules, keyof StoredList> {
  /** The heading of the table. */
  readonly label: string;
  readonly columns: readonly Column<JsonRecord>[];
  readonly isReorderable?: boolean;
  /** The form for the selected row. */
  readonly Details: ComponentType<DetailsProps>;
  /** An invalid row also blocks adding. */
  readonly validatesOnAdd?: boolean;
  /** An invalid row is reported after another was removed. */
  readonly validatesOnRemove?: boolean;
  /** Shows errors in a banner with this class instead of the modeler's alert. */
  readonly errorBannerClass?: string;
  /** See `popupEditor`. A refused removal goes to the host all the same. */
  readonly ownsErrors?: boolean;
  readonly canSave?: (draft: Rows) => boolean;
  create(rows: readonly JsonRecord[]): JsonRecord;
  /** The reason why the row can't be removed, or `undefined`. */
  removalError?(row: JsonRecord): string | undefined;
  /** The reason why no other row can be selected, or `undefined`. */
  leavingError?(row: JsonRecord, rows: readonly JsonRecord[]): string | undefined;
}

/** The popup of a list property. */
export function listPopup(type: ListType, ownDefinition: ListDefinition): PropertyPopup {
  const definition = { ...storedLists[type], ...ownDefinition };
  const { read, write, merge } = listValue(definition);
  return {
    type,
    ...popupEditor<Rows>({
      size: definition.size,
      className: definition.className,
      titleClassName: definition.titleClassName,
      errorBannerClass: definition.errorBannerClass,
      ownsErrors: definition.ownsErrors,
      canSave: (draft) => definition.canSave?.(draft) ?? true,
      read,
      write,
      merge,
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
}: FormProps<Rows> & { readonly definition: ListDefinition & ListRules }) {
  const { noun, validate, label, columns, isReorderable = false, Details, validatesOnAdd } = definition;
  const modeler = useModeler();
  const allowAdding = () => {
    const invalid = validatesOnAdd ? firstInvalidRow(draft.items, validate) : undefined;
    if (invalid) onError(invalid.error, { ...draft, selected: invalid.index });
    return !invalid;
  };
  const allowRemoving = (row: JsonRecord) => {
    const error = definition.removalError?.(row);
    if (error && modeler.hostShowsErrors) modeler.showProblem(error);
    else if (error) onError(error, undefined, removalErrorDuration);
    return !error;
  };
  const allowLeaving = (row: JsonRecord) => {
    const error = definition.leavingError?.(row, draft.items);
    if (error) onError(error);
    return !error;
  };
  const changeList = (next: Rows) => {
    const isChecked = definition.validatesOnRemove && next.items.length < draft.items.length;
    const invalid = isChecked ? firstInvalidRow(next.items, validate) : undefined;
    if (invalid) onError(invalid.error, next);
    else onChange(next);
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
      allowLeaving={allowLeaving}
      renderDetails={(row, change) => (
        <Details row={row} rows={draft.items} entry={entry} onChange={change} onError={onError} />
      )}
      onChange={changeList}
    />
  );
}
