/*
 * Runs the dialog in which constraint rows are edited, either a property's own or those that stand
 * in the way of a pending change. The draft dialog holds the data, `ConstraintList` draws it, and
 * the constraints manager decides what a slot offers and accepts. A changed slot updates its row's
 * chain and then refreshes, which redraws the list and validates the draft again. The draft is
 * edited in place, so the caller reads the result from its own object once `openDialog` has
 * resolved. Closing passes through `#accept` or `#dismiss`, which throw to refuse it.
 */
import { html } from "lit-html";
import type { JsonRecord } from "#base/json";
import type { JsonSchema } from "#forms/definition";
import type { ModelProblem } from "#forms/items";
import { type ControlDefinition, ROW_ID } from "#forms/protocol";
import { type ComponentRow, type ConstraintRow, schemaIdOf } from "../schema/index.ts";
import { type ContextWith, getSlotPointer, type PendingChange } from "../services/index.ts";
import { CONSTRAINT_LIST_TYPE, ConstraintList, getLongRowId } from "./constraint-list.ts";
import { createDraftDialog, type DraftDialog, tallDialog } from "./draft-dialog.ts";

type Context = ContextWith<
  "designer" | "strings" | "itemManagerHelper" | "formClientAPIService" | "constraintsManager"
>;

export interface ConstraintsEditorSettings {
  itemId: string;
  title: string;
  subtitle: string;
  /** Edited in place. Other members are texts, which `fields` show below the rows. */
  draft: JsonRecord & { constraints: ConstraintRow[] };
  fields?: ControlDefinition[];
  /** The first one accepts the draft. */
  buttons: ControlDefinition[];
  /** With it, the first button is enabled only while nothing stands in the way of this change. */
  pending?: PendingChange;
  createRow?(): ConstraintRow;
  /** Keeps the row by answering false. */
  beforeDeleteRow?(row: ConstraintRow): Promise<boolean>;
}

const constraintSchemaId = schemaIdOf("ui/2.0.0", "Constraint");
const componentSchemaId = schemaIdOf("ui/2.0.0", "Component");
/**
 * These array schemas nest `constraints`, `components` and `component`, the same path that the
 * list gives its slots.
 */
const rowsOf = ($ref: string): JsonSchema => ({ type: "array", items: { $ref } });

/** A dialog of constraint rows, whose slots follow the rules of the constraints manager. */
export class EditConstraints {
  readonly #context: Context;
  readonly #settings: ConstraintsEditorSettings;
  readonly #form: DraftDialog;
  /**
   * What `#content` gave at the start; `#dismiss` compares with it to tell whether anything was
   * edited.
   */
  readonly #initialContent: string;
  /** Empty slots are marked only once the user has tried to accept them. */
  #showsMissing: boolean;

