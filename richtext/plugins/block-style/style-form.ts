/*
 * Turns an element's style and class attributes into rows of form controls and reads the rows back
 * as attribute strings. The constructor fills both lists from the element, which is only read;
 * writing the result is up to the caller. The rows in the DOM are the only record of the edits, so
 * adding or removing a row is all it takes to change what the getters return.
 */
import type { HtmlEditor } from "#richtext/core";
import {
  createButtonElement,
  createDivElement,
  createInputElement,
  createLabelElement,
  createTaggedElement,
} from "#richtext/ui";
import { BlockStyleValueTable } from "./style-tables.ts";

/** Runs up to a semicolon that is neither quoted nor in parentheses. */
const declarationPattern = /(?:"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|\([^)]*\)|[^;])+/g;

/** An element's declarations and classes as rows to edit. What the lists don't offer is added to its row's lists. */
export class StyleForm {
  readonly element = createDivElement("block-style-form");
  readonly #styleList = createDivElement("style-list");
  readonly #classList = createDivElement("class-list");

  constructor(
    private readonly editor: HtmlEditor,
    block: HTMLElement,
  ) {
    this.element.append(this.createStyleEditor(block), this.createClassEditor(block));
  }

  getStyle(): string {
    // Each row holds two lists, the property before the value, and this order makes the
    // declaration. Rows with color and red, then z-index and 1, give "color: red; z-index: 1"; no
    // rows give an empty string.
    const rows = [...this.#styleList.children].map((row) => [...row.querySelectorAll("select")]);
    return rows.map((lists) => lists.map(({ value }) => value).join(": ")).join("; ");
  }

  getClassName(): string {
    const names = [...this.#classList.querySelectorAll("input")].map(({ value }) => value.trim());
    // Blank fields are dropped. A field with "a b" adds two classes, since the names are joined by
    // spaces anyway.
    return names.filter(Boolean).join(" ");
  }

  private createStyleEditor(block: HTMLElement): HTMLElement {
    for (const [declaration] of (block.getAttribute("style") ?? "").matchAll(declarationPattern)) {
      // The captured rest makes this cut at the first colon only: "font-family: 'a;b:c'" gives
      // "font-family" and "'a;b:c'". A run without a colon, such as the space after a last
      // semicolon, has no value and gets no row.
      const [property, value] = declaration.split(/:(.*)/s).map((part) => part.trim());
      if (property && value) this.#styleList.append(this.createStyleItem(property, value));
    }
    const { editor } = this;
    return createSection(editor.t("Inline Styles"), this.#styleList, editor.t("Add Style"), () =>
      this.addStyle(),
    );
  }

  private createClassEditor(block: HTMLElement): HTMLElement {
    this.#classList.append(...[...block.classList].map((name) => this.createClassItem(name)));
    const { editor } = this;
    return createSection(editor.t("CSS Classes"), this.#classList, editor.t("Add Class"), () =>
      this.addClass(),
    );
  }

  private addStyle(): void {
    // Without a value the list shows its first entry, so an untouched new row counts as "color:
    // red".
    this.#styleList.appendChild(this.createStyleItem("color")).querySelector("select")?.focus();
  }

  private addClass(): void {
    this.#classList.appendChild(this.createClassItem("")).querySelector("input")?.focus();
  }

  private createStyleItem(property: string, value?: string): HTMLElement {
    const properties = createTaggedElement("select", "style-property-select");
    const values = createTaggedElement("select", "style-value-select");
    properties.ariaLabel = this.editor.t("Property");
    values.ariaLabel = this.editor.t("Value");
    fillList(properties, [...BlockStyleValueTable.keys()], property);
    updateValueSelect(values, property, value);
    // Going back to the row's first property brings its first value back. A row opened with
    // font-size 13.5px shows red after a change to color, and 13.5px again after the return.
    properties.addEventListener("change", () =>
      updateValueSelect(values, properties.value, properties.value === property ? value : undefined),
    );
    return this.#createRow("style-item", properties, values);
  }

  private createClassItem(name: string): HTMLElement {
    const input = createInputElement("text", this.editor.t("Enter class (e.g., my-class)"), name);
    return this.#createRow(
      "class-item",
      Object.assign(input, { className: "class-input", ariaLabel: input.placeholder }),
    );
  }

  #createRow(className: string, ...fields: HTMLElement[]): HTMLElement {
    const row = createDivElement(className);
    const remove = createButtonElement("×", () => {
      // The focus would leave the popup with the row.
      if (row.matches(":focus-within"))
        row.closest(".popup-item")?.querySelector<HTMLElement>(".add-button")?.focus();
      // The row goes last, because once detached it has no section around it in which to find the
      // button.
      row.remove();
    });
    row.append(
      ...fields,
      Object.assign(remove, { className: "remove-button", ariaLabel: this.editor.t("Remove") }),
    );
    return row;
  }
}

/**
 * The class names set here are the ones a row's remove button looks up to pass the focus on.
 */
function createSection(label: string, list: HTMLElement, addText: string, onAdd: () => void): HTMLElement {
  const section = Object.assign(createDivElement("popup-item"), { role: "group", ariaLabel: label });
  const add = createButtonElement(addText, onAdd);
  add.classList.add("add-button");
  section.append(createLabelElement(label), list, add);
  return section;
}

function updateValueSelect(list: HTMLSelectElement, property: string, chosen?: string): void {
  fillList(list, BlockStyleValueTable.get(property) ?? [], chosen);
}

function fillList(list: HTMLSelectElement, offered: string[], chosen?: string): void {
  // A chosen entry that isn't offered goes first, so it is kept unless the user picks another. A
  // margin of "0 auto" has no values in the table, and its list holds just that one.
  const entries = chosen === undefined || offered.includes(chosen) ? offered : [chosen, ...offered];
  list.replaceChildren(...entries.map((entry) => new Option(entry, entry, false, entry === chosen)));
}
