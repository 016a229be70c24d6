import { type JsonRecord, readText } from "#base/json";
import { type EditorVariant, type PropertyPopup, useEditorVariant } from "#modelers/frame";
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
const typedList = (format: TypedRowFormat, { typedRows }: EditorVariant) =>
  ({
    size: "large",
    className: "typed-list-popup",
    isReorderable: true,
    validatesOnAdd: true,
    errorBannerClass: "data-objects-error",
    ownsErrors: true,
    create: (rows: readonly JsonRecord[]) => newTypedRow(format, rows, typedRows),
    readRow: readTypedRow,
    validate: (row: JsonRecord) => (typedRows.isValidated ? typedRowError(format, row) : undefined),
  }) as const;

const columnsOf = ({ members }: TypedRowFormat) => [
  textColumn(members.id, "Id"),
  textColumn(members.name, "Name"),
  { title: "Type", render: (row: JsonRecord) => getTypeDisplayLabel(readText(row[members.type])) },
];

function DataPropertyDetails({ row, onChange }: RowProps) {
  const isLocked = useEditorVariant().typedRows.locksFormData && isFormData(row);
  return (
    <>
      <TypedRowDetails format={dataPropertyFormat} row={row} isDisabled={isLocked} onChange={onChange} />
      {isLocked && <p className="field-note">This data object belongs to a form and can't be changed.</p>}
    </>
  );
}

const FormPropertyDetails = ({ row, onChange }: RowProps) => (
  <TypedRowDetails format={formPropertyFormat} row={row} isDisabled={false} onChange={onChange} />
);

/** The data objects of a model: the variables that each instance starts with. */
const dataProperties = (variant: EditorVariant): PropertyPopup =>
  listPopup("data-properties", {
    ...typedList(dataPropertyFormat, variant),
    label: `All data objects of the ${variant.subject.toLowerCase()}`,
    columns: [
      ...columnsOf(dataPropertyFormat),
      { title: "Value", render: ({ dataproperty_value: value }) => (value === "" ? '""' : valueText(value)) },
    ],
    removalError: (row) =>
      variant.typedRows.locksFormData && isFormData(row)
        ? "This data object belongs to a form. Remove the form from its user tasks instead."
        : undefined,
    Details: DataPropertyDetails,
  });

const formProperties = (variant: EditorVariant): PropertyPopup =>
  listPopup("form-properties", {
    ...typedList(formPropertyFormat, variant),
    label: "Properties",
    columns: columnsOf(formPropertyFormat),
    Details: FormPropertyDetails,
  });

export const typedListPopups = (variant: EditorVariant): PropertyPopup[] => [
  dataProperties(variant),
  formProperties(variant),
];
