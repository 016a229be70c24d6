/*
 * Asks in a dialog where a table's rows come from and hands the answer to a callback. Showing it
 * builds the fields from the given options, hides those that the chosen import type doesn't use
 * and focuses the address. Submitting turns the fields into one of two shapes of settings: with a
 * `format` for JSON and CSV, with a `selector` for HTML. Nothing is loaded or written to a table
 * here; that is left to the callback.
 */
import type { HtmlEditor } from "#richtext/core";
import type { EditorPopup, PopupItem } from "#richtext/ui";
import { openDialog } from "../dialog.ts";
import type { DataSettings, LazyTableSettings } from "./settings.ts";

export interface LazyTablePopupOptions extends Partial<DataSettings> {
  /** Wins over `isFillMode`. Without either, the popup is for a new table. */
  isEdit?: boolean;
  isFillMode?: boolean;
  /** Called after the popup has closed. */
  onSave(settings: LazyTableSettings): void;
}

/** The import types that show the fields of each class. */
const typesByFieldClass = {
  "html-only-field": ["html"],
  "json-csv-only-field": ["json", "csv"],
  "csv-only-field": ["csv"],
};

/** Asks for the source of a table's rows. */
export class LazyTablePopup {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly options: LazyTablePopupOptions,
  ) {}

  show(): void {
    const { editor } = this;
    const [title, action] = this.#captions();
    // The change callback refers to `dialog` before it is assigned, so it must not run until
    // `openDialog` has returned.
    const dialog = openDialog(editor, {
      title,
      className: "lazy-table-modal",
      items: this.#createItems(() => showFieldsOfType(dialog)),
      buttons: [
        { label: editor.t("Cancel"), onClick: () => dialog.hide() },
        { label: action, variant: "primary", onClick: () => this.#submit(dialog) },
      ],
    });
    // The callback covers later changes only, so the first type needs this call. For `json` it
    // hides the selector and the delimiter and leaves the header checkbox.
    showFieldsOfType(dialog);
    dialog.setFocus("url");
  }

  #captions(): [title: string, action: string] {
    const { editor, options } = this;
    if (options.isEdit) return [editor.t("Edit Lazy Table"), editor.t("Update Table")];
    if (options.isFillMode) return [editor.t("Fill Table with Data"), editor.t("Fill Table")];
    return [editor.t("Insert Lazy Table"), editor.t("Insert Table")];
  }

  #createItems(onChange: () => void): PopupItem[] {
    const t = (key: string) => this.editor.t(key);
    // The defaults replace absent options only; an empty delimiter stays empty. `format` is never
    // `html`, so the list doesn't open on it, and the selector starts without a value.
    const { format = "json", url, hasHeaders = true, delimiter = ",", tableId } = this.options;
    const types = ["json", "csv", "html"];
    return [
      { type: "list", id: "import-type", label: t("Import Type"), options: types, value: format, onChange },
      {
        type: "input",
        id: "url",
        label: t("Data URL"),
        value: url,
        placeholder: "https://example.com/data.json",
      },
      {
        type: "input",
        id: "selector",
        label: t("CSS Selector (for HTML)"),
        placeholder: "table, .my-table, #data-table",
        className: "html-only-field",
      },
      {
        type: "checkbox",
        id: "hasHeaders",
        label: t("First row contains headers"),
        value: hasHeaders,
        className: "json-csv-only-field",
      },
      {
        type: "input",
        id: "delimiter",
        label: t("CSV Delimiter"),
        value: delimiter,
        placeholder: ",",
        className: "csv-only-field",
      },
      {
        type: "input",
        id: "tableId",
        label: t("Table ID (optional)"),
        value: tableId,
        placeholder: "my-data-table",
      },
    ];
  }

  #submit(dialog: EditorPopup): void {
    const settings = readSettings(dialog);
    // Without an address the dialog stays open and the callback isn't called.
    if (settings.url === "") {
      alert(this.editor.t("Please enter a valid URL"));
      return;
    }
    dialog.hide();
    this.options.onSave(settings);
  }
}

function readSettings(dialog: EditorPopup): LazyTableSettings {
  const format = dialog.getText("import-type");
  const shared = { url: dialog.getText("url"), tableId: dialog.getText("tableId") };
  // The type decides what is returned, not what was typed: a delimiter entered before switching to
  // `html` is dropped. `writeDataSettings` and the loader tell the two shapes apart by the
  // presence of `format`.
  if (format !== "json" && format !== "csv") return { ...shared, selector: dialog.getText("selector") };
  const hasHeaders = dialog.getValue("hasHeaders") === true;
  return { ...shared, format, hasHeaders, delimiter: dialog.getText("delimiter") };
}

function showFieldsOfType(dialog: EditorPopup): void {
  const type = dialog.getText("import-type");
  for (const [className, types] of Object.entries(typesByFieldClass)) {
    // This finds the first item with the class, so a second item sharing it would stay visible.
    const item = dialog.getElement().querySelector<HTMLElement>(`.popup-item.${className}`);
    // An empty value removes the inline `display`, which gives the item back its stylesheet
    // layout. `csv` is in two of the lists, so it shows both the checkbox and the delimiter.
    item?.style.setProperty("display", types.includes(type) ? "" : "none");
  }
}
