import settingsIcon from "@phosphor-icons/core/regular/text-aa.svg?raw";
import boldIcon from "@phosphor-icons/core/regular/text-b.svg?raw";
import italicIcon from "@phosphor-icons/core/regular/text-italic.svg?raw";
import strikethroughIcon from "@phosphor-icons/core/regular/text-strikethrough.svg?raw";
import underlineIcon from "@phosphor-icons/core/regular/text-underline.svg?raw";
import type { HotkeyRecord, StyleCommand } from "#richtext/core";
import { closestElement } from "#richtext/html";
import { FontFamilyList } from "#richtext/styles";
import { BasePlugin, type EditorPopup, type PopupItem, setButtonActive } from "#richtext/ui";

const FontSizeList = Array.from({ length: 65 }, (_, index) => `${index + 8}px`);
const LineHeightList = "normal 0.75 1 1.15 1.25 1.35 1.5 1.75 2 2.5 3 16px".split(" ");

/** By the ids of the popup's lists. */
const defaultSettings = { "font-family": "Arial", "font-size": "16px", "line-height": "normal" };

/** Bold, italic, underline and strikethrough, and a popup for family, size and line height. */
export class FontPlugin extends BasePlugin {
  readonly name = "font";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Shift+F", description: "Change font style", command: "font-style", icon: "🔤" },
  ];
  private readonly toolbarButtons = new Map<StyleCommand, HTMLElement>();
  private fontPopup: EditorPopup | undefined;
  /** Kept beside the lists, which can't hold a value that they don't offer. */
  #settings = { ...defaultSettings };
  /** What was chosen since the popup opened. */
  #chosen: Partial<typeof defaultSettings> = {};

  getAvailableFonts(): string[] {
    return [...new Set([...FontFamilyList, ...this.getLoadedFonts()])];
  }

  getLoadedFonts(): string[] {
    const faces = [...document.fonts].filter(({ status }) => status === "loaded");
    return [...new Set(faces.map(({ family }) => unquote(family)))];
  }

  /** Sets what was chosen, or all that the popup shows. The rest of a heading's look stays. */
  applyFontSettings(): void {
    const settings = Object.keys(this.#chosen).length > 0 ? this.#chosen : this.#settings;
    const { "font-family": family = "", "font-size": size = "", "line-height": lineHeight = "" } = settings;
    // A name such as "Source Sans 3" is only valid in quotes.
    const font = family === "" || CSS.supports("font-family", family) ? family : JSON.stringify(family);
    this.fontPopup?.hide();
    this.editor.getTextFormatter().setFont(font, size, lineHeight);
  }

  clearFontSettings(): void {
    this.fontPopup?.hide();
    this.editor.getTextFormatter().clearFont();
  }

  handleSelectionChange(): void {
    const formatter = this.editor.getTextFormatter();
    for (const [style, button] of this.toolbarButtons) setButtonActive(button, formatter.hasClass(style));
  }

  protected setUp(): void {
    this.fontPopup = this.createPopup({
      title: this.t("Font Settings"),
      className: "font-popup",
      items: [
        this.#createList("font-family", this.t("Font Family"), this.getAvailableFonts()),
        this.#createList("font-size", this.t("Font Size"), FontSizeList),
        this.#createList("line-height", this.t("Line Height"), LineHeightList),
      ],
      buttons: [
        { label: this.t("Confirm"), variant: "primary", onClick: () => this.applyFontSettings() },
        { label: this.t("Clear"), variant: "danger", onClick: () => this.clearFontSettings() },
        { label: this.t("Cancel"), variant: "secondary", onClick: () => this.fontPopup?.hide() },
      ],
    });
    this.addToolbarButtons();
    this.on("selectionchange", () => this.handleSelectionChange());
    for (const command of ["font", "font-style"]) this.on(command, () => this.#open());
  }

  private addToolbarButtons(): void {
    this.#addStyle("bold", boldIcon, this.t("Bold"));
    this.#addStyle("italic", italicIcon, this.t("Italic"));
    this.#addStyle("underline", underlineIcon, this.t("Underline"));
    this.#addStyle("strikethrough", strikethroughIcon, this.t("Strikethrough"));
    this.addButton({
      icon: settingsIcon,
      title: this.t("Font Settings"),
      onClick: () => this.#showSelectedFont(),
    });
  }

  #addStyle(style: StyleCommand, icon: string, title: string): void {
    const toggle = () => {
      this.editor.getTextFormatter().toggleStyle(style);
      this.handleSelectionChange();
    };
    this.toolbarButtons.set(style, this.addButton({ icon, title, onClick: toggle }));
    this.on(style, toggle);
  }

  #createList(id: keyof typeof defaultSettings, label: string, options: string[]): PopupItem {
    const onChange: PopupItem["onChange"] = (value) => {
      this.#settings[id] = this.#chosen[id] = String(value);
    };
    return { type: "list", id, label, options, value: this.#settings[id], onChange };
  }

  #open(): void {
    this.#chosen = {};
    this.fontPopup?.show();
  }

  #showSelectedFont(): void {
    const formatter = this.editor.getTextFormatter();
    const text = closestElement(this.editor.getRange()?.startContainer ?? null, "*");
    this.#settings = {
      "font-family": unquote(formatter.getStyle("fontFamily") || defaultSettings["font-family"]),
      "font-size":
        formatter.getStyle("fontSize") ||
        (text ? getComputedStyle(text).fontSize : defaultSettings["font-size"]),
      "line-height": formatter.getStyle("lineHeight") || defaultSettings["line-height"],
    };
    for (const [id, value] of Object.entries(this.#settings)) this.fontPopup?.setValue(id, value);
    this.#open();
  }
}

/** Browsers give a single name with blanks back in quotes. */
function unquote(family: string): string {
  return family.replace(/^"([^",]*)"$/, "$1");
}
