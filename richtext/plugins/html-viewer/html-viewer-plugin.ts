/*
 * Offers a command that opens a popup with the editor's HTML. The modal exists only once setUp has
 * run, and it is handed to own there. The HTML is read at each opening, and nothing opens once the
 * signal is aborted.
 */
import htmlIcon from "@phosphor-icons/core/regular/file-html.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin } from "#richtext/ui";
import styles from "./html-viewer.css?inline";
import { HtmlViewerModal } from "./html-viewer-modal.ts";

/** Shows and edits the document's HTML. */
export class HtmlViewerPlugin extends BasePlugin {
  readonly name = "html-viewer";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+W", description: "View HTML", command: "html-viewer", icon: "🖥️" },
  ];
  #modal: HtmlViewerModal | undefined;

  protected setUp(): void {
    this.addStyles(styles);
    this.#modal = this.own(new HtmlViewerModal(this.editor));
    // The id has to equal the command named in the hotkey record.
    this.addCommand("html-viewer", htmlIcon, this.t("View HTML"), () => this.showHTML());
  }

  showHTML(): void {
    if (!this.signal.aborted) this.#modal?.show(this.editor.getHtml());
  }
}