  /** Resolves on closing: true when the user has accepted the draft, whose rows are then complete and valid. */
  static async openDialog(context: Context, settings: ConstraintsEditorSettings): Promise<boolean> {
    ConstraintList.register();
    const actionId = settings.buttons[0]?.id;
    const form = await createDraftDialog(context, {
      itemId: settings.itemId,
      cssClass: "kzrd-constraints-window",
      data: settings.draft,
      schema: {
        type: "object",
        properties: { constraints: rowsOf(constraintSchemaId), constraintsErrorMessage: { type: "string" } },
      },
      additionalSchemas: [
        { $id: constraintSchemaId, type: "object", properties: { components: rowsOf(componentSchemaId) } },
        { $id: componentSchemaId, type: "object", properties: { component: {} } },
      ],
      controls: [{ type: CONSTRAINT_LIST_TYPE, id: CONSTRAINT_LIST_TYPE }, ...(settings.fields ?? [])],
      buttons: settings.buttons,
      // The first button must pass `#accept`. Another button closes unchecked, and closing without
      // a button goes through `#dismiss`. `editor` is assigned below, which is early enough
      // because the dialog isn't opened before `#open`.
      beforeClose: (buttonId) => (buttonId === actionId ? editor.#accept() : buttonId || editor.#dismiss()),
    });
    const editor: EditConstraints = new EditConstraints(context, settings, form);
    return (await editor.#open()) === actionId;
  }

  private constructor(context: Context, settings: ConstraintsEditorSettings, form: DraftDialog) {
    this.#context = context;
    this.#settings = settings;
    this.#form = form;
    // `#content` reads the context and the settings, so this has to follow their assignment, and
    // it has to run before the user can edit.
    this.#initialContent = this.#content;
    // With a pending change the gaps are marked from the start, since the first button's state
    // depends on them.
    this.#showsMissing = settings.pending !== undefined;

    const { constraintsManager } = context;
    const { itemManager } = form;
    // Whatever message the dialog's item manager sends is answered here with the problems of the
    // current rows, which is how `validate` comes to see them.
    itemManager.postMessageToClient = async () => ({ data: await this.#getProblems() });
    itemManager.isRepeatingCallback = () => true;
    // `rowIndex` is the joined id from the list. If it matches no slot, for instance after the
    // chain has changed, the drop-down gets no entries.
    itemManager.beforeOpenDropdownInterceptor = ({ data }) => {
      const place = this.#findSlot(data.rowIndex);
      const models = place ? constraintsManager.getSlotModels(place.row, place.index, settings.pending) : [];
      return models.map(({ id, text, type, tooltip, class: className }) => ({
        value: id,
        text,
        type,
        tooltip,
        class: className,
      }));
    };
    // The row id is the eighth argument: three are named and four skipped. The callback below
    // names two and skips five, which leads to the same place.
    itemManager.beforeValueChangeCallback = (_path, _oldValue, value, ...[, , , , rowId]) => {
      const place = this.#findSlot(rowId);
      return place && { returnValue: constraintsManager.processComponentValue(place.slot, value) };
    };
    itemManager.afterValueChangeCallback = (_path, oldValue, ...[, , , , , rowId]) =>
      this.#slotChanged(rowId, oldValue);
  }

  get #rows(): ConstraintRow[] {
    return this.#settings.draft.constraints;
  }

  /** What accepting would store, as a text to compare. */
  get #content(): string {
    const rows = this.#rows.map((row) => this.#context.constraintsManager.getStoredComponents(row));
    // Rows without stored components are dropped and a missing message counts as an empty one, so
    // adding an untouched row isn't an edit.
    return JSON.stringify([
      rows.filter((row) => row.length > 0),
      this.#settings.draft.constraintsErrorMessage || "",
    ]);
  }

  get #list(): ConstraintList | undefined {
    return this.#form.dialog.getComponentModel(CONSTRAINT_LIST_TYPE) as ConstraintList | undefined;
  }

  get #strings() {
    return this.#context.strings.getLocalisationsForControl("constraintsEditor");
  }

  async #open(): Promise<string | undefined> {
    const { title, subtitle, createRow } = this.#settings;
    const { dialog, open } = this.#form;
    dialog.headerContent = html`<div .style=${"display: grid; gap: 3px; line-height: 22px;"}>
      <label .style=${"font-weight: 600;"}>${title}</label><span .style=${"font-size: 12px; font-weight: normal;"}>${subtitle}</span>
    </div>`;
    // Not awaited here, because the promise settles on closing and the list still has to get its
    // source and its first refresh.
    const closed = open(title, `width: 1024px; ${tallDialog}`);
    Object.assign(dialog.dialogHeader?.style ?? {}, {
      minHeight: "70px",
      blockSize: "auto",
      padding: "1rem",
    });
    const list = this.#list;
    if (list) {
      list.source = {
        rows: this.#rows,
        strings: this.#strings,
        getSlots: (row) => this.#getShownSlots(row),
        deleteRow: (row) => this.#deleteRow(row),
        addRow: createRow && (() => this.#addRow(createRow())),
      };
    }
    await this.#refresh();
    await this.#focusRow(this.#rows[0]);
    return closed;
  }

