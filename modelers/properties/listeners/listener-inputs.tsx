/*
 * Holds the form parts that the listener forms share: the names of the called code, the mail and
 * the class fields. Each part shows the listener in `row` and hands back a changed copy through
 * `onChange`, leaving derived members such as `implementation` to the caller. The only state kept
 * here is which class field is selected.
 */
import { useState } from "react";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { ListEditor } from "#modelers/kit";
import { newClassField, readClassField } from "../fields/class-field.ts";
import { ClassFieldDetails, classFieldColumns } from "../fields/class-fields.tsx";
import { type RowProps, RowText } from "../lists/row-fields.tsx";
import { type MailMember, mailInfoOf, mailLabels, mandatoryMailMembers } from "./mail-info.ts";

/** The three ways to name the code that a listener calls. */
export const ImplementationInputs = (props: RowProps & { readonly className?: string }) => (
  <>
    <RowText {...props} member="className" label="Class" isCode />
    <RowText {...props} member="expression" label="Expression" isCode />
    <RowText {...props} member="delegateExpression" label="Delegate expression" isCode />
  </>
);

/** In the order of the form, which has two columns. */
const mailInputs: readonly (readonly [member: MailMember, lines: number])[] = [
  ["mailtaskto", 1],
  ["mailtaskfrom", 1],
  ["mailtaskcc", 1],
  ["mailtaskbcc", 1],
  ["mailtasksubject", 1],
  ["mailtaskcharset", 1],
  ["mailtasktext", 2],
  ["mailtaskhtml", 2],
  ["mailtasktextvar", 1],
  ["mailtaskhtmlvar", 1],
  ["mailtaskheaders", 2],
];

/** `showsErrors` marks the mandatory inputs that are empty. */
export function MailInputs({ row, showsErrors, onChange }: RowProps & { readonly showsErrors: boolean }) {
  // `mailInfoOf` also accepts a listener without a mail, so the first edit stores the record it
  // returned together with the changed member.
  const mailInfo = mailInfoOf(row);
  return (
    <div className="linstener-email-fields-container">
      {mailInputs.map(([member, lines]) => {
        // An optional input is never marked, however empty, and a mandatory one loses its mark as
        // soon as it has text.
        const isRequired = mandatoryMailMembers.includes(member);
        return (
          <RowText
            key={member}
            id={member}
            className="linstener-email-field"
            row={mailInfo}
            member={member}
            label={mailLabels[member]}
            lines={lines}
            isRequired={isRequired}
            isInvalid={showsErrors && isRequired && readText(mailInfo[member]) === ""}
            onChange={(next) => onChange({ ...row, mailInfo: next })}
          />
        );
      })}
    </div>
  );
}

/**
 * The conversion is for display only; the stored fields stay as they are until one is edited.
 */
const fieldColumns = classFieldColumns.map(({ title, render }) => ({
  title,
  // Generated fields are stored without the text that the table shows.
  render: (field: JsonRecord, index: number) => render(readClassField(field), index),
}));

/** The class fields of the listener `row`. */
export function FieldList({ row, onChange }: RowProps) {
  // At -1 no field is selected, since no item has that index.
  const [selected, setSelected] = useState(-1);
  // A new array at each render, which `onChange` below compares by identity with the one it gets
  // back.
  const items = readList(row.fields).map(readRecord);
  return (
    <div className="field-grid">
      <ListEditor
        label="Fields"
        list={{ items, selected }}
        columns={fieldColumns}
        isReorderable
        emptyText="Select a field, or add one."
        create={newClassField}
        renderDetails={(field, change) => <ClassFieldDetails row={field} onChange={change} />}
        onChange={(list) => {
          // The selection stays local. If the list returns the same array, no field has changed,
          // and the listener isn't reported as edited.
          setSelected(list.selected);
          if (list.items !== items) onChange({ ...row, fields: list.items });
        }}
      />
    </div>
  );
}
