import type { HtmlEditor } from "#richtext/core";
import type { TableCommand } from "../commands/table-command.ts";
import { insertAtCaret, TableBuilder } from "../table-builder.ts";
import { LazyTablePopup } from "./lazy-table-popup.ts";
import type { LazyTableLoader } from "./loader.ts";
import {
  type DataSettings,
  type LazyTableSettings,
  type PageSettings,
  readDataSettings,
  writeDataSettings,
  writePageSettings,
} from "./settings.ts";

/** Milliseconds between editing a source and loading it. */
const reloadDelay = 100;

/** Inserts a table at the selection and starts to load it. */
abstract class InsertSourcedTableCommand<Settings extends LazyTableSettings> implements TableCommand {
  /** Also the start of a generated id. */
  protected abstract readonly className: string;

  constructor(
    private readonly editor: HtmlEditor,
    protected readonly loader: LazyTableLoader,
    protected readonly settings: Settings,
  ) {}

  execute(): void {
    // It starts without rows, so that a failed load shows only its message.
    const builder = new TableBuilder({ rows: 0, cols: 0, hasHeader: false }, this.editor);
    const table = builder.getElement();
    table.id = this.settings.tableId || `${this.className}-${Date.now()}`;
    table.classList.add(this.className);
    insertAtCaret(this.editor, table);
    this.connect(table);
    builder.focusFirstCell();
  }

  /** Stores the source in the table and starts the load. */
  protected abstract connect(table: HTMLElement): void;
}

export class InsertLazyTableCommand extends InsertSourcedTableCommand<DataSettings> {
  protected readonly className = "lazy-table";

  protected connect(table: HTMLElement): void {
    writeDataSettings(table, this.settings);
    void this.loader.loadLazyTable(table);
  }
}

export class ImportHtmlTableCommand extends InsertSourcedTableCommand<PageSettings> {
  protected readonly className = "imported-table";

  protected connect(table: HTMLElement): void {
    writePageSettings(table, this.settings);
    void this.loader.loadImportedTable(table);
  }
}

/** Works on any table, but doesn't give it the class `lazy-table`. */
export class EditLazyTableCommand implements TableCommand {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly loader: LazyTableLoader,
    private readonly table: HTMLElement,
  ) {}

  execute(): void {
    const { table } = this;
    const onSave = (settings: LazyTableSettings) => {
      writeDataSettings(table, settings);
      setTimeout(() => this.loader.loadLazyTable(table), reloadDelay);
    };
    new LazyTablePopup(this.editor, { ...readDataSettings(table), isEdit: true, onSave }).show();
  }
}