  /** Leaves out a last slot in which nothing could be entered. */
  #getShownSlots(row: ConstraintRow): ComponentRow[] {
    const last = row.components.length - 1;
    const { allowUserInput, component } = row.components[last] ?? {};
    // The first slot is shown in any case, and so is one that has a value, even if nothing else
    // could be chosen there. Of three slots whose last is empty, takes no input and has no
    // available models, the first two are shown.
    const isUsable =
      last === 0 ||
      allowUserInput ||
      component ||
      this.#context.constraintsManager.getAvailableComponentModels(row, last).length > 0;
    return isUsable ? row.components : row.components.slice(0, last);
  }

  async #slotChanged(longRowId: string | undefined, oldValue: unknown): Promise<void> {
    const place = this.#findSlot(longRowId);
    if (!place) return;
    const { row, index } = place;
    // The chain may alter the slots after `index`, so row and index are looked up before this call
    // and the refresh follows it.
    this.#context.constraintsManager.getChain(row).updateConstraints(index, oldValue);
    await this.#refresh();
  }

  async #addRow(row: ConstraintRow): Promise<void> {
    // `list.source.rows` is this same array, so the refresh shows the new row without a new
    // source.
    this.#rows.push(row);
    // Otherwise, after a failed attempt to save, the new row would be marked as incomplete as soon
    // as its first slot was filled.
    this.#showsMissing = false;
    await this.#refresh();
    await this.#focusRow(row);
  }

  async #focusRow(row: ConstraintRow | undefined): Promise<void> {
    const control = row && this.#list?.getSlotControl(row, row.components[0]);
    // The control was just rendered and may not be able to take the focus until it has loaded.
    // Without a row nothing happens.
    await control?.loaded;
    control?.focus();
  }

  async #deleteRow(row: ConstraintRow): Promise<void> {
    // Only an explicit false keeps the row; without a `beforeDeleteRow` the answer is undefined
    // and the deletion goes on.
    if ((await this.#settings.beforeDeleteRow?.(row)) === false) return;
    const { itemManager, itemId, dialog } = this.#form;
    itemManager.deleteRow("constraints", { rowIndex: row[ROW_ID] }, itemId);
    await this.#refresh();
    // The pressed button disappears with its row, so the focus needs a new place: the add button
    // if there is one, else the dialog.
    if (this.#settings.createRow) this.#list?.focus();
    else dialog.dialog?.focus();
  }

  /** Shows the rows and their errors. Gives whether there are none. */
  async #refresh(): Promise<boolean> {
    const { dialog, validate } = this.#form;
    this.#list?.update();
    dialog.hideError();
    // Runs after the list's update, so that the slots exist which the problems point to.
    const isValid = (await validate()).length === 0;
    if (this.#settings.pending) this.#toggleDeleteButton(isValid);
    return isValid;
  }

  #toggleDeleteButton(isEnabled: boolean): void {
    const button = this.#form.dialog.getComponentModel(this.#settings.buttons[0]?.id ?? "");
    if (isEnabled) button?.enable();
    else button?.disable();
  }

  async #accept(): Promise<void> {
    // Must be set before the refresh, whose validation reads it through `#getProblems`.
    this.#showsMissing = true;
    // A text that a slot has refused never enters the draft, so validation alone would pass the
    // earlier value. `hasErrors` catches that case.
    if (!(await this.#refresh()) || this.#list?.hasErrors())
      throw new Error(this.#strings.errors.fixBeforeSaving);
  }

  /** Escape also closes a slot's list, so one press too many must not discard a property's edited constraints. */
  #dismiss(): void {
    // A dialog with a pending change closes without this check, and its caller then gets false.
    if (!this.#settings.pending && this.#content !== this.#initialContent)
      throw new Error(this.#strings.errors.saveOrCancel);
  }

  /** A new row in which nothing is chosen isn't stored, and so has no problem. */
  async #getProblems(): Promise<ModelProblem[]> {
    const { constraintsManager } = this.#context;
    const { pending } = this.#settings;
    const missing = this.#rows.flatMap((row, rowIndex) => {
      // The index of the first gap, or -1 for none. A chosen condition without its value gives 1
      // and is a problem; 0, an entirely empty row, is one only with a pending change.
      const index = this.#showsMissing ? constraintsManager.getChain(row).findMissingComponent() : -1;
      const isProblem = index > 0 || (index === 0 && pending);
      return isProblem
        ? [{ propertyPath: getSlotPointer(rowIndex, index), message: this.#strings.errors.incomplete }]
        : [];
    });
    return [...missing, ...(await constraintsManager.getProblemsForConstraints(this.#rows, pending))];
  }

  #findSlot(
    longRowId: string | undefined,
  ): { row: ConstraintRow; slot: ComponentRow; index: number } | undefined {
    for (const row of this.#rows)
      for (const [index, slot] of row.components.entries())
        if (getLongRowId(row, slot) === longRowId) return { row, slot, index };
    return undefined;
  }
}
