/*
 * Lets the user edit the look and the responsive behavior of one table in a dialog. The table's
 * present state is read from its classes and styles into a single options object, on which the
 * controls are built. When the dialog is applied, it closes, and a style command and then a
 * responsive command get that same object. Each run starts with a new popup.
 */
import type { HtmlEditor } from "#richtext/core";
import { createDivElement, createSelectElement, type EditorPopup } from "#richtext/ui";
import type { TableCommand } from "../commands/table-command.ts";
import { createCheckbox, fieldsOf, labeled, openSettingsDialog, type SettingsDialog } from "../dialog.ts";
import {
  borderStyleOptions,
  borderWidthOptions,
  breakpoints,
  tableStylePresets,
  tableThemePresets,
} from "./presets.ts";
import {
  ApplyResponsiveTableCommand,
  ApplyTableStyleCommand,
  DetectTableBreakpointCommand,
  headerCellsOf,
  type ResponsiveTableOptions,
  type TableStyleOptions,
} from "./style-commands.ts";

type TableOptions = TableStyleOptions & ResponsiveTableOptions;
type Switch = "zebraStripe" | "hoverEffect" | "enableScroll" | "enableTouch" | "enableCards";

/**
 * Select options carry strings, so the numeric width becomes text here and a number again on
 * change. An entry of 600 named Small would give the value "600" and the label "Small (600px)".
 */
const breakpointOptions = [...breakpoints].map(([width, name]) => ({
  value: String(width),
  label: `${name} (${width}px)`,
}));

export class TablePropertiesCommand implements TableCommand {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly table: HTMLElement,
  ) {}

  execute(): void {
    new TablePropertiesPopup(this.editor).show(this.table);
  }
}

class TablePropertiesPopup {
  #active: { table: HTMLElement; options: TableOptions; dialog: EditorPopup } | undefined;

  constructor(private readonly editor: HtmlEditor) {}

  show(table: HTMLElement): void {
    // The controls and `#active` share this one object. A copy for either would leave the user's
    // changes out of what is applied.
    const options = loadCurrentOptions(table);
    const dialog = openSettingsDialog(this.editor, {
      title: this.editor.t("Table Properties"),
      className: "table-editor-popup",
      contentId: "table-editor-content",
      sections: this.#createSections(options),
      // Deferred through an arrow function, because `#active` needs the dialog that this call has
      // yet to return.
      onApply: () => this.applyChanges(),
    });
    this.#active = { table, options, dialog };
  }

  applyChanges(): void {
    if (!this.#active) return;
    const { table, options, dialog } = this.#active;
    dialog.hide();
    new ApplyTableStyleCommand(table, options).execute();
    new ApplyResponsiveTableCommand(table, options).execute();
  }

  #createSections(options: TableOptions): SettingsDialog["sections"] {
    const t = (key: string) => this.editor.t(key);
    // Leaving out the switches keeps boolean options from being bound to a text, color or select
    // field.
    const { select, color, text } = fieldsOf<Exclude<keyof TableStyleOptions, Switch>>(options);
    // An unset option shows as unchecked, yet stays unset until the user changes the box.
    const toggle = (label: string, key: Switch) =>
      createCheckbox(label, options[key] ?? false, (checked) => {
        options[key] = checked;
      }).element;
    const breakpoint = createSelectElement(breakpointOptions, String(options.breakpoint), (value) => {
      options.breakpoint = Number(value);
    });
    const width = text(t("Width"), "width", "e.g., 100%, 800px");
    // Decided from the loaded state, while the sections are being built. Disabling the input
    // leaves the loaded width in `options`.
    if (options.enableScroll) {
      width.querySelector("input")?.toggleAttribute("disabled", true);
      const note = t("Note: Width is disabled when Horizontal Scroll is enabled");
      width.append(createDivElement("mt-1 text-xs text-gray-500", note));
    }
    return [
      [
        t("Style & Theme"),
        select(t("Table Style"), "style", tableStylePresets),
        select(t("Theme"), "theme", tableThemePresets),
      ],
      [t("Dimensions"), width, text(t("Cell Padding"), "cellPadding", "e.g., 8px")],
      [
        t("Borders"),
        select(t("Border Style"), "borderStyle", borderStyleOptions),
        select(t("Border Width"), "borderWidth", borderWidthOptions),
        color(t("Border Color"), "borderColor"),
      ],
      [
        t("Colors"),
        color(t("Header Background"), "headerBackground", "#f8f9fa"),
        color(t("Header Text Color"), "headerColor", "#495057"),
      ],
      [t("Effects"), toggle(t("Zebra Stripe"), "zebraStripe"), toggle(t("Hover Effect"), "hoverEffect")],
      [
        t("Responsive Settings"),
        labeled(t("Breakpoint"), Object.assign(breakpoint, { name: "breakpoint" })),
        toggle(t("Enable Horizontal Scroll"), "enableScroll"),
        toggle(t("Enable Touch Support"), "enableTouch"),
        toggle(t("Enable Cards on Mobile"), "enableCards"),
      ],
    ];
  }
}

/** Header colors stay unset unless the header has its own, since inline colors would cover every theme. */
function loadCurrentOptions(table: HTMLElement): TableOptions {
  const has = (name: string) => table.classList.contains(name);
  const computed = getComputedStyle(table);
  // Only inline colors count. A header cell without them gives empty strings, a table without
  // header cells gives `undefined`, and the first cell speaks for the others.
  const header = headerCellsOf(table)[0]?.style;
  // The detection has to run before `getBreakpoint` is called below.
  const detection = new DetectTableBreakpointCommand(table);
  detection.execute();
  // The classes of these two styles are also those of the effects, which have their own check boxes.
  const styles = tableStylePresets.filter(({ value }) => value !== "striped" && value !== "hover");
  // Where several preset classes are present, the first in preset order wins; with none, the field
  // is `undefined`. Without an inline width the measured one is used, so 640 pixels become
  // "640px". The top edge stands for all four sides in border style and color.
  return {
    style: styles.find(({ value }) => has(`table-${value}`))?.value,
    theme: tableThemePresets.find(({ value }) => has(`theme-${value}`))?.value,
    width: table.style.width || `${table.offsetWidth}px`,
    cellPadding: computed.getPropertyValue("--cell-padding").trim() || "8px",
    borderStyle: computed.borderTopStyle || "solid",
    borderWidth: table.style.borderWidth || "1px",
    borderColor: computed.borderTopColor || "#e0e0e0",
    headerBackground: header?.backgroundColor,
    headerColor: header?.color,
    zebraStripe: has("table-striped"),
    hoverEffect: has("table-hover"),
    breakpoint: detection.getBreakpoint(),
    enableScroll: has("responsive-table--scroll"),
    enableTouch: has("responsive-table--touch"),
    enableCards: has("responsive-table--cards"),
  };
}
