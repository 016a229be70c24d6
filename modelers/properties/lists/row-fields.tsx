import type { ComponentProps } from "react";
import { type JsonRecord, readText } from "#base/json";
import { type Column, FormField, type Option, Select, Switch, TextInput } from "#modelers/kit";

/** A stored record under edit. Fields change one member and preserve the others. */
export interface RowProps {
  readonly row: JsonRecord;
  onChange(row: JsonRecord): void;
}

interface MemberProps extends RowProps {
  readonly member: string;
  readonly label: string;
  readonly isDisabled?: boolean;
}

export const textColumn = (member: string, title: string): Column<JsonRecord> => ({
  title,
  render: (row) => readText(row[member]),
});

type InputProps = Omit<ComponentProps<typeof TextInput>, "value" | "onChange">;

export const RowText = ({ row, member, onChange, ...input }: MemberProps & InputProps) => (
  <TextInput
    {...input}
    value={readText(row[member])}
    onChange={(text) => onChange({ ...row, [member]: text })}
  />
);

export const RowSelect = ({
  row,
  member,
  label,
  onChange,
  ...select
}: MemberProps & { readonly options: readonly Option[] }) => (
  <FormField label={label}>
    {(id) => (
      <Select
        {...select}
        id={id}
        value={readText(row[member])}
        onChange={(value) => onChange({ ...row, [member]: value })}
      />
    )}
  </FormField>
);

/** Reads `true` and "true"; writes a boolean. */
export const RowSwitch = ({ row, member, label, onChange, ...toggle }: MemberProps) => (
  <FormField label={label}>
    {(id) => (
      <Switch
        {...toggle}
        id={id}
        isChecked={String(row[member]) === "true"}
        onChange={(isChecked) => onChange({ ...row, [member]: isChecked })}
      />
    )}
  </FormField>
);
