/*
 * Builds the forms in which a chart's data is edited, one for a flat list of points and one for
 * several series. `setData` replaces the rows with new inputs, and `getData` reads them back by
 * class name, so the names used for creating and for reading a field must agree. Both editors
 * accept either shape of data and convert it to their own. They start with sample data, and every
 * change by the user ends in `onChange`, after which the owner can call `getData`.
 */
import deleteIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import { typedNumber, withoutUnit, writeDigits } from "#base/number";
import {
  createButtonElement,
  createDivElement,
  createInputElement,
  createSpanElement,
  createToolbarButton,
} from "#richtext/ui";
import { type ChartData, type ChartPoint, type ChartSeries, isSeriesList, toSeries } from "./chart-model.ts";
import { ChartPalette, paletteColor, randomPaletteColor } from "./colors.ts";
import type { Translator } from "./renderers/chart-renderer.ts";

/** A form for a chart's data. Its fields are its only state. */
export abstract class ChartDataEditor {
  readonly #container = createDivElement("chart-data-editor");

  constructor(
    protected readonly editor: Translator,
    private readonly onChange: () => void,
  ) {
    // One listener serves rows added later too, since input events bubble. Values set from code
    // fire no such event, so `setData` doesn't report a change.
    this.#container.addEventListener("input", onChange);
  }

  abstract getData(): ChartData;
  abstract setData(data: ChartData): void;

  getElement(): HTMLElement {
    return this.#container;
  }

  destroy(): void {
    this.#container.remove();
  }

  /** A button that appends a new row or section to the list and moves the focus there. */
  protected createAddButton(className: string, text: string, list: HTMLElement, create: () => HTMLElement) {
    const button = createButtonElement(text, () => {
      // `appendChild` returns the new element, so the focus goes to its own first field: the label
      // of a point or the name of a series. Inserting fires no input event, hence the explicit
      // `onChange`.
      list.appendChild(create()).querySelector("input")?.focus();
      this.onChange();
    });
    return Object.assign(button, { className });
  }

  protected createDeleteButton(className: string, title: string, target: HTMLElement): HTMLElement {
    // The order matters: once the target is removed it has no parent, and the add button can't be
    // found from it. That button must lie two levels above the target, in the element that holds
    // the list, and its class must begin with "add-". `onChange` comes last, so that `getData` no
    // longer sees the row.
    const onClick = () => {
      // The focus stays in the popup: it goes to the button that adds to the list.
      target.parentElement?.parentElement?.querySelector<HTMLElement>("[class^=add-]")?.focus();
      target.remove();
      this.onChange();
    };
    return Object.assign(createToolbarButton({ icon: deleteIcon, title, onClick }), { className });
  }

  protected createHeading(text: string, addButton: HTMLElement): HTMLElement {
    const heading = createDivElement("chart-data-heading");
    heading.append(createSpanElement("chart-heading", text), addButton);
    return heading;
  }
}

/** Edits one list of points. Rows without a label don't count. */
export class ChartPointEditor extends ChartDataEditor {
  readonly #rows = createDivElement("data-rows");

  constructor(editor: Translator, onChange: () => void) {
    super(editor, onChange);
    const add = this.createAddButton("add-row-btn", editor.t("Add Point"), this.#rows, () =>
      this.#createRow({}),
    );
    this.getElement().append(
      this.createHeading(editor.t("Data Points"), add),
      createHeader([editor.t("Label"), editor.t("Value"), editor.t("Color")]),
      this.#rows,
    );
    // Gives Point 1 to Point 3 with 10, 20 and 15, until a call of `setData` replaces them.
    this.setData(sampleValues.map((value, index) => ({ label: `Point ${index + 1}`, value })));
  }

  getData(): ChartPoint[] {
    const points = [...this.#rows.children].map((row) => ({
      label: readField(row, "label-input"),
      value: readNumber(row, "value-input"),
      color: readField(row, "color-input"),
    }));
    // A row just added is therefore missing from the data until its label is typed, even if it has
    // a value.
    return points.filter(({ label }) => label !== "");
  }

  /**
   * From a list of series just the first is taken, and its points keep label and value but lose x,
   * y and r. No series at all leaves the form empty.
   */
  setData(data: ChartData): void {
    // The points of a series usually share one color, which wouldn't tell slices apart.
    const points = isSeriesList(data)
      ? (data[0]?.data ?? []).map((point, index) => ({
          label: typedLabel(point) || `Point ${index + 1}`,
          value: point.value,
          color: paletteColor(index),
        }))
      : data;
    this.#rows.replaceChildren(...points.map((point) => this.#createRow(point)));
  }

  /**
   * A value of 0 shows as an empty field. The random color is picked once, when the row is
   * created, and then stays in the color input, from which `getData` reads it.
   */
  #createRow({ label, value, color = randomPaletteColor() }: ChartPoint): HTMLElement {
    const row = createDivElement("data-row");
    row.append(
      createField("text", "label-input", "Label", label),
      createNumberField("value-input", "Value", value || undefined),
      Object.assign(createField("color", "color-input", "Point Color", color), { title: "Point Color" }),
      this.createDeleteButton("delete-row-btn", "Delete Point", row),
    );
    return row;
  }
}

/** Edits several series. A point's label is stored with its value: "Jan (10)". */
export class ChartSeriesEditor extends ChartDataEditor {
  readonly #sections = createDivElement("series-container");

