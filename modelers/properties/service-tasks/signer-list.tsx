/*
 * Shows a list of signers as a table with a form beside it, and reports each edit through
 * `onChange`. The list and its selected index belong to the parent, so a selection is also a
 * change of the list. `SignerList` renders a `SignerRow` per signer and passes the selected one to
 * `SignerForm`, whose edits come back as a replaced item. Adding and removing go through
 * `changeAndFocus`, which needs the parent's update in the DOM before it can move the focus.
 */
import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { classNames } from "#base/class-names";
import type { JsonRecord } from "#base/json";
import { RowKeys } from "#base/row-keys";
import { useEditorVariant } from "#modelers/frame";
import {
  addItem,
  type Column,
  type EditedList,
  FieldColumns,
  Icon,
  RadioGroup,
  replaceItem,
} from "#modelers/kit";
import { type RowProps, RowSecret, RowSelect, RowText, textColumn } from "../lists/row-fields.tsx";
import { assignmentOf, isGroup, newSigner, removeSigner, withSignerType } from "./signers.ts";

interface Props {
  readonly list: EditedList<JsonRecord>;
  onChange(list: EditedList<JsonRecord>): void;
}

/**
 * The values are the keys by which signers.ts looks up the stored flags when it writes a signer,
 * so an action added here needs an entry there too.
 */
const actions = [
  { value: "needsToSign", label: "Needs to sign" },
  { value: "approveOnly", label: "Approve only" },
  { value: "notifyOnly", label: "Notify only" },
];

const types = [
  { value: "user", label: "User" },
  { value: "group", label: "Group" },
];

/** A group has neither a first name nor an address, so a list that may hold groups has other columns. */
const mixedColumns: Column<JsonRecord>[] = [
  { title: "Assignment", render: (signer) => assignmentOf(signer) || "-" },
  { title: "Action", render: ({ action }) => actions.find(({ value }) => value === action)?.label },
];

const personColumns = [
  textColumn("firstName", "First name"),
  textColumn("lastName", "Last name"),
  textColumn("email", "Email"),
];

/** The table of signers, each with its own delete button, and the form for the selected one. */
export function SignerList({ list, onChange }: Props) {
  const { signature } = useEditorVariant();
  const { items, selected } = list;
  // The initializer runs once, so all renders share one `RowKeys`, and the keys in `keys` line up
  // with `items` by index. The selected signer's key is also the key of the form, so React mounts
  // a new form when another signer is selected and no field state carries over.
  const [rowKeys] = useState(() => new RowKeys<JsonRecord>());
  const keys = rowKeys.of(items);
  const container = useRef<HTMLDivElement>(null);
  // `flushSync` makes React render the change before the next line runs. Without it the queries
  // could still find the old selected row, or miss the form of a signer that was just added.
  const changeAndFocus = (next: EditedList<JsonRecord>, selector: string) => {
    flushSync(() => onChange(next));
    container.current?.querySelector("[aria-selected=true]")?.scrollIntoView({ block: "nearest" });
    container.current?.querySelector<HTMLElement>(selector)?.focus();
  };
  // `querySelector` returns the first match in document order, and the table comes before the
  // footer. The focus therefore goes to the newly selected row, and to the add button only when
  // the last signer is gone.
  const remove = (index: number) =>
    changeAndFocus(removeSigner(list, index), "[aria-selected=true], .add-recipient-link");
  // With an empty list `selected` is -1, which gives `undefined` here and shows the hint in place
  // of the form.
  const signer = items[selected];
  const columns = signature.hasGroups ? mixedColumns : personColumns;
  return (
    <div ref={container} className="signers-container">
      <div className="signers-grid">
        <div>
          {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows can be selected */}
          <table className="grid qv-ui-grid" role="grid" aria-label="Signers">
            <thead>
              <tr>
                {columns.map(({ title }) => (
                  <th key={title}>{title}</th>
                ))}
                <th aria-label="Remove" />
              </tr>
            </thead>
            <tbody>
              {items.map((each, index) => (
                <SignerRow
                  key={keys[index]}
                  cells={columns.map(({ title, render }) => <td key={title}>{render(each, index)}</td>)}
                  isSelected={index === selected}
                  onSelect={() => onChange({ items, selected: index })}
                  onRemove={() => remove(index)}
                />
              ))}
            </tbody>
          </table>
        </div>
        <footer className="grid-footer">
          <button
            type="button"
            className="add-recipient-link"
            onClick={() => changeAndFocus(addItem(list, newSigner(signature)), ".signers-form .form-control")}
          >
            <Icon name="grid_add" /> Add recipient
          </button>
        </footer>
      </div>
      <div className="signers-form">
        {signer ? (
          <SignerForm
            key={keys[selected]}
            row={signer}
            onChange={(next) => onChange(replaceItem(list, next))}
          />
        ) : (
          <p className="list-editor-empty">Add at least one recipient.</p>
        )}
      </div>
    </div>
  );
}

