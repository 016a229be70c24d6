import { Alert, Button, IconButton, styled, Tooltip } from "@mui/material";
import {
  type Icon,
  MagicWandIcon,
  PencilSimpleIcon,
  PlusIcon,
  RowsPlusTopIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { type KeyboardEvent, type MouseEvent, memo, useCallback, useEffect, useId, useRef } from "react";
import { flushSync } from "react-dom";
import { useStore } from "zustand";
import { notify } from "#shell/context";
import { tokens } from "#shell/theme";
import { Choice, focusIfLost, openDialog } from "#shell/widgets";
import { DefinitionDialog, TableDialog } from "./definition-dialogs.tsx";
import { type Definitions, isNumberField, tableNameOf } from "./definitions.ts";
import { formatExample, type ValidationRecord } from "./extraction.ts";
import { type Place, rowCount, valueAt } from "./field-list.ts";
import type { CaptureFieldDef } from "./payloads.ts";
import type { ValidationSession } from "./validation-session.ts";

const Panel = styled("section")(({ theme: { vars, typography } }) => ({
  flex: "0 0 min(520px, 44%)",
  minWidth: 0,
  padding: "4px 12px 16px 16px",
  overflow: "auto",
  borderLeft: `1px solid ${vars.palette.line}`,
  "& header, & footer": {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    gap: 4,
    margin: "8px 0 4px",
  },
  "& h2": { ...typography.h3, margin: 0 },
  "& header .add": { marginLeft: "auto" },
  "& .MuiAlert-root": { marginTop: 8 },
  "& .formats": { marginLeft: 8 },
  "& footer": { gap: 8 },
  "& p": { ...typography.caption, margin: "8px 0", color: vars.palette.soft },
  "& table": { width: "100%", borderSpacing: "0 2px" },
  "& th": { ...typography.caption, color: vars.palette.soft, textAlign: "left", whiteSpace: "nowrap" },
  "& :is(th, td)": { padding: "0 2px 0 0" },
  "& .label": { width: "30%", paddingRight: 8 },
  "& .narrow": { width: 1, paddingRight: 4, whiteSpace: "nowrap" },
  "& td input": {
    ...typography.body1,
    boxSizing: "border-box",
    width: "100%",
    minWidth: 56,
    height: tokens.height.control,
    padding: "0 6px",
    border: `1px solid ${vars.palette.rim}`,
    borderRadius: tokens.radius.tag,
    background: vars.palette.surface,
    color: "inherit",
    textOverflow: "ellipsis",
  },
  "& input[aria-current=true]": { borderColor: vars.palette.here, background: vars.palette.hereSoft },
  "& input[aria-invalid=true]": { borderColor: vars.palette.failed },
  "& td small": { ...typography.caption, display: "block", color: vars.palette.failed },
  "& input:focus": { outline: `2px solid ${vars.palette.here}`, outlineOffset: -1 },
}));

interface RecordProps {
  session: ValidationSession;
  record: ValidationRecord;
  isTypeEditable: boolean;
}

interface FieldPanelProps extends RecordProps {
  /** The user wants to pick the active value on the page by keyboard. */
  onPick(): void;
}

/** The host's copy of the values: plain fields, then the table. */
export function FieldPanel({ onPick, ...props }: FieldPanelProps) {
  const { session, record, isTypeEditable } = props;
  const active = useStore(session.store, (state) => state.active);
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    if (active) panel.current?.querySelector("[aria-current=true]")?.scrollIntoView({ block: "nearest" });
  }, [active]);

  function press(event: KeyboardEvent): void {
    const { key, altKey, shiftKey, target, currentTarget } = event;
    if (!(target instanceof HTMLInputElement)) return;
    // As on the page itself.
    if (altKey && key === "PageUp") session.turnPage("Previous");
    if (altKey && key === "PageDown") session.turnPage("Next");
    // What is typed next belongs in the next value, not on a button between them. Shift+Tab reaches that.
    if (key === "Enter" || (key === "Tab" && !shiftKey)) {
      const inputs = [...currentTarget.querySelectorAll<HTMLInputElement>("td input")];
      const next = inputs[inputs.indexOf(target) + 1];
      if (!next) return void session.flush();
      event.preventDefault();
      next.focus();
      next.select();
    }
    if (key === "F2") onPick();
  }

  if (record.isUnclassified && !isTypeEditable) {
    return (
      <Panel aria-label="Values">
        <Alert severity="warning">
          No document type fits, so there are no values to correct. Define one under Validation, and upload
          the document again.
        </Alert>
      </Panel>
    );
  }
  return (
    <Panel ref={panel} data-region="values" aria-label="Values" onKeyDown={press}>
      {record.isUnclassified && (
        <Alert severity="warning">
          No document type fits. Define its fields, or upload it again and choose a type.
        </Alert>
      )}
      <PlainFields {...props} />
      <RecordTable {...props} />
    </Panel>
  );
}

