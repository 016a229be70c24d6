import { enumOf } from "../base/json.ts";
import type { CaptureDocument } from "./capture-document.ts";
import { type FieldSelection, selectionChanged } from "./field-validation.ts";
import type { TableSection } from "./table-section.ts";

/** `Field` visits every value, `Error` those with an issue. */
export const NavigationMode = enumOf("Field", "Error", "None", "DocField");
export type NavigationMode = keyof typeof NavigationMode;

/** With "Doc" in front, a move stays inside its document. */
export type NavigationModeName = NavigationMode | `Doc${NavigationMode}`;

/** What is needed of `ZRModel`. */
interface Model {
  activeSession: { batch: { documents: readonly CaptureDocument[] } | undefined };
}

/** Moves the selection through the visible values of the active batch; through a table, row by row. */
export class FieldNavigator {
  mode: NavigationMode = NavigationMode.Field;

  static getSection({ documentField }: FieldSelection): TableSection | undefined {
    return documentField.document?.getTableSection(documentField);
  }

  constructor(
    private readonly model: Model,
    /** Its `navigation` switch says whether the last move ended in a table. */
    private readonly tableService?: { navigation: boolean },
  ) {}

  /** Wraps at the end. `document` is where to start, by default the one with the selection. True when it moved. */
  next(mode: NavigationModeName = this.mode, document?: CaptureDocument): boolean {
    return this.#move(1, mode, document);
  }

  previous(mode: NavigationModeName = this.mode, document?: CaptureDocument): boolean {
    return this.#move(-1, mode, document);
  }

  #move(direction: 1 | -1, mode: NavigationModeName, from: CaptureDocument | undefined): boolean {
    const documents = this.model.activeSession.batch?.documents ?? [];
    const start = from ?? documents.find(({ selectedField }) => selectedField) ?? documents[0];
    if (!start || mode.endsWith("None")) return false;

    const values = (mode.startsWith("Doc") ? [start] : documents).flatMap(listValues);
    if (direction < 0) values.reverse();
    const current = values.findIndex((value) => !selectionChanged(value, start.selectedField));
    const first =
      current < 0 ? values.findIndex(({ documentField }) => documentField.document === start) : current;
    const split = Math.max(first, 0);
    const found = [...values.slice(split), ...values.slice(0, split)]
      .slice(current < 0 ? 0 : 1)
      .find(({ documentField, index }) => !mode.endsWith("Error") || documentField.data.get(index)?.hasIssue);
    const document = found?.documentField.document;
    if (!document) return false;
    if (this.tableService) this.tableService.navigation = found.documentField.isArray;
    document.selectedField = found;
    return true;
  }
}

/** Validates the documents of the active batch. */
export class FormValidator {
  constructor(private readonly model: Model) {}

  /** True when no visible value has an issue. */
  validateDocument(document: CaptureDocument): boolean {
    document.validateValues();
    return document.countErrors() === 0;
  }

  validateBatch(): boolean {
    const documents = this.model.activeSession.batch?.documents ?? [];
    return documents.map((document) => this.validateDocument(document)).every(Boolean);
  }
}

/** A table stands where its first column does. */
function listValues(document: CaptureDocument): FieldSelection[] {
  const entries = document.visibleNodeList.map((field) => document.getTableSection(field) ?? field);
  return [...new Set(entries)].flatMap((entry) => {
    const [fields, length] = "visibleFields" in entry ? [entry.visibleFields, entry.rowCount] : [[entry], 1];
    return Array.from({ length }, (_, index) =>
      fields.filter(({ data }) => index < data.length).map((documentField) => ({ documentField, index })),
    ).flat();
  });
}
