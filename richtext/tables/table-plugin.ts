import tableIcon from "@phosphor-icons/core/regular/table.svg?raw";
import { arrowSteps, inlineKey } from "#base/keys";
import { type HotkeyRecord, writeCopied } from "#richtext/core";
import { copyRange, deleteRange } from "#richtext/editing";
import { closestElement } from "#richtext/html";
import { BasePlugin, ElementResizer } from "#richtext/ui";
import { textOfMergedCells } from "./cell-selection.ts";
import { ClearCellCommand, CopyCellCommand, CutCellCommand, PasteCellCommand } from "./commands/content.ts";
import { SelectAllCellsCommand } from "./commands/selection.ts";
import { AutoResizeColumnsCommand } from "./commands/sizing.ts";
import type { TableCommand } from "./commands/table-command.ts";
import { ExportTableCommand, ImportTableCommand, SortTableCommand } from "./data/data-commands.ts";
import { destroyDialogs } from "./dialog.ts";
import { InsertTablePopup } from "./insert-table-popup.ts";
import {
  EditLazyTableCommand,
  ImportHtmlTableCommand,
  InsertLazyTableCommand,
} from "./lazy/lazy-commands.ts";
import { LazyTablePopup } from "./lazy/lazy-table-popup.ts";
import { LazyTableLoader } from "./lazy/loader.ts";
import type { LazyTableSettings } from "./lazy/settings.ts";
import { FormatCellCommand } from "./look/cell-format-popup.ts";
import { TablePropertiesCommand } from "./look/table-properties-popup.ts";
import { anyCell, copiedCells, copyCells, pasteCells, rememberCopy } from "./pasted-cells.ts";
import {
  cellOf,
  cellSelector,
  cellsOf,
  cellText,
  indexOfCell,
  locate,
  restoreTables,
  rowOf,
  tableOf,
  tableSelector,
} from "./structure.ts";
import { tableStyles } from "./styles/table-styles.ts";
import {
  EditableCell,
  insertAtCaret,
  type Placeholders,
  shareWidths,
  TableBuilder,
  type TableSize,
} from "./table-builder.ts";
import { TableContextMenu } from "./table-context-menu.ts";

export interface TablePluginOptions {
  /** A proxy for the HTML pages that tables are imported from. The encoded address of the page is appended. */
  proxyUrl?: string;
}

const hotkeys: [keys: string, command: string, description: string, icon: string][] = [
  ["Ctrl+Shift+T", "insert-table", "Insert table", "📊"],
  ["Ctrl+Shift+J", "insert-lazy-table", "Insert lazy table", "📊⏳"],
  ["Ctrl+L", "edit-lazy-table", "Edit lazy table", "🔄"],
  ["Ctrl+Shift+Z", "import-from-html", "Import from HTML", "🌐"],
  ["Ctrl+Shift+E", "export-table", "Export table", "📤"],
  ["Ctrl+Shift+I", "import-table", "Import table", "📥"],
  ["Alt+Shift+F", "format-cells", "Format cells", "🎨"],
  ["Ctrl+Shift+P", "table-properties", "Table properties", "⚙️"],
  ["Alt+Shift+S", "sort-table", "Sort table", "📈"],
  ["Ctrl+Shift+R", "resize-columns", "Resize columns", "📏"],
  ["Delete", "delete-selected-cells", "Delete selected cells", "🗑️"],
  ["Backspace", "delete-selected-cells", "Delete selected cells", "🗑️"],
  ["Alt+Shift+C", "copy-selected-cells", "Copy selected cells", "📋"],
  ["Ctrl+Shift+V", "paste-cells", "Paste cells", "📋"],
  ["Ctrl+Shift+X", "cut-selected-cells", "Cut selected cells", "✂️"],
  ["Ctrl+Shift+A", "select-all-cells", "Select all cells", "☑️"],
];

const placeholderText = /^(Header \d+|Cell \d+-\d+)$/;

/** They change what is there without asking, so they must not reach a table that is out of sight. */
const cellCommands = /cells$|^resize-columns$/;

const placeholders: Placeholders = {
  header: (column) => `Header ${column}`,
  cell: (row, column) => `Cell ${row}-${column}`,
};

/**
 * Inserts and edits tables. Command events work on the caret's table, or else on the one last clicked or inserted, whose
 * cells they leave alone while the caret is elsewhere in the document.
 */
