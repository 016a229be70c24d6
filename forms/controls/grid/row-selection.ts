import { ROW_ID } from "#forms/protocol";
import { areValuesEqual, type ControlElement, descendantControls } from "../core/index.ts";
import { getCell, getCellDefinition } from "./cells.ts";
import { type Column, type GridConfig, idOf, isRowActions } from "./columns.ts";
import type { GridControl } from "./grid-control.ts";
import type { RowStore } from "./row-store.ts";

/** The definitions of a row's controls, by column id. A control is replaced when its definition is. */
type Editors = ReadonlyMap<string, Column["controlData"]>;

/** Controls that one click both reveals and operates. */
const clickedControls = "qz5mc-button, qz5mc-check-box, qz5mc-toggle-switch, qz5mc-multi-select";

const inputlessTypes = new Set(["label", "image", "image-button", "row-dragger", "row-actions", "table"]);

/** The selected rows of a grid, which show controls in place of labels. */
export class RowSelection {
  readonly keys = new Set<string>();

  /** Also holds a row that has just lost the selection, until its new labels have arrived. */
  readonly #editors = new Map<string, Editors>();

  constructor(
    private readonly grid: GridControl,
    private readonly rows: RowStore,
  ) {}

  /** Nothing for a row in read-only view. */
  getEditors(key: string): Editors | undefined {
    return this.#editors.get(key);
  }

  /**
   * Selects a row and moves the focus into it.
   *
   * @param clicked The column whose control takes over the click. Without one, the first input gets the focus.
   */
  async selectRow(key: string, clicked?: Column): Promise<void> {
    const { grid } = this;
    const wasSelected = this.keys.has(key);
    const deselecting = grid.config.retainRowSelection ? undefined : this.deselectRows(key);
    this.keys.add(key);
    if (!wasSelected) this.#adoptDefinitions(key);
    grid.update();
    await this.#activate(key, clicked);
    await deselecting;
  }

  /** Returns the selected rows to their read-only view, with the values that are stored now. */
  async deselectRows(exceptKey?: string): Promise<void> {
    const keys = [...this.keys].filter((key) => key !== exceptKey);
    for (const key of keys) this.keys.delete(key);
    for (const key of keys) {
      await this.rows.refresh(key);
      if (!this.keys.has(key)) this.#editors.delete(key);
      this.grid.update();
    }
  }

  /** Gives a cell the control that its rules ask for. The column keeps these settings for later rows. */
  adoptDefinition(key: string, column: Column): void {
    const { config } = this.grid;
    const row = this.rows.find(key);
    if (!row) return;
    const wanted = getCellDefinition(column, getCell(row, column));
    const isKnownType = this.grid.componentMapper.getTagNameForType(wanted.type) !== undefined;
    let controlData = isKnownType ? wanted : { ...wanted, type: column.controlData.type };
    if (areValuesEqual(controlData, column.controlData)) controlData = column.controlData;
    else
      config.columns = config.columns.map((other) => (other === column ? { ...column, controlData } : other));

    const editors = this.#editors.get(key);
    if (this.keys.has(key) && !areValuesEqual(editors?.get(idOf(column)), controlData))
      this.#editors.set(key, new Map(editors).set(idOf(column), controlData));
  }

  /** Forgets the rows that are gone, and gives the others the controls that their rules now ask for. */
  rowsChanged(presentKeys: ReadonlySet<string>): void {
    for (const key of this.#editors.keys()) {
      if (!presentKeys.has(key)) {
        this.keys.delete(key);
        this.#editors.delete(key);
      } else if (this.keys.has(key)) {
        this.#adoptDefinitions(key);
      }
    }
  }

  /** Row actions can't confirm a row with errors. */
  updateRowActions(): void {
    const { grid } = this;
    const column = grid.config.columns.find(isRowActions);
    if (!column) return;
    for (const key of this.keys) {
      const actions: (ControlElement & { setTickButtonDisabled?(isDisabled: boolean): void }) | undefined =
        grid.getCellControl(key, column);
      actions?.setTickButtonDisabled?.(this.#hasErrors(key));
    }
  }

  #hasErrors(key: string): boolean {
    return this.grid.config.columns
      .flatMap((column) => this.grid.getCellControl(key, column) ?? [])
      .some((control) => [control, ...descendantControls(control)].some(({ errorMessage }) => errorMessage));
  }

  #adoptDefinitions(key: string): void {
    for (const column of this.grid.config.columns) this.adoptDefinition(key, column);
  }

  async #activate(key: string, clicked: Column | undefined): Promise<void> {
    const { grid } = this;
    const controlsOf = (columns: Column[]) =>
      columns.flatMap((column) => grid.getCellControl(key, column) ?? []);
    const inputs = controlsOf(grid.config.columns.filter(takesInput));
    let control: (typeof inputs)[number] | undefined;
    for (const candidate of clicked ? controlsOf([clicked]) : inputs) {
      // Until it has its value, a control can't take the focus, and a click would toggle the wrong value.
      await candidate.loaded;
      if (!candidate.checkVisibility()) continue;
      if (!control || candidate.isEditable) control = candidate;
      // The next ones may still wait for their options.
      if (control.isEditable) break;
    }
    if (!control || !this.keys.has(key)) return;
    // The user may have gone on to another cell.
    if (inputs.some((input) => input.matches(":focus-within") && !(clicked && input === control))) return;
    control.focus();
    if (control.matches(clicked ? clickedControls : "qz5mc-multi-select"))
      control.shadowRoot.getElementById(`${control.id}_input`)?.click();
  }
}

/** The checked rows after a click on a row's check box; the empty key stands for the header's. */
export function toggleCheck(config: GridConfig, checkedKeys: string[], key: string): string[] {
  if (!key) return checkedKeys.length < config.rows.length ? config.rows.map((row) => row[ROW_ID]) : [];
  if (!checkedKeys.includes(key)) return config.singleSelection ? [key] : [...checkedKeys, key];
  return config.singleSelection && config.required
    ? checkedKeys
    : checkedKeys.filter((other) => other !== key);
}

const takesInput = ({ controlData }: Column): boolean => !inputlessTypes.has(controlData.type ?? "label");