  constructor(editor: Translator, onChange: () => void) {
    super(editor, onChange);
    const add = this.createAddButton("add-series-btn", editor.t("Add Series"), this.#sections, () => {
      // Counted before the new section is appended: with two sections present, the next is "Series
      // 3" and gets the third palette color.
      const count = this.#sections.childElementCount;
      return this.#createSection({ name: `Series ${count + 1}`, color: paletteColor(count), data: [] });
    });
    this.getElement().append(this.createHeading(editor.t("Series Data"), add), this.#sections);
    const labels = [editor.t("Jan"), editor.t("Feb"), editor.t("Mar")];
    this.setData(labels.map((label, index) => ({ label, value: sampleValues[index], y: index + 1 })));
  }

  /**
   * Label "Jan" and value 10 are stored as "Jan (10)", which `typedLabel` undoes when the data is
   * loaded again. The value also serves as `r`, the size of a bubble. Rows without a label are
   * kept here, as " (0)" for a value of 0.
   */
  getData(): ChartSeries[] {
    return [...this.#sections.children].map((section) => ({
      name: readField(section, "series-name"),
      color: readField(section, "series-color"),
      data: [...section.querySelectorAll(".data-rows > *")].map((row) => {
        const value = readNumber(row, "value-input");
        return {
          label: `${readField(row, "label-input")} (${value})`,
          value,
          r: value,
          x: readNumber(row, "x-input"),
          y: readNumber(row, "y-input"),
          color: readField(row, "color-input"),
        };
      }),
    }));
  }

  setData(data: ChartData): void {
    const series = toSeries(data, this.editor.t("Series 1"));
    this.#sections.replaceChildren(...series.map((one) => this.#createSection(one)));
  }

  #createSection({ name, color = ChartPalette[0], data }: ChartSeries): HTMLElement {
    const { editor } = this;
    const section = createDivElement("series-section");
    const heading = createDivElement("series-header");
    heading.append(
      createField("text", "series-name", editor.t("Series name"), name),
      createField("color", "series-color", editor.t("Color"), color),
      this.createDeleteButton("delete-series-btn", editor.t("Delete Series"), section),
    );
    // The defaults stand before the spread, so a stored x or y wins over them; the color stands
    // after it, so a point without one takes that of its series. The third point, with value 15
    // and no coordinates, gets x 3 and y 15.
    const rows = createDivElement("data-rows");
    rows.append(
      ...data.map((point, index) =>
        this.#createRow({ x: index + 1, y: point.value, ...point, color: point.color ?? color }),
      ),
    );
    // The add button belongs in the grid beside the rows, not among them: `getData` would read it
    // as a point, and the delete buttons look for it in the grid.
    const grid = createDivElement("data-grid");
    grid.append(
      createHeader([editor.t("Label"), editor.t("Value"), editor.t("X"), editor.t("Y"), editor.t("Color")]),
      rows,
      this.createAddButton("add-point-btn", editor.t("+ Add Data Point"), rows, () => this.#createRow({})),
    );
    section.append(heading, grid);
    return section;
  }

  #createRow(point: ChartPoint): HTMLElement {
    const { value, x, y, color = "#000000" } = point;
    const row = createDivElement("data-row");
    row.append(
      createField("text", "label-input", "label", typedLabel(point)),
      createNumberField("value-input", "value", value),
      createNumberField("x-input", "X", x),
      createNumberField("y-input", "Y", y),
      createField("color", "color-input", this.editor.t("Color"), color),
      this.createDeleteButton("delete-point-btn", this.editor.t("Delete Point"), row),
    );
    return row;
  }
}

const sampleValues = [10, 20, 15];

/** Without the value that the series editor appends. */
function typedLabel({ label = "", value }: ChartPoint): string {
  // The suffix must match the current value: "Jan (10)" becomes "Jan" with 10, but stays whole
  // with 12. Without this step each load and save would append the value once more.
  const suffix = ` (${value})`;
  return label.endsWith(suffix) ? label.slice(0, -suffix.length) : label;
}

function createHeader(titles: string[]): HTMLElement {
  const header = createDivElement("data-header");
  header.append(...[...titles, ""].map((title) => createSpanElement("", title)));
  return header;
}

const createField = (type: string, className: string, name: string, value = "") =>
  Object.assign(createInputElement(type, name, value), { className, ariaLabel: name });

/** A number in the signs of the user's region, which the browser's own field doesn't know. */
function createNumberField(className: string, name: string, value?: number) {
  const digits = value === undefined ? "" : String(value);
  const field = createField("text", className, name, writeDigits(digits, { useGrouping: false }));
  // Runs before the container's listener, as the event bubbles upwards. An empty field isn't
  // marked invalid; text that can't be read is, though it still counts as 0 in the data.
  field.addEventListener("input", () => {
    field.ariaInvalid = String(field.value.trim() !== "" && readAmount(field.value) === undefined);
  });
  return field;
}

function readField(parent: Element, className: string): string {
  return parent.querySelector<HTMLInputElement>(`.${className}`)?.value ?? "";
}

/**
 * Falls back to 0 when the text is no number, so the data has a number even while the user is
 * halfway through typing.
 */
function readNumber(parent: Element, className: string): number {
  return readAmount(readField(parent, className)) ?? 0;
}

/** Also with a sign, as copied from a spreadsheet: "$1,150.00" or "35%". */
const readAmount = (typed: string): number | undefined => typedNumber(withoutUnit(typed).replace("%", ""));