function PlainFields({ session, record, isTypeEditable }: RecordProps) {
  const define = (index: number) => openDefinition(session, record, "scalarFields", index);
  return (
    <>
      <header>
        <h2>Fields</h2>
        <div className="formats">
          <Choice
            dense
            aria-label="Format of dates and numbers on the page"
            value={record.locale}
            choices={formatChoices(record.locale)}
            onChange={(locale) => session.setLocale(locale)}
          />
        </div>
        {isTypeEditable && <AddButton label="Add field" onClick={() => define(-1)} />}
      </header>
      <table>
        <tbody>
          {record.scalarFields.map((field, index) => (
            <tr key={field.name}>
              <th scope="row" className="label">
                {field.labelText}
              </th>
              <td>
                <ValueInput session={session} field={field} row={-1} label={field.labelText} />
              </td>
              <td className="narrow">
                {isTypeEditable && <EditButton name={field.labelText} onClick={() => define(index)} />}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      <p>Select a value, then click its word or draw a box on the page. F2 moves the keyboard to the page.</p>
    </>
  );
}

function RecordTable({ session, record, isTypeEditable }: RecordProps) {
  const { arrayFields, nodes } = record;
  const isInTable = useStore(session.store, ({ active }) => active !== undefined && active.row >= 0);
  const addRow = useRef<HTMLButtonElement>(null);
  const tableName = tableNameOf(record);
  const rows = [...Array(rowCount(nodes)).keys()];

  const define = (index: number) => openDefinition(session, record, "arrayFields", index);
  const defineTable = () => openDialog((close) => <TableDialog {...{ session, record }} onClose={close} />);
  async function completeTable(): Promise<void> {
    const result = await session.completeTable();
    if (!result.ok) notify("error", result.reason);
  }
  const onDeleted = useCallback(() => focusIfLost(addRow.current), []);
  const table = useRef<HTMLTableElement>(null);
  /** The new row is there to be filled in. */
  const insertRow = useCallback(
    (row: number) => {
      flushSync(() => void session.insertRows(row, 1));
      table.current?.tBodies[0]?.rows[row]?.querySelector("input")?.focus();
    },
    [session],
  );

  if (arrayFields.length === 0)
    return <header>{isTypeEditable && <AddButton label="Add table" onClick={defineTable} />}</header>;
  return (
    <>
      <header>
        <h2>{tableName}</h2>
        {isTypeEditable && <EditButton name={tableName} onClick={defineTable} />}
        {isTypeEditable && <AddButton label="Add column" onClick={() => define(-1)} />}
      </header>
      <table ref={table} aria-label={tableName}>
        <thead>
          <tr>
            <td />
            {arrayFields.map(({ name, labelText, indexFieldType }, index) => (
              <th key={name} style={{ width: indexFieldType === "String" ? "40%" : "18%" }}>
                {labelText}
                {isTypeEditable && <EditButton name={labelText} onClick={() => define(index)} />}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <TableRow key={row} {...{ session, arrayFields, row, insertRow, onDeleted }} />
          ))}
        </tbody>
      </table>
      <footer>
        <Button ref={addRow} startIcon={<PlusIcon size={16} />} onClick={() => insertRow(rows.length)}>
          Add row
        </Button>
        <Button startIcon={<MagicWandIcon size={16} />} disabled={!isInTable} onClick={completeTable}>
          Complete table
        </Button>
      </footer>
      <p>To complete the table, select a cell in the last correct row. The rows below it are found anew.</p>
    </>
  );
}

interface TableRowProps extends Pick<Definitions, "arrayFields"> {
  session: ValidationSession;
  row: number;
  insertRow(row: number): void;
  onDeleted(): void;
}

/** A table can have hundreds of rows, so a typed character renders only its own cell. */
const TableRow = memo(function TableRow({ session, arrayFields, row, insertRow, onDeleted }: TableRowProps) {
  return (
    <tr>
      <th scope="row" className="narrow">
        {row + 1}
      </th>
      {arrayFields.map((field) => (
        <td key={field.name}>
          <ValueInput
            session={session}
            field={field}
            row={row}
            label={`${field.labelText}, row ${row + 1}`}
          />
        </td>
      ))}
      <td className="narrow">
        {/* No stops, as a text that is typed there would press them. By keyboard, the table's menu on the page has both. */}
        <SmallButton
          tabIndex={-1}
          label={`Insert a row above row ${row + 1}`}
          icon={RowsPlusTopIcon}
          onClick={() => insertRow(row)}
        />
        <SmallButton
          tabIndex={-1}
          label={`Delete row ${row + 1}`}
          icon={TrashIcon}
          onClick={() => session.deleteRows(row, 1).then(onDeleted)}
        />
      </td>
    </tr>
  );
});

interface ValueInputProps extends Pick<Place, "row"> {
  session: ValidationSession;
  field: CaptureFieldDef;
  label: string;
}

function ValueInput({ session, field, row, label }: ValueInputProps) {
  const { name } = field;
  const isActive = useStore(session.store, ({ active }) => active?.name === name && active.row === row);
  const value = useStore(session.store, () => session.textAt({ name, row }, isNumberField(field)));
  const error = useStore(
    session.store,
    ({ record }) => (record && valueAt(record.nodes, { name, row })?.error) ?? "",
  );
  const errorId = useId();
  return (
    <>
      <input
        aria-label={label}
        aria-current={isActive}
        aria-invalid={error !== ""}
        aria-describedby={error ? errorId : undefined}
        value={value}
        // A cut number or date can't be checked, while a cut text still tells which it is.
        style={field.indexFieldType === "String" ? undefined : { minWidth: minWidthOf(value) }}
        onFocus={() => session.activate({ name, row })}
        onChange={({ target }) => session.type({ name, row }, target.value)}
        onBlur={session.flush}
      />
      {error && (
        <small id={errorId} role="alert">
          {error}
        </small>
      )}
    </>
  );
}

/** Room for a whole number or date, but not for all that may have been read in its place. */
const minWidthOf = (value: string) => `max(56px, calc(${Math.min(value.length, 12)}ch + 16px))`;

/** Opens the definition of a field or column; -1 adds one. */
const openDefinition = (
  session: ValidationSession,
  record: ValidationRecord,
  list: keyof Definitions,
  index: number,
) => openDialog((close) => <DefinitionDialog {...{ session, record, list, index }} onClose={close} />);

/** Each with an example of its date and its number. Only the user's own has the names of months in other languages. */
const formatChoices = (locale: string) =>
  [...new Set(["en-US", "en-GB", "de-DE", "de-CH", "fr-FR", navigator.language, locale])]
    .map((val) => ({ val, label: `Printed as ${formatExample(val)}` }))
    // Those of "de" and "de-DE" are the same.
    .filter(({ val, label }, _, choices) => {
      const same = choices.filter((other) => other.label === label);
      return val === (same.find((other) => other.val === locale) ?? same[0])?.val;
    });

const AddButton = ({ label, onClick }: { label: string; onClick(): void }) => (
  <Button className="add" variant="text" startIcon={<PlusIcon size={14} />} onClick={onClick}>
    {label}
  </Button>
);

const EditButton = ({ name, onClick }: { name: string; onClick(): void }) => (
  <SmallButton label={`Edit ${name}`} icon={PencilSimpleIcon} onClick={onClick} />
);

const SmallButton = ({
  label,
  icon: Glyph,
  ...button
}: {
  label: string;
  icon: Icon;
  tabIndex?: number;
  onClick(event: MouseEvent): void;
}) => (
  <Tooltip title={label}>
    <IconButton size="small" {...button}>
      <Glyph size={14} />
    </IconButton>
  </Tooltip>
);