/**
 * The cells come ready from the list, so a row doesn't depend on which set of columns is in use.
 */
interface SignerRowProps {
  readonly cells: ReactNode;
  readonly isSelected: boolean;
  onSelect(): void;
  onRemove(): void;
}

function SignerRow({ cells, isSelected, onSelect, onRemove }: SignerRowProps) {
  // Only the selected row and its delete button are in the tab order; the other rows can still get
  // the focus by a click or from `focusNeighbor`. React's focus events bubble, so focus on the
  // delete button selects its row as well.
  const tabIndex = isSelected ? 0 : -1;
  return (
    <tr tabIndex={tabIndex} aria-selected={isSelected} onFocus={onSelect} onKeyDown={focusNeighbor}>
      {cells}
      <td className="delete-col-cell">
        <button
          type="button"
          className="icon-button grid-delete-cell"
          tabIndex={tabIndex}
          aria-label="Remove"
          data-tooltip="Remove"
          onClick={onRemove}
        >
          <Icon name="action_delete" className="delete-icon-svg" />
        </button>
      </td>
    </tr>
  );
}

/**
 * Moves the focus one row up or down; the row's `onFocus` then does the selecting. Key events
 * bubble, so the arrows also work from the delete button, as `currentTarget` is the row in either
 * case.
 */
function focusNeighbor(event: KeyboardEvent<HTMLElement>): void {
  const { previousElementSibling, nextElementSibling } = event.currentTarget;
  const neighbor = { ArrowUp: previousElementSibling, ArrowDown: nextElementSibling }[event.key];
  // Other keys give `undefined` and the ends of the table give `null`, so both keep their default
  // behavior. Otherwise the default is prevented, so that the arrow key doesn't scroll as well.
  if (!(neighbor instanceof HTMLElement)) return;
  event.preventDefault();
  neighbor.focus();
}

/**
 * A signer without a `type` counts as a user. Switching empties the fields of the type that is
 * left, so going to group and back doesn't bring the email back.
 */
const SignerTypeToggle = ({ row, onChange }: RowProps) => (
  <RadioGroup
    label="Signer type"
    className="signer-type-toggle"
    optionClassName={(isChecked) => classNames("toggle-btn", isChecked && "toggle-btn--active")}
    value={isGroup(row) ? "group" : "user"}
    options={types}
    onChange={(type) => onChange(withSignerType(row, type))}
  />
);

/**
 * The toggle depends on the editor variant, but the fields depend on the signer alone: a stored
 * group gets the group fields even where the toggle is hidden. The hook is called first in the JSX
 * and without a condition, as React requires.
 */
const SignerForm = (fields: RowProps) => (
  <>
    {useEditorVariant().signature.hasGroups && <SignerTypeToggle {...fields} />}
    {isGroup(fields.row) ? (
      <>
        <RowText {...fields} member="name" label="Group name" isRequired />
        <RowText {...fields} member="displayName" label="Display name" />
      </>
    ) : (
      <>
        <RowText {...fields} member="email" label="Email" isRequired />
        <FieldColumns>
          <RowText {...fields} member="firstName" label="First name" />
          <RowText {...fields} member="lastName" label="Last name" />
        </FieldColumns>
      </>
    )}
    <div className="signer-options">
      <RowSelect {...fields} member="action" label="Action" options={actions} />
      <RowSecret {...fields} member="password" label="Password" />
    </div>
    <RowText {...fields} member="redirectUrl" label="Redirect URL" />
  </>
);
