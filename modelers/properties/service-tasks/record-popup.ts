import type { ComponentType } from "react";
import type { JsonRecord } from "#base/json";
import { type FormProps, type PopupEdit, popupEditor } from "#modelers/frame";
import type { DialogStyle } from "#modelers/kit";
import { readStoredRecord, writeStoredRecord } from "./stored-record.ts";

interface RecordDefinition extends DialogStyle {
  /** The members that the form edits, in their stored order. */
  readonly members: readonly string[];
  readonly Form: ComponentType<FormProps<JsonRecord>>;
}

/** The popup of a flat record that is stored only while one of its members is set. */
export const recordPopup = ({ members, ...popup }: RecordDefinition): PopupEdit =>
  popupEditor<JsonRecord>({
    ...popup,
    read: readStoredRecord,
    write: (record, { value }) => ({ value: writeStoredRecord(record, members, value) }),
  });
