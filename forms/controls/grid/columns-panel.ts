/*
 * Renders the button and drop-down list for showing and hiding a grid's columns, and holds the
 * choice until it is applied. Opening sets the definition, which makes the next render include the
 * list, and starts listening on the document. Tab or a press outside closes the panel and hands
 * the chosen ids to the layout. Escape or a second click on the button discards them.
 */
import { html, nothing } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import type { ControlDefinition } from "#forms/protocol";
import { type ControlElement, PopupPlacer } from "../core/index.ts";
import type { ColumnLayout } from "./column-layout.ts";
import { type GridConfig, idOf, isVisible, titleOf } from "./columns.ts";

const listId = "column_visibility_show_hide_columns";

/** The button and panel in which the user chooses a grid's columns. Leaving the panel applies the choice. */
export class ColumnsPanel {
  /** The list's definition, while the panel is open. */
  configShowHideColumns: ControlDefinition | undefined;
  /** The list changes this array in place. */
  selectedColumns: string[] = [];

  readonly #placer = new PopupPlacer();
  #listeners: AbortController | undefined;

  constructor(
    private readonly grid: ControlElement<GridConfig>,
    private readonly layout: ColumnLayout,
  ) {}

  render(name: string): unknown {
    const { grid, configShowHideColumns: definition } = this;
    // The binding paths start at the grid and lead through its `columnsPanel` field. They are
    // plain strings, so a renamed field must be renamed here too.
    const list =
      definition &&
      grid.qz5SingletonControlsRenderHelper.renderControl(grid, {
        definition,
        bindings: {
          config: "columnsPanel.configShowHideColumns",
          selectedValues: "columnsPanel.selectedColumns",
        },
        attributes: {
          style: "display: block; width: 200px;",
          // Choosing columns changes no data.
          "data-read-only": "false",
          "data-drop-right-alignment": "",
          "data-use-auto-width": "",
        },
      });
    return html`<button
        type="button"
        id="${listId}_button"
        class="kzr-columns-visibility-menu-button kzr-button-subtle kzr-has-tooltip"
        aria-label=${name}
        aria-expanded=${Boolean(definition)}
        ?hidden=${!grid.config.allowShowHideColumns}
        ?disabled=${grid.isDisabled}
        @click=${() => this.toggleVisibilityColumnsPanel(name)}
      ></button>
      <div class="kzr-columns-visibility-menu ${classMap({ "kzr-panel-hidden": !definition })}" data-use-auto-width>${list ?? nothing}</div>`;
  }

  async toggleVisibilityColumnsPanel(name: string): Promise<void> {
    const { grid } = this;
    if (this.configShowHideColumns) return this.close();
    const { columns } = grid.config;
    // Hidden columns are offered as well, and one without a title appears under its id.
    const options = columns.map((column) => ({ text: titleOf(column) || idOf(column), value: idOf(column) }));
    const label = { show: false, text: name };
    this.configShowHideColumns = { type: "multi-select", id: listId, propertyPath: "", label, options };
    this.selectedColumns = columns.filter(isVisible).map(idOf);
    grid.update();
    grid.removeTooltip();

    // An aborted controller can't be used again, so each opening gets a new one.
    this.#listeners = new AbortController();
    const listening = { signal: this.#listeners.signal, capture: true };
    document.addEventListener("mousedown", this.#closeDrop, listening);
    document.addEventListener("keydown", this.#closeDrop, listening);
    const panel = this.#panel;
    if (panel) this.#placer.positionPopup(panel, this.#button, { alignRight: true });
    // The panel may close during the wait, so the list is looked up again afterwards.
    await this.#list?.loaded;
    this.#list?.focus();
  }

  /** Applies nothing. */
  close(): void {
    // Ends both document listeners at once. `selectedColumns` stays as it is, because `#closeDrop`
    // still reads it after closing.
    this.#listeners?.abort();
    this.#placer.closePopup();
    this.configShowHideColumns = undefined;
    this.grid.update();
  }

  readonly #closeDrop = (event: MouseEvent | KeyboardEvent): void => {
    const key = event instanceof KeyboardEvent ? event.key : undefined;
    // The button counts as inside. Otherwise pressing it would close the panel, and the click that
    // follows would open it again.
    const isInside = event.composedPath().some((node) => node === this.#panel || node === this.#button);
    const cancels = key === "Escape" && !this.#list?.isPopupOpen;
    // With the list's own popup open, Escape doesn't cancel and returns here, so the key still
    // reaches the list.
    if (key === undefined ? isInside : key !== "Tab" && !cancels) return;
    if (key) {
      // Keeps Tab from moving the focus on, since it goes back to the button below.
      event.preventDefault();
      event.stopPropagation();
    }
    this.close();
    this.#button?.focus();
    if (!cancels) this.layout.applyColumnVisibilityChanges(this.selectedColumns);
  };

  get #button(): HTMLElement | undefined {
    return this.grid.find(".kzr-columns-visibility-menu-button");
  }

  get #panel(): HTMLElement | undefined {
    return this.grid.find(".kzr-columns-visibility-menu");
  }

  get #list(): ControlElement | undefined {
    return this.grid.find<ControlElement>("qz5mc-multi-select");
  }
}
