/*
 * Edits the document of a signature task in one popup, although its values are spread over several
 * properties of the task. `readDocument` gathers them from the shape into a flat draft, the form
 * shows the fields of the source in `docCreateType`, and `writeDocument` spreads the draft over
 * the properties again or returns an error.
 */
import { type JsonRecord, readText } from "#base/json";
import { type FormProps, type PropertyPopup, popupEditor, useEditorVariant } from "#modelers/frame";
import { FieldColumns, RadioGroup } from "#modelers/kit";
import { RowSwitch, RowText } from "../lists/row-fields.tsx";
import { fromContent, fromUrl, readDocument, writeDocument } from "./signature-document.ts";
import { valuesOf } from "./task-values.ts";

/**
 * The source itself is not stored. `readDocument` derives it: a task with both a file name and a
 * content opens on the content, any other on the URL.
 */
const sources = [
  { value: fromUrl, label: "From a URL" },
  { value: fromContent, label: "From file content" },
];

/**
 * Changing the source sets just `docCreateType`, so the fields of the other source stay in the
 * draft and are there again on switching back. `writeDocument` empties them on saving.
 */
function DocumentForm({ draft, onChange }: FormProps<JsonRecord>) {
  const { hasCallback } = useEditorVariant().signature;
  const fields = { row: draft, onChange };
  return (
    <>
      <RadioGroup
        label="Source"
        value={readText(draft.docCreateType)}
        options={sources}
        onChange={(docCreateType) => onChange({ ...draft, docCreateType })}
      />
      {draft.docCreateType === fromUrl ? (
        <RowText {...fields} member="documentUrl" label="Document URL" isRequired />
      ) : (
        <>
          <FieldColumns>
            <RowText {...fields} member="fileName" label="File name" isRequired />
            <RowSwitch {...fields} member="isBase64" label="Content is base64" />
          </FieldColumns>
          <RowText {...fields} member="fileContent" label="File content" lines={3} isRequired />
        </>
      )}
      <FieldColumns>
        <RowText {...fields} member="docName" label="Document name" />
        <RowText {...fields} member="linkExpireDays" label="Days until the link expires" />
        <RowText {...fields} member="autoExpireDays" label="Days until the document expires" />
        <RowText {...fields} member="autoDeleteDays" label="Days until the document is deleted" />
        {hasCallback && (
          <>
            <RowText {...fields} member="eventsCallbackUrl" label="Events callback URL" />
            <RowText {...fields} member="externalId" label="External id" />
          </>
        )}
      </FieldColumns>
    </>
  );
}

/** The document that a signature task creates. It is stored in ten properties. */
export const signatureDocument: PropertyPopup = {
  type: "signature-document-configuration",
  ...popupEditor<JsonRecord>({
    className: "document-cfg-popup",
    ownsErrors: true,
    // The edited property holds a URL, so an object gives no draft. An empty string or null counts
    // as a URL that isn't filled in yet.
    read: (value, { shape }) =>
      value && typeof value === "object" ? undefined : readDocument(value, valuesOf(shape)),
    // The stored values go along so that an unchanged draft gives back the stored value and
    // touches no other property.
    write: (draft, { value, shape }) => writeDocument(draft, value, valuesOf(shape)),
    Form: DocumentForm,
  }),
};
