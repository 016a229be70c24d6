/*
 * Puts four alignment buttons in the toolbar, each toggling one style command on the editor's text
 * formatter. `setUp` registers every alignment through `#addAlignment`, which gives the button and
 * an editor event the same handler. The buttons are kept by command, so that `#refresh` can show
 * which alignments the selection has, after each toggle and whenever the selection changes.
 */
import centerIcon from "@phosphor-icons/core/regular/text-align-center.svg?raw";
import justifyIcon from "@phosphor-icons/core/regular/text-align-justify.svg?raw";
import leftIcon from "@phosphor-icons/core/regular/text-align-left.svg?raw";
import rightIcon from "@phosphor-icons/core/regular/text-align-right.svg?raw";
import type { HotkeyRecord, StyleCommand } from "#richtext/core";
import { BasePlugin, setButtonActive } from "#richtext/ui";
import styles from "./alignment.css?inline";

/** Aligns the selected lines. */
export class AlignmentPlugin extends BasePlugin {
  readonly name = "alignment";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+B", description: "Bold text", command: "bold", icon: "\u{1D401}" },
    { keys: "Ctrl+I", description: "Italic text", command: "italic", icon: "\u{1D43C}" },
    { keys: "Ctrl+U", description: "Underline text", command: "underline", icon: "U\u0332" },
    { keys: "Ctrl+Shift+D", description: "Strikethrough text", command: "strikethrough", icon: "S\u0336" },
  ];
  readonly #buttons = new Map<StyleCommand, HTMLElement>();

  protected setUp(): void {
    this.addStyles(styles);
    this.#addAlignment("alignLeft", "align_left", leftIcon, this.t("Align Left"));
    this.#addAlignment("alignCenter", "align_center", centerIcon, this.t("Align Center"));
    this.#addAlignment("alignRight", "align_right", rightIcon, this.t("Align Right"));
    this.#addAlignment("alignJustify", "align_justify", justifyIcon, this.t("Align Justify"));
    this.on("selectionchange", () => this.#refresh());
  }

  #addAlignment(command: StyleCommand, event: string, icon: string, title: string): void {
    const align = () => {
      this.editor.getTextFormatter().toggleStyle(command);
      // Choosing one alignment ends another, so all the buttons are updated, not just this one.
      this.#refresh();
    };
    this.#buttons.set(command, this.addButton({ icon, title, onClick: align }));
    // Lets code align without the button, as with `triggerEvent("align_right")`.
    this.on(event, align);
  }

  #refresh(): void {
    for (const [command, button] of this.#buttons) {
      // The state is read from the content each time and never stored here, so it also follows
      // changes made elsewhere.
      setButtonActive(button, this.editor.getTextFormatter().hasClass(command));
    }
  }
}
