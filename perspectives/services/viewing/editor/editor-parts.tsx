/*
 * Provides the small inputs that the sections of the layout editor share. None of them keeps
 * state: each shows what it is given and reports a complete new value or list. The list inputs
 * take unknown data straight from a layout and bring it into one form before showing it, so what
 * they report can be simpler than what they got.
 */
import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { readList, readRecord, readText } from "#base/json";
import { CheckInput, Choice, StackedField, TextInput } from "#shell/widgets";
import { RowsEditor, TextFields } from "../rows-editor.tsx";

/** What belongs to the row above it. */
export const Nested = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 8,
  minWidth: 0,
  margin: "6px 0 6px 6px",
  paddingLeft: 12,
  borderLeft: `2px solid ${theme.vars.palette.line}`,
  "& h4": { ...theme.typography.caption, margin: 0, fontWeight: 600, color: theme.vars.palette.soft },
  "&:empty": { display: "none" },
}));

interface ValueProps {
  label: string;
  value: string;
  onChange(value: string): void;
}

/**
 * The label goes to the surrounding field, the rest to the input. The caller's value and handler
 * are spread after the field's props and so take precedence.
 */
export const TextField = ({ label, ...input }: ValueProps): ReactNode => (
  <StackedField label={label}>{(field) => <TextInput {...field} {...input} dense />}</StackedField>
);

/** A choice that also shows a value which its catalogue lacks, or that nothing is chosen. */
export function CatalogueChoice({
  label,
  choices,
  ...choice
}: ValueProps & { choices: readonly (string | { value: string; label?: string })[] }) {
  const listed = choices.map((entry) =>
    typeof entry === "string"
      ? { val: entry, label: entry }
      : { val: entry.value, label: entry.label || entry.value },
  );
  const { value } = choice;
  // Without this extra choice, a value that the catalogue lacks could not be shown. "Foo" appears
  // under its own name and "" as "Choose". The extra goes away once a listed value is chosen.
  const own = listed.some(({ val }) => val === value) ? [] : [{ val: value, label: value || "Choose" }];
  return <Choice {...choice} dense aria-label={label} choices={[...own, ...listed]} />;
}

interface ListProps {
  /** As the layout has it. */
  list: unknown;
  onChange(list: unknown[]): void;
}

/** Ticks some of a few names. A layout without the list offers all of them. */
export function NameChecks({ names, list, onChange }: ListProps & { names: string[] }) {
  // An item may be a record with a value, a record with a filter, or the bare name; { value:
  // "stamps" }, { filter: "stamps" } and "stamps" all count as "stamps".
  const nameOf = (item: unknown) => readText(readRecord(item).value ?? readRecord(item).filter ?? item);
  // A missing list ticks every name, an empty one none. A change is rebuilt from the known names,
  // so it comes out in their order, as bare names and without unknown ones.
  const ticked = Array.isArray(list) ? list.map(nameOf) : names;
  return (
    <div>
      {names.map((name) => (
        <CheckInput
          key={name}
          label={name}
          value={ticked.includes(name)}
          onChange={(isOn) =>
            onChange(names.filter((other) => (other === name ? isOn : ticked.includes(other))))
          }
        />
      ))}
    </div>
  );
}

/** A list of options, or with `idKey` "id" one of export actions. */
export function LabelledValues({
  label,
  idKey,
  list,
  onChange,
}: ListProps & { label: string; idKey: "value" | "id" }) {
  // A bare item "A4" becomes a row with that value and an empty label. Other fields of a record
  // are not carried into the row, so the next change drops them.
  const rows = readList(list).map((item) => {
    const { [idKey]: id = item, label } = readRecord(item);
    return { [idKey]: readText(id), label: readText(label) };
  });
  const columns = [
    { key: idKey, label: idKey === "id" ? "ID" : "Value" },
    { key: "label", label: "Label" },
  ];
  return (
    <RowsEditor<Record<string, string>>
      ordered
      label={label}
      rows={rows}
      onChange={onChange}
      newRow={{ [idKey]: "", label: "" }}
    >
      {(row, replace) => <TextFields columns={columns} row={row} onChange={replace} />}
    </RowsEditor>
  );
}
