import { Choice, DateField, dataTypeOf, TextInput } from "#shell/widgets";
import type { SearchColumn } from "./query/index.ts";

const truthValues = [
  { val: "true", label: "True" },
  { val: "false", label: "False" },
];

interface ValueFieldProps {
  column: SearchColumn;
  value: string;
  onChange(value: string): void;
}

/** The value of a condition, entered as its attribute's data type asks for. A new condition gets the focus. */
export function ValueField({ column, value, onChange }: ValueFieldProps) {
  const field = {
    value,
    onChange,
    dense: true,
    "aria-label": `Value of ${column.label}`,
    autoFocus: value === "",
  };
  const { control } = dataTypeOf(column.type);
  if (control === "boolean") return <Choice {...field} choices={truthValues} />;
  if (control === "date") return <DateField {...field} />;
  return <TextInput {...field} type={control === "number" ? "number" : "text"} />;
}
