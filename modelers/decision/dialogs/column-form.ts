/** The content and the checks of the column dialog. */
import type { ColumnData, ColumnType } from "../model/columns.ts";
import type { ColumnRecord } from "../model/decision-table-json.ts";
import { isAllowedValue, readTypedValue } from "../model/value-rules.ts";

export interface ColumnDialogData {
  readonly columnType: ColumnType;
  /** The edited column; absent for a new one. */
  readonly column?: ColumnRecord;
  /** All inputs, or all outputs. */
  readonly columns: readonly ColumnRecord[];
}

/** The allowed values stay in the form while the chosen type has none. */
export type ColumnForm = Required<ColumnData>;

export const initialForm = ({ column }: ColumnDialogData): ColumnForm => ({
  columnLabel: String(column?.label ?? ""),
  variableName: String(column?.variableId ?? ""),
  variableType: column?.type || "string",
  allowedValues: column?.entries ? column.entries.map(String) : "",
});

const outputTypes = ["string", "number", "boolean", "date", "dateTime", "json", "duration"];

export const variableTypes = (columnType: ColumnType): string[] =>
  columnType === "input" ? [...outputTypes, "collection"] : outputTypes;

export const hasAllowedValues = (type: string): boolean => !["boolean", "json", "collection"].includes(type);

/** Adds the value that a typed text stands for, if any. */
export function addAllowedValue(form: ColumnForm, text: string): ColumnForm {
  const { variableType, allowedValues } = form;
  if (text.trim() === "" || !hasAllowedValues(variableType)) return form;
  const value = readTypedValue(variableType, text);
  return allowedValues.includes(value) ? form : { ...form, allowedValues: [...allowedValues, value] };
}

export const rejectedValues = ({ variableType, allowedValues }: ColumnForm): string[] =>
  [...allowedValues].filter((value) => !isAllowedValue(variableType, value));

/** The messages of each field. The form is valid if there are none. */
export function findErrors(form: ColumnForm, { column, columns }: ColumnDialogData) {
  const { columnLabel, variableName } = form;
  const isValueTaken = (value: string, field: "label" | "variableId") =>
    value !== "" &&
    columns.some(
      (other) => other !== column && String(other[field] ?? "").toLowerCase() === value.toLowerCase(),
    );
  const messages = (...candidates: (string | false)[]) => candidates.filter((message) => message !== false);
  return {
    columnLabel: messages(isValueTaken(columnLabel, "label") && "Column label should be unique"),
    variableName: messages(
      variableName === "" && "Variable name is required.",
      isValueTaken(variableName, "variableId") && "Variable name should be unique",
      !/^([A-Za-z_$][\w$]*)?$/.test(variableName) &&
        "Variable name can not start with number or contain special characters.",
    ),
    allowedValues: messages(rejectedValues(form).length > 0 && "Please provide valid input"),
  };
}

export function formResult(form: ColumnForm): ColumnData {
  const { allowedValues: _hidden, ...withoutValues } = form;
  return hasAllowedValues(form.variableType) ? form : withoutValues;
}
