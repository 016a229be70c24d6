/*
 * Adds two color pickers to the editor, one for the text and one for its background. Each opens
 * from a button or from its command, which the hotkeys name too. The chosen color goes through a
 * check and then to the text formatter.
 */
import backgroundIcon from "@phosphor-icons/core/regular/paint-bucket.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin } from "#richtext/ui";
import styles from "./color.css?inline";
import { ColorPicker } from "./color-picker.ts";

const textIcon = `<svg viewBox="0 0 256 256" fill="none" stroke="currentColor" stroke-width="16" stroke-linecap="round"
  stroke-linejoin="round"><polyline points="64,168 128,32 192,168"/><line x1="87" y1="120" x2="169" y2="120"/>
  <line x1="44" y1="216" x2="212" y2="216" stroke-width="28"/></svg>`;

/** Gives the selected text a color or a background. */
export class ColorPlugin extends BasePlugin {
  readonly name = "color";
  /**
   * The commands must be the ones that `setUp` passes to `#addPicker`, which listens for them.
   */
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Shift+H", description: "Highlight text", command: "hilite-color", icon: "🖍️" },
    { keys: "Ctrl+Shift+Q", description: "Change text color", command: "fore-color", icon: "🎨" },
  ];

  protected setUp(): void {
    const formatter = this.editor.getTextFormatter();
    this.addStyles(styles);
    this.#addPicker("fore-color", textIcon, this.t("Text Color"), (color) => formatter.setColor(color));
    this.#addPicker("hilite-color", backgroundIcon, this.t("Background Color"), (color) =>
      formatter.setBackgroundColor(color),
    );
  }

  #addPicker(command: string, icon: string, title: string, apply: (color: string) => void): void {
    const picker = this.own(new ColorPicker(this.editor, title));
    const open = () =>
      picker.show((color) => {
        // The focus may still be in the popup's field, so the editor gets it back before the
        // formatter runs, and also when the color is then refused.
        this.editor.ensureEditorFocus();
        // The empty text takes the color off; a mistyped one must not.
        if (color === "" || CSS.supports("color", color)) apply(color);
      });
    this.addButton({ icon, title, onClick: open });
    this.on(command, open);
  }
}
