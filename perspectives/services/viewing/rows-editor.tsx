/*
 * Renders an editable list whose rows stay with the caller: every edit goes out through `onChange`
 * as the new rows together with the edit that made them, and the caller has to pass the result
 * back in. The editor's own state is just a list of React keys, which goes through the same
 * `editList` operations as the rows so that both stay in step. What a row contains is up to the
 * caller, and `TextFields` is ready-made content for rows that are records of texts.
 */
import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { ArrowDownIcon, ArrowUpIcon, type Icon, PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { focusIfLost, NumberInput, TextInput } from "#shell/widgets";
import { editList, type ListEdit } from "./layouts/list-edits.ts";

const Rows = styled("div")({
  display: "grid",
  gap: 6,
  minWidth: 0,
  outline: "none",
  "& > .row": { display: "flex", alignItems: "start", gap: 2, minWidth: 0 },
  "& > .row > .content": { flex: 1, minWidth: 0, marginRight: 4 },
  "& > .add": { justifySelf: "start" },
});

/** Fields side by side. */
export const Fields = styled("div")({
  display: "flex",
  alignItems: "start",
  gap: 6,
  minWidth: 0,
  "& > *": { flex: 1, minWidth: 0 },
  "& > .narrow": { flex: "0 0 84px" },
  "& > button": { flex: "none" },
});

/**
 * The tooltip goes blank while the button is disabled, since a disabled button fires no events
 * that could open or close it. The label stays available as `aria-label`.
 */
export const RowButton = ({
  label,
  icon: RowIcon,
  ...button
}: {
  label: string;
  icon: Icon;
  disabled?: boolean;
  onClick(): void;
}) => (
  <Tooltip title={button.disabled ? "" : label}>
    <IconButton aria-label={label} {...button}>
      <RowIcon size={14} />
    </IconButton>
  </Tooltip>
);

interface RowsEditorProps<Row> {
  /** Names the list. */
  label: string;
  rows: readonly Row[];
  /**
   * Gets both the whole new list and the single edit, so a caller can repeat the edit on a list of
   * its own that runs parallel to the rows.
   */
  onChange(rows: Row[], edit: ListEdit<Row>): void;
  /** What the add button appends. Without it there is no such button. */
  newRow?: Row;
  addLabel?: string;
  /** The rows can be moved. */
  ordered?: boolean;
  /**
   * `replace` works on the rows of the current render, so a second call before the next render
   * starts from the same old list.
   */
  children(row: Row, replace: (row: Row) => void): ReactNode;
}

/** A list whose rows are added, changed, moved and removed. */
export function RowsEditor<Row>({
  label,
  rows,
  onChange,
  newRow,
  addLabel = "Add new",
  ordered,
  children,
}: RowsEditorProps<Row>) {
  const list = useRef<HTMLDivElement>(null);
  // Rows have no ids. These keys move with them, and so do the focus and a row's open settings.
  const [knownKeys, setKeys] = useState<number[]>([]);
  // A row without a stored key gets one above all stored keys, so it can't collide. Three rows
  // with nothing stored get 0, 1, 2. Removing the middle one stores [0, 2], and a row added after
  // that gets 2 + 1 + 2 = 5.
  const keys = rows.map((_, index) => knownKeys[index] ?? Math.max(-1, ...knownKeys) + 1 + index);
  const apply = (edit: ListEdit<Row>) => onChange(editList(rows, edit), edit);
  // Only these operations shift rows that have keys, so only they store keys. Replacing keeps the
  // place, and an added row gets a derived key. `flushSync` puts the keys and the rows into one
  // finished render, because the code after it reads the new DOM.
  function rearrange(operation: "up" | "down" | "remove", index: number) {
    const changed = editList(keys, { operation, index });
    flushSync(() => {
      setKeys(changed);
      apply({ operation, index });
    });
    // After a removal this is the place of the row that moved up, otherwise the new place of the
    // moved row.
    const place = operation === "remove" ? index : changed.indexOf(keys[index] ?? -1);
    const row = list.current?.children[place];
    // Only the row's own buttons count, not those in its content. For a row that has just reached
    // the top, "Move up" is disabled and "Move down" is found.
    const button = row?.querySelector<HTMLElement>(":scope > button:enabled");
    // If the last row was removed, the element at its place is the add button, which is taken
    // itself. Without one, the list is the target, which its `tabIndex` makes focusable.
    focusIfLost(button ?? (row instanceof HTMLButtonElement ? row : list.current));
  }
  return (
    <Rows ref={list} role="group" aria-label={label} tabIndex={-1}>
      {[...rows.entries()].map(([index, row]) => (
        <div key={keys[index]} className="row">
          <div className="content">
            {children(row, (item) => apply({ operation: "replace", index, item }))}
          </div>
          {ordered && (
            <>
              <RowButton
                label="Move up"
                icon={ArrowUpIcon}
                disabled={index === 0}
                onClick={() => rearrange("up", index)}
              />
              <RowButton
                label="Move down"
                icon={ArrowDownIcon}
                disabled={index === rows.length - 1}
                onClick={() => rearrange("down", index)}
              />
            </>
          )}
          <RowButton label="Remove" icon={TrashIcon} onClick={() => rearrange("remove", index)} />
        </div>
      ))}
      {newRow !== undefined && (
        <Button
          className="add"
          startIcon={<PlusIcon size={14} />}
          onClick={() => apply({ operation: "add", item: newRow })}
        >
          {addLabel}
        </Button>
      )}
    </Rows>
  );
}

export interface TextColumn<Key extends string> {
  key: Key;
  label: string;
  /** A number is given as its digits. */
  numeric?: boolean;
}

interface TextFieldsProps<Row, Key extends string> {
  columns: readonly TextColumn<Key>[];
  row: Row;
  onChange(row: Row): void;
}

/** A field for each of some texts of a record. */
export const TextFields = <Key extends string, Row extends Partial<Record<Key, string>>>({
  columns,
  row,
  onChange,
}: TextFieldsProps<Row, Key>) => (
  <Fields>
    {columns.map(({ key, label, numeric }) => {
      // Both inputs exchange text, so a numeric column is stored as a string too. A missing key
      // shows as an empty field and enters the row once its field changes.
      const Input = numeric ? NumberInput : TextInput;
      return (
        <div key={key} className={numeric ? "narrow" : undefined}>
          <Input
            dense
            aria-label={label}
            placeholder={label}
            value={row[key] ?? ""}
            onChange={(text) => onChange({ ...row, [key]: text })}
          />
        </div>
      );
    })}
  </Fields>
);