export class TablePlugin extends BasePlugin {
  readonly name = "table";
  readonly hotkeys: HotkeyRecord[] = hotkeys.map(([keys, command, description, icon]) => ({
    keys,
    command,
    description,
    icon,
    within: cellCommands.test(command) ? tableSelector : undefined,
  }));
  #currentResizer: ElementResizer | undefined;
  #isActive = false;

  constructor(private readonly options: TablePluginOptions = {}) {
    super();
  }

  insertTable(size: TableSize): void {
    if (!this.#isActive) return;
    const table = new TableBuilder(size, this.editor, placeholders).getElement();
    insertAtCaret(this.editor, table);
    this.editor.getSelector().saveTable(table);
  }

  /**
   * Tab moves the caret within the row, never wrapping. Up and Down go by line within a cell, and then to the one above or
   * below; browsers would go on beside it. They send keys to the outermost editable element, so Left and Right only jump
   * when a cell is the event's target; otherwise they move the caret as usual.
   */
  handleTableNavigation(event: KeyboardEvent): void {
    const { key, shiftKey, ctrlKey, altKey, metaKey } = event;
    const isTab = key === "Tab";
    const step = arrowSteps[isTab ? (shiftKey ? "ArrowLeft" : "ArrowRight") : inlineKey(event)];
    if (!this.#isActive || !step) return;
    const isByLine = step.y !== 0 && !(shiftKey || ctrlKey || altKey || metaKey);
    const caret = isTab || isByLine ? this.editor.getRange()?.startContainer : undefined;
    const cell = cellOf(caret ?? event.target);
    if (!cell || !(isTab || (isByLine ? this.#leavesByLine(cell, step.y) : cell === event.target))) return;
    const { grid, area } = locate(cell);
    const destination = step.x
      ? cellsOf(rowOf(cell))[indexOfCell(cell) + step.x]
      : grid[step.y < 0 ? area.row - 1 : area.row + area.rows]?.[area.column]?.cell;
    if (isTab || destination) event.preventDefault();
    else if (isByLine) this.#moveToEdge(cell, step.y);
    if (!destination) return;
    this.clearSelection();
    new EditableCell(destination, this.editor).focus();
    if (step.y < 0) this.#moveToLastLine(destination);
    this.#selectPlaceholder(destination);
    this.editor.getSelector().selectCell(destination);
    destination.scrollIntoView({ block: "nearest" });
  }

  /** So that typing replaces it. */
  #selectPlaceholder(cell: HTMLElement): void {
    if (placeholderText.test(cellText(cell)))
      this.editor.getSelector().getLiveSelection()?.selectAllChildren(cell);
  }

  /** Only the browser knows where lines wrap, so this tries the move and takes it back. */
  #leavesByLine(cell: HTMLElement, y: number): boolean {
    const selector = this.editor.getSelector();
    const selection = selector.getLiveSelection();
    const range = selector.getRange();
    selection?.modify("move", y < 0 ? "backward" : "forward", "line");
    const isOutside = !cell.contains(selection?.focusNode ?? null);
    if (range) selector.select(range);
    return isOutside;
  }

  #moveToLastLine(cell: HTMLElement): void {
    const selector = this.editor.getSelector();
    selector.setCaret(cell, cell.childNodes.length);
    selector.getLiveSelection()?.modify("move", "backward", "lineboundary");
  }

  /** From the table's first or last cell, the browser goes on to the line above or below the table. */
  #moveToEdge(cell: HTMLElement, y: number): void {
    const edge = cellsOf(tableOf(cell)).at(y < 0 ? 0 : -1);
    if (edge) this.editor.getSelector().setCaret(edge, y < 0 ? 0 : edge.childNodes.length);
  }

  addToSelection(cell: HTMLElement): void {
    cell.classList.add("selected");
  }

  /** Unmarks every cell, however it was marked: commands work on the first marked cell, so none may linger. */
  clearSelection(): void {
    if (!this.#isActive) return;
    this.editor.getSelector().clearSelectedCells();
    for (const cell of this.editor.getContainer().querySelectorAll(`.selected:is(${cellSelector})`)) {
      cell.classList.remove("selected");
    }
  }

  protected setUp(): void {
    const { editor } = this;
    const loader = this.own(new LazyTableLoader(this.options.proxyUrl));
    this.addStyles(tableStyles);
    const restore = () => restoreTables(editor.getContainer());
    restore();
    // The second one is for a template, for instance.
    this.on("document-replaced", restore);
    this.on("content-change", restore);
    this.#setUpInsertion(loader);
    this.#setUpCommands(loader);
    this.#setUpPointer(this.own(new TableContextMenu(editor, loader)));
    this.#setUpKeys();
    this.#isActive = true;
    this.onDestroy(() => {
      this.#isActive = false;
      destroyDialogs(editor);
      this.#currentResizer?.destroy();
      editor.getSelector().clearTable();
    });
  }

  /** A closing popup gives the selection back, so a new table goes where the caret was. */
  #setUpInsertion(loader: LazyTableLoader): void {
    const { editor } = this;
    const popup = this.own(new InsertTablePopup(editor));
    const askForSize = () => popup.show((size) => this.insertTable(size));
    this.addCommand("insert-table", tableIcon, this.t("Insert Table"), askForSize);
    this.on("table", askForSize);

    const onSave = (settings: LazyTableSettings) => {
      if ("format" in settings) new InsertLazyTableCommand(editor, loader, settings).execute();
      else new ImportHtmlTableCommand(editor, loader, settings).execute();
    };
    for (const event of ["insert-lazy-table", "import-from-html"]) {
      this.on(event, () => new LazyTablePopup(editor, { onSave }).show());
    }
  }

  #setUpCommands(loader: LazyTableLoader): void {
    const { editor } = this;
    type CreateCommand = (target: HTMLElement) => TableCommand | undefined;
    const caretNode = () => editor.getRange()?.startContainer ?? null;
    const onTable = (event: string, create: CreateCommand) =>
      this.on(event, () => {
        const table = tableOf(caretNode()) ?? editor.getSelector().restoreTable();
        if (table && editor.getContainer().contains(table)) create(table)?.execute();
      });
    /** The caret's cell, unless that is marked: of several marked cells, only the first counts. */
    const onCell = (event: string, create: CreateCommand) =>
      onTable(event, (table) => {
        const node = caretNode();
        if (node && !table.contains(node)) return undefined;
        const marked = cellsOf(table).filter(({ classList }) => classList.contains("selected"));
        const own = cellOf(node);
        const cell = own && !marked.includes(own) ? own : marked[0];
        return cell && create(cell);
      });

    this.on("import-table", () => new ImportTableCommand(editor).execute());
    onTable("edit-lazy-table", (table) =>
      table.classList.contains("lazy-table") ? new EditLazyTableCommand(editor, loader, table) : undefined,
    );
    onTable("export-table", (table) => new ExportTableCommand(editor, table));
    onTable("table-properties", (table) => new TablePropertiesCommand(editor, table));
    onTable("sort-table", (table) => new SortTableCommand(editor, table));
    onTable("resize-columns", (table) => new AutoResizeColumnsCommand(table));
    onTable("select-all-cells", (table) => new SelectAllCellsCommand(table));
    onCell("format-cells", (cell) => new FormatCellCommand(editor, cell));
    onCell("delete-selected-cells", (cell) => new ClearCellCommand(cell));
    onCell("copy-selected-cells", (cell) => new CopyCellCommand(cell));
    onCell("paste-cells", (cell) => new PasteCellCommand(cell));
    onCell("cut-selected-cells", (cell) => new CutCellCommand(cell));
  }

