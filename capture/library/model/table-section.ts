import { CompletionMemory, type TableParams } from "#capture/engines/table";
import type { CaptureDocument } from "./capture-document.ts";
import type { DocTypeSection } from "./doc-type.ts";
import { type DocumentField, DocumentFieldValue } from "./document-field.ts";
import { isEmptyValue } from "./field-kinds.ts";
import { FieldValidation } from "./field-validation.ts";
import type { Box } from "./page-rectangle.ts";
import { findTableRows, type TablePage } from "./table-completion.ts";
import { findTypedText } from "./typed-text.ts";

export interface CompletedCell {
  column: string;
  row: number;
  value: unknown;
  /** In page coordinates; empty for a cell that the row lacks. */
  rectangle: Box;
  pageIndex: number;
}

export interface TableCompletion {
  /** The first new row. The table now ends with `resultRows` from here on. */
  rowIndex: number;
  resultRows: CompletedCell[][];
  /** Nothing could be learned, since no confirmed value has a place on the pages. */
  lacksPlaces?: boolean;
}

export interface CompletionOptions {
  /** The last row that the user has confirmed; by default the table's last. */
  rowIndex?: number;
  params?: TableParams;
}

/** A document's fields of one section. The row operations concern its columns, so they leave a plain section as it is. */
export class TableSection {
  /** In the order of the type. */
  readonly fields: readonly DocumentField[];
  readonly #columns: readonly DocumentField[];
  readonly #memory = new CompletionMemory();

  constructor(
    readonly section: DocTypeSection,
    private readonly document: CaptureDocument,
  ) {
    this.fields = [...new Set(section.fields.flatMap(({ name }) => document.getField(name) ?? []))];
    this.#columns = this.fields.filter(({ isArray }) => isArray);
  }

  get isArray(): boolean {
    return this.section.isArray;
  }

  /** The visible columns; of a plain section, the visible fields. */
  get visibleFields(): DocumentField[] {
    return (this.isArray ? this.#columns : this.fields).filter(
      ({ docTypeField }) => docTypeField?.control.visible,
    );
  }

  get rowCount(): number {
    return Math.max(0, ...this.#columns.map(({ data }) => data.length));
  }

  emptyTrailingRowCount(): number {
    return this.rowCount - this.#filledRowCount(this.rowCount);
  }

  /** Fills the shorter columns with empty rows. */
  padColumns(): void {
    const { rowCount } = this;
    for (const column of this.#columns) column.padRows(rowCount);
  }

  /** Inserts empty rows before `rowIndex`. A selection moves with its row. */
  insertRows(rowIndex: number, count: number): void {
    this.padColumns();
    for (const { data } of this.#columns)
      data.insertRange(
        Math.max(0, rowIndex),
        Array.from({ length: count }, () => new DocumentFieldValue()),
      );
    this.#moveSelection(rowIndex, (index) => index + count);
  }

  /** A selection moves with its row. From a deleted row it goes to the nearest, or without `keepSelection` away. */
  deleteRows(rowIndex: number, count: number, keepSelection = true): void {
    if (rowIndex < 0 || count <= 0) return;
    for (const { data } of this.#columns) data.deleteRange(rowIndex, count);
    this.document.countErrors();
    this.#moveSelection(rowIndex, (index) => {
      if (index >= rowIndex + count) return index - count;
      return keepSelection ? Math.min(rowIndex, this.rowCount - 1) : -1;
    });
  }

  /**
   * Learns from the confirmed rows, of which those that were typed are first looked for on the document's pages, and
   * replaces all later ones by the rows that it finds. When it finds none, the table stays as it is.
   */
  autocomplete(
    document: { children: Iterable<TablePage> },
    options: CompletionOptions = {},
  ): TableCompletion {
    const pages = [...document.children];
    const rowIndex = this.#filledRowCount(Math.min(this.rowCount, (options.rowIndex ?? this.rowCount) + 1));
    const hasPlaces = this.#placeRows(rowIndex, pages);
    const found = findTableRows(this.#columns, rowIndex, pages, options.params, this.#memory);
    if (!found.length)
      return { rowIndex: this.rowCount, resultRows: [], ...(!hasPlaces && { lacksPlaces: true }) };

    for (const [position, column] of this.#columns.entries()) {
      column.data.deleteRange(rowIndex, column.data.length);
      column.padRows(rowIndex);
      column.data.addRange(found.flatMap((cells) => cells[position] ?? []));
      if (column.docTypeField) FieldValidation.parseAndValidateRows(column.docTypeField, column, rowIndex);
    }
    this.#moveSelection(rowIndex, (index) => Math.min(index, this.rowCount - 1));
    const resultRows = found.map((cells) =>
      cells.map(({ arrayIndex, value, locationRect, pageId }, position) => ({
        column: this.#columns[position]?.name ?? "",
        row: arrayIndex,
        value,
        rectangle: locationRect.toJson(),
        pageIndex: pages.findIndex(({ id }) => id === pageId),
      })),
    );
    return { rowIndex, resultRows };
  }

  /** Finds the values of the first rows that have no place. False when none of the rows has one then. */
  #placeRows(count: number, pages: readonly TablePage[]): boolean {
    const cells = Array.from({ length: count }, (_, index) =>
      this.#columns.flatMap((documentField) => {
        const value = documentField.data.get(index);
        return value ? [{ documentField, index, value }] : [];
      }),
    );
    // The unmistakable values of a table show where to look for the others.
    for (const mayGuess of [false, false, true])
      for (const { value, ...selection } of cells.flat())
        if (value.locationRect.isEmpty)
          Object.assign(value, findTypedText(selection, value.value, pages, value, mayGuess));
    return cells.flat().some(({ value }) => !value.locationRect.isEmpty);
  }

  /** The first `limit` rows, less the empty ones at their end. */
  #filledRowCount(limit: number): number {
    const counts = this.#columns.map(
      ({ data }) => [...data].slice(0, limit).findLastIndex(({ value }) => !isEmptyValue(value)) + 1,
    );
    return Math.max(0, ...counts);
  }

  /** For a selection at or below `firstRow`, `move` gives the new row, or -1 for none. */
  #moveSelection(firstRow: number, move: (index: number) => number): void {
    const selection = this.document.selectedField;
    if (!selection || selection.index < firstRow || !this.#columns.includes(selection.documentField)) return;
    const index = move(selection.index);
    this.document.select(index < 0 ? undefined : { ...selection, index }, true);
  }
}
