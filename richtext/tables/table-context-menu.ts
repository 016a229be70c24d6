/*
 * Connects a cell's menu with the table operations behind it. Showing the menu remembers the cell,
 * and a chosen entry comes back as an action, for which the cell's table is looked up. Two actions
 * lead to methods for lazy tables here; the others run a command from the shared map. The color
 * input skips that path and styles the remembered cell directly, so both ways depend on show
 * having been called first.
 */
import type { HtmlEditor } from "#richtext/core";
import { ContextMenu, type ContextMenuItem, createTaggedElement } from "#richtext/ui";
import { commandsByAction, type TableAction } from "./actions.ts";
import { EditLazyTableCommand } from "./lazy/lazy-commands.ts";
import { LazyTablePopup } from "./lazy/lazy-table-popup.ts";
import type { LazyTableLoader } from "./lazy/loader.ts";
import type { LazyTableSettings } from "./lazy/settings.ts";
import { SetCellStyleCommand } from "./look/style-commands.ts";
import { createMenuGroups } from "./menu-entries.ts";
import { tableOf } from "./structure.ts";

/** The menu of a cell. It works on that cell's table, whichever table is the current one. */
export class TableContextMenu {
  readonly #menu: ContextMenu;
  /** Stays after the menu has closed, since the color picker may outlast it. */
  #activeCell: HTMLElement | undefined;

  constructor(
    private readonly editor: HtmlEditor,
    private readonly loader: LazyTableLoader,
  ) {
    const groups = createMenuGroups(
      (key) => editor.t(key),
      (action) => this.executeAction(action),
    );
    // The last group gets a divider as well, which sets it apart from the color input pushed next.
    const items = groups.flatMap((group): ContextMenuItem[] => [group, { type: "divider" }]);
    items.push({ type: "custom", customHTML: this.#createColorInput() });
    this.#menu = new ContextMenu(editor, items, { maxHeight: 350, maxWidth: 280 });
  }

  /** At a point of the editor's window. */
  show(cell: HTMLElement, x: number, y: number): void {
    this.#activeCell = cell;
    this.#menu.show(cell, x, y);
  }

  hide(): void {
    this.#menu.hide();
  }

  destroy(): void {
    this.#menu.destroy();
    this.#activeCell = undefined;
  }

  executeAction(action: TableAction): void {
    const cell = this.#activeCell;
    const table = cell && tableOf(cell);
    // Hiding keeps the remembered cell, and the menu closes even if the cell has no table and
    // nothing runs.
    this.hide();
    if (!cell || !table) return;
    if (action === "edit-lazy-table") this.editLazyTable(table);
    else if (action === "fill-table") this.fillTable(table);
    else commandsByAction[action]({ editor: this.editor, table, cell }).execute();
  }

  editLazyTable(table: HTMLElement): void {
    new EditLazyTableCommand(this.editor, this.loader, table).execute();
  }

  fillTable(table: HTMLElement): void {
    const onSave = (settings: LazyTableSettings) => this.loadAndFillTable(table, settings);
    new LazyTablePopup(this.editor, { isFillMode: true, onSave }).show();
  }

  /** Loads once; the table doesn't keep the source. */
  loadAndFillTable(table: HTMLElement, settings: LazyTableSettings): Promise<void> {
    return this.loader.load(table, settings);
  }

  #createColorInput(): HTMLElement {
    const title = this.editor.t("Background Color");
    const input = createTaggedElement("input", "table-color-picker");
    // Keeps a right click on the input from listeners further up, while the browser's own menu can
    // still open.
    input.addEventListener("contextmenu", (event) => event.stopPropagation());
    // The event fires for every change within the open picker, so one choice of color can run
    // several commands.
    input.addEventListener("input", () => {
      if (this.#activeCell)
        new SetCellStyleCommand(this.#activeCell, { backgroundColor: input.value }).execute();
    });
    return Object.assign(input, { type: "color", role: "menuitem", title, ariaLabel: title });
  }
}
