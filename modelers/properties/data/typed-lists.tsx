import { type JsonRecord, readText } from "#base/json";
import type { PropertyEditor } from "#modelers/frame";
import { isFormData } from "../forms/form-data.ts";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, textColumn } from "../lists/row-fields.tsx";
import {
  dataPropertyFormat,
  formPropertyFormat,
  getTypeDisplayLabel,
  newTypedRow,
  readTypedRow,
  type TypedRowFormat,
  typedRowError,
  valueText,
} from "./typed-row.ts";
import { TypedRowDetails } from "./typed-row-details.tsx";

/** What the two popups have in common. */
const typedList = (format: TypedRowFormat) =>
  ({
    size: "large",
    className: "typed-list-popup",
    isReorderable: true,
    validatesOnAdd: true,
    errorBannerClass: "data-objects-error",
    ownsErrors: true,
    create: (rows: readonly JsonRecord[]) => newTypedRow(format, rows),
    readRow: readTypedRow,
    validate: (row: JsonRecord) => typedRowError(format, row),
  }) as const;

const columnsOf = ({ members }: TypedRowFormat) => [
  textColumn(members.id, "Id"),
  textColumn(members.name, "Name"),
  { title: "Type", render: (row: JsonRecord) => getTypeDisplayLabel(readText(row[members.type])) },
];

const DataPropertyDetails = ({ row, onChange }: RowProps) => (
  <>
    <TypedRowDetails format={dataPropertyFormat} row={row} isDisabled={isFormData(row)} onChange={onChange} />
    {isFormData(row) && (
      <p className="field-note">This data object belongs to a form and can't be changed.</p>
    )}
  </>
);

const FormPropertyDetails = ({ row, onChange }: RowProps) => (
  <TypedRowDetails format={formPropertyFormat} row={row} isDisabled={false} onChange={onChange} />
);

/** The data objects of a process: the variables that each instance starts with. */
export const dataProperties: PropertyEditor = {
  type: "data-properties",
  ...listPopup({
    ...typedList(dataPropertyFormat),
    member: "items",
    noun: "data object",
    label: "All data objects of the process",
    columns: [
      ...columnsOf(dataPropertyFormat),
      { title: "Value", render: ({ dataproperty_value: value }) => (value === "" ? '""' : valueText(value)) },
    ],
    removalError: (row) =>
      isFormData(row)
        ? "This data object belongs to a form. Remove the form from its user tasks instead."
        : undefined,
    Details: DataPropertyDetails,
  }),
};

export const formProperties: PropertyEditor = {
  type: "form-properties",
  ...listPopup({
    ...typedList(formPropertyFormat),
    member: "formProperties",
    noun: "form property",
    plural: "form properties",
    emptySummary: "No form properties",
    label: "Properties",
    columns: columnsOf(formPropertyFormat),
    Details: FormPropertyDetails,
  }),
};