  #setUpKeys(): void {
    const { editor } = this;
    let isAfterEscape = false;
    const onKeyDown = (event: KeyboardEvent) => {
      // Some browsers find a place for the caret behind the handle.
      this.#currentResizer?.destroy();
      // The keyboard needs a way out of the table.
      if (event.key !== "Tab" || !isAfterEscape) this.handleTableNavigation(event);
      this.#leaveMarkedCells(event);
      if (event.key !== "Shift") isAfterEscape = event.key === "Escape";
    };
    // Before the plugins that have a use for Tab outside tables.
    this.listen("keydown", onKeyDown, { capture: true });
    for (const type of ["copy", "cut"] as const) {
      const onCopy = (event: ClipboardEvent) => {
        const [first, ...others] = this.#markedCells();
        const range = editor.getRange();
        if (first) {
          const { text, html } = copyCells([first, ...others]);
          event.preventDefault();
          writeCopied(event.clipboardData, text, html);
          // They can be pasted back from the first one on.
          if (type === "cut") this.#emptyMarkedCells(first);
        } else if (range) {
          rememberCopy(range);
          const text = textOfMergedCells(range);
          if (text === undefined) return;
          event.preventDefault();
          writeCopied(event.clipboardData, text, copyRange(range));
          if (type === "cut") editor.edit(deleteRange);
        }
      };
      // Before anything is cut.
      this.listen(type, onCopy, { capture: true });
    }
    this.listen("paste", (event) => this.#pasteCells(event), { capture: true });
  }

