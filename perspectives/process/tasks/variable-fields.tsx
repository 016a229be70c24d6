import { Box, FormHelperText } from "@mui/material";
import { type Ref, useImperativeHandle, useState } from "react";
import type { JsonRecord } from "#base/json";
import type { ReadingOptions } from "#content/forms";
import { typeOfValue } from "#content/variables";
import { areComplete, VariableRows } from "#perspectives/process/variables";
import { type TypedValue, TypedValueListEditor } from "#shell/widgets";
import type { FormResult } from "./form-variables.ts";

export interface FormHandle {
  /** Validates the entries and hands them over. */
  getFormData(options?: ReadingOptions): Promise<FormResult>;
}

/** What the task form gives to whatever shows its fields. */
export interface FieldsProps {
  /** The values to start with; later changes are ignored. */
  data: JsonRecord;
  /** Variable types by field, where they are known. */
  types: Readonly<Record<string, string>>;
  /** Called when the user changes a value. */
  onChange(): void;
  ref: Ref<FormHandle>;
}

/** A task's data as typed variables: values can be changed, and further variables added. */
export function VariableFields({ data, types, onChange, ref }: FieldsProps) {
  const [initialData] = useState(data);
  const [given, setGiven] = useState(() =>
    Object.entries(data).map(([name, value]) => toRow(name, value, types[name])),
  );
  const [added, setAdded] = useState<TypedValue[]>([]);
  const rows = [...given, ...added];
  const repeated = rows.find(
    ({ name }, at) => name !== "" && rows.findIndex((row) => row.name === name) < at,
  );
  useImperativeHandle(ref, () => ({
    getFormData: async () => ({
      initialData,
      formData: Object.fromEntries(rows.map(({ name, value }) => [name, value])),
      types: Object.fromEntries(rows.map(({ name, type }) => [name, type])),
      problems: rows.filter((row) => row === repeated || !areComplete([row])),
    }),
  }));
  const change = (setRows: typeof setAdded) => (next: TypedValue[]) => {
    setRows(next);
    onChange();
  };
  return (
    <Box sx={{ display: "grid", gap: 2 }}>
      <TypedValueListEditor
        validateJson
        serviceName="workflow"
        inputFields={given}
        setInputFields={change(setGiven)}
      />
      <VariableRows rows={added} onChange={change(setAdded)} />
      {repeated && (
        <FormHelperText error role="alert">
          There is already a variable {repeated.name}.
        </FormHelperText>
      )}
    </Box>
  );
}

/** The row keeps the very value until it is edited, which tells that it needn't be written. */
function toRow(name: string, value: unknown, known?: string): TypedValue {
  const type = known ?? typeOfValue(value);
  return {
    name,
    type,
    value,
    text: type === "json" ? JSON.stringify(value) : String(value ?? ""),
    valid: true,
  };
}
