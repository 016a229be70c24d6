/*
 * Keeps a document's selection, current page and table rows in step between the host, which calls
 * the methods, and the user, whose changes arrive through subscriptions made in the constructor.
 * Both ways end in sendMessage, which falls silent once the signal is aborted. One flag holds back
 * selection changes that the handler makes itself, so it can announce them in the right order;
 * another keeps a value that came from outside from being echoed. Table changes pass through
 * #changeTable, which fixes the order of reset, row message and selection.
 */
import { messageOf } from "#base/result";
import {
  CaptureDocument,
  type DocTypeSection,
  type DocumentNode,
  type FieldSelection,
  FieldValidation,
  PageRectangle,
  Stream,
  type TableSection,
} from "#capture/library";
import { WidgetError, WidgetErrorCode } from "../api/errors.ts";
import type { TableRows } from "../api/host.ts";
import type { TableRequest, TableService } from "../page/table-service.ts";
import { log } from "../services.ts";
import {
  invalidField,
  invalidParameter,
  missingParameter,
  type RawValue,
  type WidgetMessage,
} from "./messages.ts";
import { _retrieveIndex, type NavigationRequest } from "./navigation.ts";

export interface FieldRequest {
  name: string;
  /** The row of a table cell. */
  tableIndex?: number | null;
  /**
   * Null or undefined leaves the value alone, while an empty string replaces it.
   */
  fieldValue?: unknown;
  /** Without it, the activation confirms the value. */
  mustConfirm?: boolean;
}

/**
 * Serves the requests for one document, and reports its changes as messages. No operation throws: it logs
 * its failure and returns it.
 */
export class MessageHandler {
  readonly handleMessage = new Stream<WidgetMessage>();
  /** The current page followed a value that the host activated. The host isn't told. */
  readonly update = new Stream<{ target: "PageIndex"; value: number }>();
  /** -1 until the first activation. */
  _pageIndex = -1;
  /** The handler itself is changing the selection, and will announce that. */
  #ignoreFieldChange = false;
  /** The value is being changed from outside, and mustn't be sent back. */
  #updatingLocalSelectValue = false;
  #stopWatchingValue: (() => void) | undefined;

