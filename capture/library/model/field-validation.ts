/** The routines by which values get into a document. Each keeps the row's error and the document's count true. */
import { DateParser } from "../base/date-parser.ts";
import type { ChangeNotification } from "../base/notifications.ts";
import type { Subscribable } from "../base/stream.ts";
import type { CaptureDocument } from "./capture-document.ts";
import type { DocTypeField } from "./doc-type-field.ts";
import { type DocumentField, DocumentFieldValue } from "./document-field.ts";
import type { FieldError } from "./field-kinds.ts";
import type { FieldNavigator, FormValidator, NavigationModeName } from "./field-navigator.ts";
import { PageRectangle } from "./page-rectangle.ts";
import type { TablePage } from "./table-completion.ts";
import { findTypedText, type TextPlace } from "./typed-text.ts";

export interface FieldSelection {
  documentField: DocumentField;
  /** The row; 0 for a plain field. */
  index: number;
}

export interface SelectionChange {
  oldValue: FieldSelection | undefined;
  newValue: FieldSelection | undefined;
}

/** True when the selections differ in field or row. */
export const selectionChanged = (a: FieldSelection | undefined, b: FieldSelection | undefined): boolean =>
  a?.documentField !== b?.documentField || a?.index !== b?.index;

/** Besides the one where the value was read. An invoice's total often stands on a page that the user doesn't see. */
const maxSearchedPages = 5;

export const FieldValidation = {
  /** Sets a value as it is. Its error is in place before the row notifies. */
  validate(
    value: unknown,
    docTypeField: DocTypeField,
    field: DocumentField,
    index: number,
  ): FieldError | null {
    const row = field.data.get(index);
    if (!row) return null;
    setValue(row, value, docTypeField);
    field.document?.countErrors();
    return row.fieldError;
  },

  /** Sets a text, or a row's own value, in the form in which it is stored. What can't be parsed stays as it is. */
  parseAndValidate(
    source: unknown,
    docTypeField: DocTypeField,
    field: DocumentField,
    index: number,
  ): FieldError | null {
    const value = source instanceof DocumentFieldValue ? source.value : source;
    return FieldValidation.validate(toStoredForm(value, docTypeField), docTypeField, field, index);
  },

  /**
   * `parseAndValidate` for a typed text, which gets its own place on the pages, or none.
   * @param pages the first is the one that the user sees. In a long document, most others aren't searched.
   * @param near where the value was read; by default its present place
   */
  enterText(
    text: string,
    { documentField, index }: FieldSelection,
    pages: readonly TablePage[],
    near?: TextPlace,
  ): FieldError | null {
    const { docTypeField } = documentField;
    const row = documentField.data.get(index);
    if (!row || !docTypeField) return null;
    const before = near ?? row;
    const searched = pages.filter(
      (page, position) => position < maxSearchedPages || page.id === before.pageId,
    );
    const place = findTypedText({ documentField, index }, text, searched, before);
    row.locationRect = place?.locationRect ?? new PageRectangle();
    row.pageId = place?.pageId ?? pages[0]?.id ?? -1;
    return FieldValidation.parseAndValidate(text, docTypeField, documentField, index);
  },

  /** `parseAndValidate` for a column's rows from `firstIndex` on. It counts the document's errors only once. */
  parseAndValidateRows(docTypeField: DocTypeField, field: DocumentField, firstIndex: number): void {
    for (const row of [...field.data].slice(firstIndex))
      setValue(row, toStoredForm(row.value, docTypeField), docTypeField);
    field.document?.countErrors();
  },

  updateFieldConfirmation(field: DocumentField, row: DocumentFieldValue, mustConfirm: boolean): void {
    row.mustConfirm = mustConfirm;
    field.document?.countErrors();
  },

  /**
   * Makes a filter that reduces a document's `observable` to its selection changes. Only with `always` does it
   * pass those that end with no selection.
   */
  filterSelectedFields(always = false) {
    return (notices: Subscribable<ChangeNotification>): Subscribable<SelectionChange> => ({
      subscribe: (listener, signal) =>
        notices.subscribe(({ notifications }) => {
          for (const notice of notifications.filter(({ property }) => property === "selectedField")) {
            const { oldValue, newValue } = notice as SelectionChange;
            if (always || newValue) listener({ oldValue, newValue });
          }
        }, signal),
    });
  },

  /**
   * Moves on after a value was picked: always with a `mode`, else only with on-image navigation, and only from
   * a value without an issue. True when it moved.
   */
  autoNavigateValue(
    row: DocumentFieldValue,
    controls: { imageNavigate: boolean; issueNavigate: boolean },
    navigator: FieldNavigator,
    validator: FormValidator,
    document: CaptureDocument,
    mode?: NavigationModeName,
  ): boolean {
    if (mode) return navigator.next(mode, document);
    if (!controls.imageNavigate || row.hasIssue) return false;
    if (!controls.issueNavigate && navigator.mode !== "Error") return navigator.next("DocField", document);
    return !validator.validateDocument(document) && navigator.next("DocError", document);
  },
};

function setValue(row: DocumentFieldValue, value: unknown, docTypeField: DocTypeField): void {
  row.fieldError = docTypeField.validateValue({ value, choices: row.choices });
  row.value = value;
}

function toStoredForm(value: unknown, docTypeField: DocTypeField): unknown {
  const parsed = docTypeField.parseValue(value, true);
  return parsed instanceof Date ? DateParser.roundTrip.format(parsed) : parsed;
}
