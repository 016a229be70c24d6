import type { ComponentType } from "react";
import type { JsonRecord } from "#base/json";
import { type FormProps, type PropertyEditor, popupEditor } from "#modelers/frame";
import type { DialogStyle } from "#modelers/kit";
import { hasValue, readStoredRecord, writeStoredRecord } from "./stored-record.ts";

interface RecordDefinition extends DialogStyle {
  /** The members that the form edits, in their stored order. */
  readonly members: readonly string[];
  readonly Form: ComponentType<FormProps<JsonRecord>>;
}

/** Never shows the value itself, which may hold secrets. */
export const displayConfigured = (value: unknown): string | undefined =>
  hasValue(value) ? "Configured" : undefined;

/** The summary and the popup of a flat record that is stored only while one of its members is set. */
export const recordPopup = ({ members, ...popup }: RecordDefinition): Omit<PropertyEditor, "type"> => ({
  display: displayConfigured,
  edit: popupEditor<JsonRecord>({
    ...popup,
    read: readStoredRecord,
    write: (record, { value }) => ({ value: writeStoredRecord(record, members, value) }),
  }),
});