  constructor(
    readonly node: DocumentNode,
    readonly document: CaptureDocument,
    private readonly tableService: TableService,
    private readonly signal: AbortSignal,
  ) {
    FieldValidation.filterSelectedFields(true)(document.observable).subscribe(() => {
      // The watch moves to the new row even when the flag suppresses the announcement, or later
      // edits would be reported for the old row.
      this.#watchSelectedValue();
      if (!this.#ignoreFieldChange) this.updateSelectField();
    }, signal);
    // The document may come with a selection from an earlier activation, which the subscription
    // above wouldn't report as a change.
    this.#watchSelectedValue();
    const stopFollowingScripts = document.scriptChanged.subscribe((changed) => {
      // The watched value has been announced already.
      if (CaptureDocument.selectionChanged(changed, document.selectedField)) this.#announceValue(changed);
    });
    // These two subscriptions were made without the signal, so they have to be ended by hand.
    signal.addEventListener("abort", () => {
      stopFollowingScripts();
      this.#stopWatchingValue?.();
    });
    this._handleTableOperations();
  }

  activatePage(request: NavigationRequest): WidgetError | null {
    return this.#attempt("_activatePage", () => {
      log.trace(`(Widget.ActivatePage: target: ${request.target} index: ${request.index})`);
      const { index, error } = _retrieveIndex(this.node.children.length, this._pageIndex, request);
      if (error) throw error;
      // Activating the current page counts as success but sends nothing, so repeated requests
      // don't reach the host as new events.
      if (index === this._pageIndex) return;
      // Set before the message, because a listener may call back and must find the new page.
      this._pageIndex = index;
      this.sendMessage({ messageId: "WidgetPageActivated", data: { index } });
    });
  }

  /** Also activates a plain field. */
  activateCell({ name, tableIndex, fieldValue, mustConfirm = false }: FieldRequest): WidgetError | null {
    return this.#attempt("_activateField", () => {
      // A missing or null index has to become -1, since Number(null) is 0 and would look like the
      // first row. The selection then uses row 0.
      const row = Number(tableIndex ?? -1);
      log.trace(
        row > -1
          ? `(Widget.ActivateCell: field: ${name}, row: ${row})`
          : `(Widget.ActivateField: field: ${name})`,
      );
      if (!name) {
        log.error("Field name not provided", "MessageHandler._activateField");
        throw missingParameter("name");
      }
      const documentField = this.document.getField(name);
      if (!documentField) throw invalidField(name);
      const selection = { documentField, index: row > -1 ? row : 0 };
      const value = documentField.data.get(selection.index);
      if (value && (fieldValue ?? value.value) !== value.value) value.value = fieldValue;
      if (value?.mustConfirm) FieldValidation.updateFieldConfirmation(documentField, value, mustConfirm);

      const page = this.#otherPageOf(selection);
      // The page moves before the selection, and through `update` instead of a page message. Page
      // 0 is a valid result, hence the comparison with undefined.
      if (page !== undefined) {
        this._pageIndex = page;
        this.update.next({ target: "PageIndex", value: page });
      }
      // Activating what is already selected sends no message.
      if (this.#quietly(() => this.document.select(selection))) this.#announce(selection, row);
    });
  }

  deactivateField(): void {
    if (this.document.selectedField) this.document.selectedField = undefined;
  }

  /** Shows and announces the selection, after it changed inside the widget. */
  updateSelectField(): void {
    const selection = this.document.selectedField;
    if (!selection) {
      this.tableService.navigation = false;
      return;
    }
    const index = this.#otherPageOf(selection);
    // The page goes first, so its message reaches the host before that of the field or cell on it.
    if (index !== undefined) this.activatePage({ target: "Index", index });
    this.#announce(selection, selection.index);
  }

  /** Applies a change from outside to the selected value, without sending it back. */
  _fieldValueChanged(
    change: Partial<RawValue> & { name: string; mustConfirm?: boolean },
  ): WidgetError | null {
    // Setting the rectangle, page or value may trigger the watch on this row. #attempt catches
    // what the work throws, so the flag is cleared afterwards without a finally.
    this.#updatingLocalSelectValue = true;
    const failure = this.#attempt("_fieldValueChanged", () => {
      log.trace(`(Widget.FieldValueChanged: field: ${change.name})`);
      if (!change.name || !change.rectangle) throw new Error("Some field value change data is missing ");
      // The change goes to the selected field at its selected row; the name is only checked for
      // presence and logged.
      const { documentField: field, index = 0 } = this.document.selectedField ?? {};
      if (!field?.docTypeField) throw new Error("No selected field set for value update ");
      const row = field.data.get(index);
      if (!row) throw new Error("No select field value to update ");
      row.locationRect = new PageRectangle(change.rectangle);
      // Without a page index the value stays on its page.
      row.pageId = change.pageIndex ?? row.pageId;
      FieldValidation.validate(change.value, field.docTypeField, field, index);
      if (row.mustConfirm) FieldValidation.updateFieldConfirmation(field, row, change.mustConfirm ?? false);
    });
    this.#updatingLocalSelectValue = false;
    return failure;
  }

  /** With `select`, the selection goes to the first new cell. */
  insertTableRows({ tableName, rowIndex, count }: TableRows, select = false): WidgetError | null {
    return this.#changeTable("_insertTableRows", tableName, (table) => {
      checkRows(rowIndex, count);
      // A negative index appends, and one past the end is pulled back to it. In a table of 4 rows,
      // -1 and 9 both become 4, and 2 stays 2. The message carries the corrected index.
      const index = rowIndex < 0 ? table.rowCount : Math.min(rowIndex, table.rowCount);
      table.insertRows(index, count);
      const [documentField] = table.visibleFields;
      // A table without visible fields has no cell to select, so the selection stays where it is.
      if (select && documentField) this.document.select({ documentField, index }, true);
      return { messageId: "WidgetTableRowsInserted", data: { tableName, rowIndex: index, count } };
    });
  }

  deleteRows({ tableName, rowIndex, count }: TableRows): WidgetError | null {
    return this.#changeTable("_deleteTableRows", tableName, (table) => {
      checkRows(rowIndex, count);
      // Deleting is stricter than inserting: a negative index or one past the last row is an
      // error, as no row is meant by it.
      if (rowIndex < 0 || rowIndex >= table.rowCount) throw invalidParameter("rowIndex", rowIndex);
      // Worked out before the deletion, while rowCount still holds the old number. With 5 rows,
      // deleting 10 from row 3 is reported as 2.
      const data = { tableName, rowIndex, count: Math.min(count, table.rowCount - rowIndex) };
      table.deleteRows(rowIndex, count);
      return { messageId: "WidgetTableRowsDeleted", data };
    });
  }

  /** Deletes the empty rows at the table's end. */
  deleteTrailingRows(tableName: string): void {
    const table = this.document.getSection(tableName);
    const count = table?.emptyTrailingRowCount() ?? 0;
    // With 6 rows of which the last 2 are empty, this deletes 2 from row 4. Zero is left out
    // because checkRows would reject it.
    if (table && count > 0) this.deleteRows({ tableName, rowIndex: table.rowCount - count, count });
  }

  _autoCompleteTable({ tableName, rowIndex }: Omit<TableRows, "count">): WidgetError | null {
    // The completion's result becomes the message. If it throws, no message goes out and the
    // caller gets the error instead.
    return this.#changeTable("_autoCompleteTable", tableName, (table) => ({
      messageId: "WidgetTableAutoCompleted",
      data: table.autocomplete(this.node, { rowIndex }),
    }));
  }

  /** Nothing when a selection in that table is required and there is none. */
  getTableInfo({ name }: DocTypeSection, selectionRequired = true) {
    const section = this.document.getSection(name);
    const selection = this.document.selectedField;
    if (selectionRequired && !selection)
      log.error("No Select field to set table operation against", "MessageHandler._handleTableOperation");
    const isInTable = selection?.documentField.docTypeField?.sectionName === name;
    if (!section || (selectionRequired && !isInTable)) return null;
    const totalRowCount = section.rowCount;
    // Without a selection in the table the last row is meant: 5 rows give 4. An empty table gives
    // 0, not -1.
    return { name, totalRowCount, rowIndex: Math.max(0, isInTable ? selection.index : totalRowCount - 1) };
  }

  sendMessage(message: WidgetMessage): void {
    // A handler whose document is no longer active must not speak for it, even if one of its
    // operations is still running.
    if (!this.signal.aborted) this.handleMessage.next(message);
  }

  /** Turns the user's table requests into messages that name the rows. */
  private _handleTableOperations(): void {
    const follow = (
      request: TableRequest,
      selectionRequired: boolean,
      toMessage: (tableName: string, row: number, rowCount: number) => WidgetMessage,
    ) =>
      this.tableService[request].subscribe((section) => {
        const info = this.getTableInfo(section, selectionRequired);
        if (info) this.sendMessage(toMessage(info.name, info.rowIndex, info.totalRowCount));
      }, this.signal);
    const insert = (tableName: string, rowIndex: number) =>
      ({ messageId: "WidgetInsertTableRows", data: { tableName, rowIndex, count: 1 } }) as const;
    const remove = (tableName: string, rowIndex: number, count: number) =>
      ({ messageId: "WidgetDeleteTableRows", data: { tableName, rowIndex, count } }) as const;

    follow("autocomplete", false, (tableName, rowIndex) => ({
      messageId: "WidgetAutoCompleteTable",
      data: { tableName, rowIndex },
    }));
    follow("insertRowAbove", false, insert);
    // Below row 2 means index 3. An empty table also reports row 0, so there the new row goes to
    // 0, not 1.
    follow("insertRowBelow", false, (name, row, count) => insert(name, count ? row + 1 : 0));
    follow("deleteAllRows", false, (name, _, count) => remove(name, 0, count));
    // With 5 rows and row 2 selected, this removes 2 rows from row 3. On the last row the count is
    // 0, which the receiver has to drop.
    follow("deleteRowsBelow", true, (name, row, count) => remove(name, row + 1, count - row - 1));
    follow("deleteCurrentRow", true, (name, row) => remove(name, row, 1));
    // No row or count is sent, since deleteTrailingRows counts the empty rows itself when it runs.
    follow("deleteTrailingRows", true, (tableName) => ({
      messageId: "DeleteTableTrailingRows",
      data: { tableName },
    }));
    this.tableService.navigating.subscribe((isNavigating) => {
      if (!isNavigating) this.sendMessage({ messageId: "WidgetActivateFieldFinished", data: {} });
    }, this.signal);
  }

  /** The host hears of the rows before it hears of a selection that moved with them. */
  #changeTable(operation: string, tableName: string, change: (table: TableSection) => WidgetMessage) {
    return this.#attempt(operation, () => {
      const table = this.document.getSection(tableName);
      if (!table?.isArray) throw invalidParameter("tableName", tableName);
      let message: WidgetMessage | undefined;
      // If `change` throws, #attempt takes over and neither the reset nor a message follows.
      const hasMoved = this.#quietly(() => {
        message = change(table);
      });
      this.tableService.resetTable.next(table.section);
      if (message) this.sendMessage(message);
      // A listener to the row message may have switched documents. The table service is shared
      // between handlers, so an aborted one mustn't set its navigation any more.
      if (hasMoved && !this.signal.aborted) this.updateSelectField();
    });
  }

  /** Runs `change` without announcing the selection. True when that changed. */
  #quietly(change: () => void): boolean {
    const before = this.document.selectedField;
    this.#ignoreFieldChange = true;
    try {
      // The finally matters, because after a failed change the flag would otherwise silence the
      // user's later selections.
      change();
    } finally {
      this.#ignoreFieldChange = false;
    }
    return CaptureDocument.selectionChanged(before, this.document.selectedField);
  }

  #announce({ documentField: { name, isArray, docTypeField } }: FieldSelection, row: number): void {
    // Navigation is on for table cells and off for plain fields, and is set before the message so
    // that listeners find it up to date.
    this.tableService.navigation = isArray;
    this.sendMessage(
      isArray
        ? {
            messageId: "WidgetCellActivated",
            data: { name: docTypeField?.sectionName ?? "", column: name, row },
          }
        : { messageId: "WidgetFieldActivated", data: { name } },
    );
  }

  /** The page of the value, unless that is the current one or it has none. */
  #otherPageOf({ documentField, index }: FieldSelection): number | undefined {
    // A missing row and a value without a page both count as -1, and so never cause a change of
    // page.
    const pageId = documentField.data.get(index)?.pageId ?? -1;
    return pageId < 0 || pageId === this._pageIndex ? undefined : pageId;
  }

  #watchSelectedValue(): void {
    // Only one row is watched at a time, so the earlier watch ends even if the new selection has
    // no row.
    this.#stopWatchingValue?.();
    const { documentField, index = 0 } = this.document.selectedField ?? {};
    const row = documentField?.data.get(index);
    if (!documentField || !row) return;
    this.#stopWatchingValue = row.observable.subscribe(() => {
      // The position is read when the value changes, because rows inserted or deleted above may
      // have moved it since the watch began.
      if (!this.#updatingLocalSelectValue) this.#announceValue({ documentField, index: row.arrayIndex });
    });
  }

  #announceValue({
    documentField: { name, isArray, docTypeField, data: rows },
    index,
  }: FieldSelection): void {
    const row = rows.get(index);
    if (!row) return;
    // A value without a page is reported on the current one, which is -1 before the first
    // activation.
    const pageIndex = row.pageId < 0 ? this._pageIndex : row.pageId;
    const data = { value: row.value, pageIndex, rectangle: row.locationRect.toJson() };
    const table = docTypeField?.sectionName ?? "";
    this.sendMessage(
      isArray
        ? { messageId: "WidgetCellValueChanged", data: { ...data, column: name, row: index, table } }
        : { messageId: "WidgetFieldValueChanged", data: { ...data, name, mustConfirm: row.mustConfirm } },
    );
  }

  #attempt(operation: string, work: () => void): WidgetError | null {
    try {
      work();
      return null;
    } catch (error) {
      log.error(messageOf(error), `MessageHandler.${operation}`);
      // A WidgetError keeps its code for the caller. Other errors are wrapped as Unexpected with
      // the same message, and null stands for success.
      return error instanceof WidgetError
        ? error
        : new WidgetError(messageOf(error), WidgetErrorCode.Unexpected);
    }
  }
}

function checkRows(rowIndex: number, count: number): void {
  // Negative integers pass, since inserting reads them as the end of the table and deleteRows
  // checks the range itself. Strings such as "3" are rejected, unlike in activateCell.
  if (!Number.isInteger(rowIndex)) throw invalidParameter("rowIndex", rowIndex);
  if (!Number.isInteger(count) || count < 1) throw invalidParameter("count", count);
}
