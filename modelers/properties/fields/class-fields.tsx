import type { JsonRecord } from "#base/json";
import type { PropertyPopup } from "#modelers/frame";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, RowText, textColumn } from "../lists/row-fields.tsx";
import { fieldDetailsChanged, newClassField, readClassField } from "./class-field.ts";

export const classFieldColumns = [textColumn("name", "Name"), textColumn("implementation", "Value")];

export function ClassFieldDetails({ row, onChange }: RowProps) {
  const field = { row, onChange: (next: JsonRecord) => onChange(fieldDetailsChanged(next)) };
  return (
    <>
      <RowText {...field} member="name" label="Name" />
      <RowText {...field} member="stringValue" label="String value" />
      <RowText {...field} member="expression" label="Expression" isCode />
      <RowText {...field} member="string" label="String" lines={3} />
    </>
  );
}

/** The class fields of a task. */
export const classFields: PropertyPopup = listPopup("fields", {
  label: "Fields",
  columns: classFieldColumns,
  isReorderable: true,
  create: newClassField,
  readRow: readClassField,
  Details: ClassFieldDetails,
});
