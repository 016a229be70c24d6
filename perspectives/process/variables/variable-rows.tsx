import { type TypedValue, TypedValueListEditor } from "#shell/widgets";

interface VariableRowsProps {
  rows: readonly TypedValue[];
  onChange(rows: TypedValue[]): void;
}

/** Entry of new variables, each with its type. */
export const VariableRows = ({ rows, onChange }: VariableRowsProps) => (
  <TypedValueListEditor
    canAdd
    canEdit
    canRemove
    validateJson
    serviceName="workflow"
    inputFields={rows}
    setInputFields={onChange}
  />
);

/** Whether all rows have a name and a valid value. */
export const areComplete = (rows: readonly TypedValue[]): boolean =>
  rows.every(({ name, valid }) => valid && name.trim() !== "");
