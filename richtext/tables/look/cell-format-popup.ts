import type { HtmlEditor } from "#richtext/core";
import type { EditorPopup } from "#richtext/ui";
import type { TableCommand } from "../commands/table-command.ts";
import { fieldsOf, openSettingsDialog, type SettingsDialog } from "../dialog.ts";
import { markedWith } from "../structure.ts";
import {
  borderStyleOptions,
  borderWidthOptions,
  choicesOf,
  horizontalAlignOptions,
  verticalAlignOptions,
} from "./presets.ts";
import { SetCellBorderCommand, SetCellStyleCommand } from "./style-commands.ts";

type CellFormatOptions = ReturnType<typeof loadCurrentOptions>;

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

/** Edits the inline style of a cell, and of those that are marked with it. */
class CellFormatPopup {
  #active:
    | { cells: HTMLElement[]; opened: CellFormatOptions; options: CellFormatOptions; dialog: EditorPopup }
    | undefined;

  constructor(private readonly editor: HtmlEditor) {}

  show(cell: HTMLElement): void {
    const options = loadCurrentOptions(cell);
    const dialog = openSettingsDialog(this.editor, {
      title: this.editor.t("Cell Formatting"),
      className: "cell-formatter-popup",
      contentId: "cell-formatter-content",
      sections: this.#createSections(options),
      onApply: () => this.applyFormatting(),
    });
    this.#active = { cells: markedWith(cell), opened: { ...options }, options, dialog };
  }

  /** Writes every property, changed or not. Several cells keep what wasn't changed. */
  applyFormatting(): void {
    if (!this.#active) return;
    const { cells, opened, options, dialog } = this.#active;
    const [before, after] = [stylesOf(opened), stylesOf(options)];
    const isWritten = (name: string) => cells.length === 1 || after[name] !== before[name];
    const { border = "", ...styles } = after;
    const written = Object.fromEntries(Object.entries(styles).filter(([name]) => isWritten(name)));
    dialog.hide();
    for (const cell of cells) {
      new SetCellStyleCommand(cell, written).execute();
      if (isWritten("border")) new SetCellBorderCommand(cell, border).execute();
    }
  }

  #createSections(options: CellFormatOptions): SettingsDialog["sections"] {
    const t = (key: string) => this.editor.t(key);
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

function stylesOf(options: CellFormatOptions): Record<string, string> {
  const { textColor, borderWidth, borderStyle, borderColor, ...styles } = options;
  return { ...styles, color: textColor, border: `${borderWidth} ${borderStyle} ${borderColor}` };
}

/** Only inline values count, not what a theme gives the cell. */
function loadCurrentOptions({ style }: HTMLElement) {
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