  /** Several marked cells of a table stand for what is selected while the caret is in one of them. */
  #markedCells(): HTMLElement[] {
    const own = cellOf(this.editor.getRange()?.startContainer ?? null);
    const marked = cellsOf(tableOf(own)).filter(({ classList }) => classList.contains("selected"));
    return marked.length > 1 && own && marked.includes(own) ? marked : [];
  }

  #emptyMarkedCells(caretCell = cellOf(this.editor.getRange()?.startContainer ?? null)): void {
    const marked = this.#markedCells();
    this.editor.edit((range) => {
      for (const cell of marked) new ClearCellCommand(cell).execute();
      if (caretCell) range.selectNodeContents(caretCell);
    });
    this.clearSelection();
  }

  /** They are emptied by one key. Any other key goes on in the caret's cell alone. */
  #leaveMarkedCells(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey } = event;
    if (ctrlKey || altKey || metaKey || /^(Shift|ContextMenu)$/.test(key)) return;
    if (/^(Delete|Backspace)$/.test(key) && this.#markedCells().length > 0) {
      event.preventDefault();
      this.#emptyMarkedCells();
    } else if (this.editor.getContainer().querySelectorAll(`.selected:is(${cellSelector})`).length > 1)
      this.clearSelection();
  }

  /** Cells go into cells. A single one is text like any other. */
  #pasteCells(event: ClipboardEvent): void {
    const { editor } = this;
    const own = closestElement(editor.getRange()?.startContainer ?? null, anyCell);
    const cell = this.#markedCells()[0] ?? own;
    const data = event.clipboardData;
    const copied = cell && data && copiedCells(editor, data);
    if (!copied || !editor.getContainer().contains(cell)) return;
    event.preventDefault();
    const [[first] = []] = copied;
    if (first && copied.flat().length === 1) editor.insertTextAtCursor(cellText(first));
    else editor.edit((range) => pasteCells(editor, data, cell, copied, range));
  }

  #setUpPointer(menu: TableContextMenu): void {
    const { editor } = this;
    const onCell = (
      type: "mousedown" | "click" | "mouseover" | "mouseout",
      handle: (cell: HTMLElement, event: MouseEvent) => void,
    ) =>
      this.listen(type, (event) => {
        const cell = cellOf(event.target);
        if (cell) handle(cell, event);
      });

    onCell("mousedown", (cell, event) => {
      const own = cellOf(editor.getRange()?.startContainer ?? null);
      const isAdded = event.shiftKey && own?.classList.contains("selected") && tableOf(own) === tableOf(cell);
      if (!isAdded) this.clearSelection();
      this.addToSelection(cell);
      if (!event.shiftKey) return;
      event.preventDefault();
      if (isAdded || own === cell) return;
      // Keys reach marked cells only from within.
      editor.getContainer().focus({ preventScroll: true });
      editor.getSelector().setCaret(cell, 0);
    });
    this.listen("click", (event) => {
      const table = tableOf(event.target);
      if (!table) return;
      event.preventDefault();
      editor.getSelector().saveTable(table);
    });
    onCell("click", (cell) => {
      editor.getSelector().selectCell(cell);
      this.#currentResizer?.destroy();
      if (editor.getRange()?.collapsed) this.#selectPlaceholder(cell);
      this.#currentResizer = new ElementResizer(cell, { editor, ...shareWidths(cell) });
    });
    this.listen("contextmenu", (event) => {
      // The menu key aims at the focused element, and has no button.
      const caret = event.button < 0 ? editor.getRange()?.startContainer : undefined;
      const cell = cellOf(event.target) ?? cellOf(caret ?? null);
      if (!cell) return;
      event.preventDefault();
      menu.show(cell, event.clientX, event.clientY);
    });
    onCell("mouseover", (cell) => cell.classList.add("hover"));
    onCell("mouseout", (cell) => cell.classList.remove("hover"));
  }
}
