/*
 * Opens a dialog with the inline style of one cell and writes the edited values back on Apply. The
 * command creates a popup, which reads the style into a plain object, binds the dialog's fields to
 * that object and keeps both until Apply. The values then go to the cell through two style
 * commands, one for the border and one for the rest. Until then the cell is unchanged.
 */
import type { HtmlEditor } from "#richtext/core";
import type { EditorPopup } from "#richtext/ui";
import type { TableCommand } from "../commands/table-command.ts";
import { fieldsOf, openSettingsDialog, type SettingsDialog } from "../dialog.ts";
import {
  borderStyleOptions,
  borderWidthOptions,
  choicesOf,
  horizontalAlignOptions,
  verticalAlignOptions,
} from "./presets.ts";
import { SetCellBorderCommand, SetCellStyleCommand } from "./style-commands.ts";

/**
 * Derived from the function that reads the cell, so a property added there is also known to the
 * fields and to Apply.
 */
type CellFormatOptions = ReturnType<typeof loadCurrentOptions>;

/**
 * `choicesOf` would label the last value "Line-through", so it is spelled out.
 */
const decorations = [...choicesOf("none", "underline"), { value: "line-through", label: "Strikethrough" }];

export class FormatCellCommand implements TableCommand {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly cell: HTMLElement,
  ) {}

  execute(): void {
    new CellFormatPopup(this.editor).show(this.cell);
  }
}

/** Edits the inline style of one cell. */
class CellFormatPopup {
  #active: { cell: HTMLElement; options: CellFormatOptions; dialog: EditorPopup } | undefined;

  constructor(private readonly editor: HtmlEditor) {}

  show(cell: HTMLElement): void {
    // The fields edit this object, and `applyFormatting` reads the result from it rather than from
    // the dialog.
    const options = loadCurrentOptions(cell);
    const dialog = openSettingsDialog(this.editor, {
      title: this.editor.t("Cell Formatting"),
      className: "cell-formatter-popup",
      contentId: "cell-formatter-content",
      sections: this.#createSections(options),
      // An arrow function, so that `this` is still the popup when the dialog calls it.
      onApply: () => this.applyFormatting(),
    });
    this.#active = { cell, options, dialog };
  }

  /** Writes every property, changed or not. */
  applyFormatting(): void {
    // Nothing can be applied before `show` has stored the open dialog.
    if (!this.#active) return;
    const { cell, options, dialog } = this.#active;
    // What remains in `styles` is assigned to the cell under its own key, so those keys must be
    // CSS property names. `textColor` isn't one and is renamed to `color`; the three border parts
    // are joined, such as `1px dashed #000000`.
    const { textColor, borderWidth, borderStyle, borderColor, ...styles } = options;
    dialog.hide();
    // An empty width or height removes the inline value, so clearing the field resets the size.
    new SetCellStyleCommand(cell, { ...styles, color: textColor }).execute();
    // The shorthand sets all four sides, so a cell ends up with the same border all round.
    new SetCellBorderCommand(cell, `${borderWidth} ${borderStyle} ${borderColor}`).execute();
  }

  #createSections(options: CellFormatOptions): SettingsDialog["sections"] {
    const t = (key: string) => this.editor.t(key);
    // The second argument of each field below is the key in `options` that it shows and changes.
    const { select, color, text } = fieldsOf(options);
    return [
      [
        t("Text Formatting"),
        select(t("Font Weight"), "fontWeight", choicesOf("normal", "bold", "bolder", "lighter")),
        select(t("Font Style"), "fontStyle", choicesOf("normal", "italic")),
        select(t("Text Decoration"), "textDecoration", decorations),
      ],
      [
        t("Alignment"),
        select(t("Horizontal Alignment"), "textAlign", horizontalAlignOptions),
        select(t("Vertical Alignment"), "verticalAlign", verticalAlignOptions),
      ],
      [t("Colors"), color(t("Background Color"), "backgroundColor"), color(t("Text Color"), "textColor")],
      [
        t("Borders"),
        select(t("Border Style"), "borderStyle", borderStyleOptions),
        select(t("Border Width"), "borderWidth", borderWidthOptions),
        color(t("Border Color"), "borderColor"),
      ],
      [
        t("Dimensions"),
        text(t("Width"), "width", "e.g., 100px, 50%"),
        text(t("Height"), "height", "e.g., 50px"),
        text(t("Padding"), "padding", "e.g., 8px"),
      ],
    ];
  }
}

/** Only inline values count, not what a theme gives the cell. */
function loadCurrentOptions({ style }: HTMLElement) {
  // An unset inline property reads as an empty string, hence `||`. The fallbacks are more than a
  // display: Apply writes them too, so a cell without any inline style gets `padding: 8px` and a
  // solid black border of 1px even if no field was touched. Width and height have no fallback and
  // stay unset.
  return {
    textAlign: style.textAlign || "left",
    verticalAlign: style.verticalAlign || "middle",
    backgroundColor: style.backgroundColor || "#ffffff",
    textColor: style.color || "#000000",
    fontWeight: style.fontWeight || "normal",
    fontStyle: style.fontStyle || "normal",
    textDecoration: style.textDecoration || "none",
    borderStyle: style.borderStyle || "solid",
    borderWidth: style.borderWidth || "1px",
    borderColor: style.borderColor || "#000000",
    padding: style.padding || "8px",
    width: style.width,
    height: style.height,
  };
}
