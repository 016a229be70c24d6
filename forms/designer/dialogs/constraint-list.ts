/*
 * Draws constraint rows as a list, with a name, a chain of slots and a delete button in each row.
 * The element doesn't change the rows itself: its owner sets `source` and asks for an update after
 * a change, while clicks go back through `deleteRow` and `addRow`. A slot is known by its row's id
 * joined with its own, and that joined id serves both as the slot's row index and in the lookup of
 * its control.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { ControlElement, registerControls } from "#forms/controls";
import { joinPath, ROW_ID } from "#forms/protocol";
import { type ComponentRow, type ConstraintRow, ExpressionDataType } from "../schema/index.ts";
import type { DesignerStrings } from "../services/index.ts";
import base from "./constraint-list.css?inline";

export const CONSTRAINT_LIST_TYPE = "constraint-list";
/** The path of every slot. Its row path is the constraint's row id, a point, and its own. */
const SLOT_PATH = "constraints.components.component";

export interface ConstraintListSource {
  rows: readonly ConstraintRow[];
  strings: DesignerStrings["constraintsEditor"];
  /** The slots to show. */
  getSlots(row: ConstraintRow): ComponentRow[];
  deleteRow(row: ConstraintRow): unknown;
  /** Absent where the rows belong to several properties. */
  addRow?(): unknown;
}

/** The rows of a constraints dialog, each a chain of drop-downs. */
export class ConstraintList extends ControlElement {
  static override styles = [{ base }];

  source: ConstraintListSource | undefined;

  static register(): void {
    registerControls([{ tag: "kzrd-constraint-list", element: ConstraintList, type: CONSTRAINT_LIST_TYPE }]);
  }

  getSlotControl(row: ConstraintRow, slot: ComponentRow | undefined): ControlElement | undefined {
    // The joined id contains a point, which a selector would read as the start of a class name, so
    // it has to be escaped.
    return slot && this.find<ControlElement>(`#${CSS.escape(`slot_${getLongRowId(row, slot)}`)}`);
  }

  /** Also counts what a slot has refused to send, such as a text that is no date. */
  hasErrors(): boolean {
    // A message may sit on a control inside a slot rather than on the slot itself, so both are
    // looked at.
    const controls = this.getAllControls().flatMap((slot) => [slot, ...slot.getAllControls()]);
    return controls.some(({ errorMessage }) => errorMessage !== "");
  }

  override focus(options?: FocusOptions): void {
    // Does nothing where the source has no `addRow`, since the button isn't drawn then.
    this.find(".kzrd-add-constraint")?.focus(options);
  }

  protected override render(): unknown {
    const { source } = this;
    if (!source) return nothing;
    // Keyed by row id, so that deleting a row removes its own elements and the other rows keep
    // theirs.
    const rows = repeat(
      source.rows,
      (row) => row[ROW_ID],
      (row) => this.#renderRow(source, row),
    );
    // The button stands first, where an error that comes or goes doesn't move it during a click.
    return html`${source.addRow ? this.#renderAddButton(source) : nothing}
      ${source.rows.length > 0 ? html`<ul>${rows}</ul>` : html`<p>${source.strings.noConstraints}</p>`}`;
  }

  #renderRow(source: ConstraintListSource, row: ConstraintRow): unknown {
    const slots = repeat(
      source.getSlots(row),
      (slot) => slot[ROW_ID],
      (slot) => this.#renderSlot(source, row, slot),
    );
    const deleteButton = this.renderControl({
      key: "delete",
      definition: {
        type: "image-button",
        id: `delete_${row[ROW_ID]}`,
        class: "kzr-button-subtle",
        backgroundImage: "qz5mc-delete-button",
        label: { text: source.strings.deleteConstraint, show: false },
      },
      properties: { buttonClickEventHandler: () => source.deleteRow(row) },
    });
    return html`<li><span class="kzrd-constraint-name">${row.name}</span><div class="kzrd-constraint-slots">${slots}</div>${deleteButton}</li>`;
  }

  #renderSlot({ strings }: ConstraintListSource, row: ConstraintRow, slot: ComponentRow): unknown {
    const { allowUserInput, isRepeating, dataType } = slot;
    // `isRepeating` is tested first: a repeating slot asks to enter a value whatever
    // `allowUserInput` says. Otherwise a slot with user input offers both ways, and one without it
    // only the choice.
    const placeholder = isRepeating
      ? strings.enterValue
      : allowUserInput
        ? strings.enterOrChooseValue
        : strings.chooseComponent;
    // All slots have the same property path, so `data-row-index` is what tells them apart.
    return this.renderControl({
      key: slot[ROW_ID],
      definition: {
        type: "components-list",
        id: "slot",
        propertyPath: SLOT_PATH,
        label: { text: "", show: false },
        placeholder,
        allowUserInput,
        repeating: isRepeating,
        dataType: dataType === ExpressionDataType.DATETIME ? "dateTime" : dataType,
      },
      attributes: { "data-is-in-grid": "true", "data-row-index": getLongRowId(row, slot) },
    });
  }

  #renderAddButton(source: ConstraintListSource): unknown {
    return this.renderControl({
      key: "add",
      definition: {
        type: "button",
        id: "add",
        class: "kzr-button-secondary",
        label: { text: source.strings.addConstraint },
      },
      attributes: { class: "kzrd-add-constraint" },
      properties: { buttonClickEventHandler: () => source.addRow?.() },
    });
  }
}

/**
 * The editor finds a slot by comparing this id with the row id that a callback hands it, so both
 * sides must build it here.
 */
export const getLongRowId = (row: ConstraintRow, slot: ComponentRow): string =>
  joinPath(row[ROW_ID], slot[ROW_ID]);
