import redoIcon from "@phosphor-icons/core/regular/arrow-clockwise.svg?raw";
import undoIcon from "@phosphor-icons/core/regular/arrow-counter-clockwise.svg?raw";
import historyIcon from "@phosphor-icons/core/regular/clock-counter-clockwise.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin } from "#richtext/ui";
import { restoreCaret, saveCaret } from "./caret.ts";
import styles from "./history.css?inline";
import { HistoryManager } from "./history-manager.ts";
import { HistoryViewer } from "./history-viewer.ts";

/** Undo and redo. Each change is a state; that of a key is recorded on release, so that it never delays the paint. */
export class HistoryPlugin extends BasePlugin {
  readonly name = "history";
  readonly hotkeys: (HotkeyRecord & { keysMac?: string })[] = [
    { keys: "Ctrl+Z", description: "Undo", command: "undo", icon: "↩️" },
    { keys: "Ctrl+Y", keysMac: "Ctrl+Shift+Z", description: "Redo", command: "redo", icon: "↪️" },
    { keys: "Ctrl+Alt+H", description: "View history", command: "history", icon: "🕒" },
  ];
  readonly historyManager = new HistoryManager();
  #historyViewer: HistoryViewer | undefined;
  #isRestoringState = false;
  #isKeyDown = false;
  /** The document as last seen. After a restore it can differ from the current state without being a change. */
  #knownContent = "";

  protected setUp(): void {
    this.addStyles(styles);
    this.#historyViewer = this.own(new HistoryViewer(this.editor));
    this.#knownContent = this.editor.getHtml();
    this.historyManager.clear(this.#knownContent);
    this.onDestroy(() => this.historyManager.clear());
    this.on("content-change", () => this.#isKeyDown || this.#record());
    // With keys that repeat or overlap, the next press comes before a release.
    for (const type of ["keydown", "keyup", "focusout"] as const) {
      const recordKey = () => {
        if (this.#isKeyDown) this.#record();
        this.#isKeyDown = type === "keydown";
      };
      this.listen(type, recordKey, { capture: true });
    }
    this.addCommand("undo", undoIcon, this.t("Undo"), () => this.undo());
    this.addCommand("redo", redoIcon, this.t("Redo"), () => this.redo());
    this.addCommand("history", historyIcon, this.t("View History"), () => this.showHistory());
  }

  undo(): Promise<void> {
    return this.#step("undo");
  }

  redo(): Promise<void> {
    return this.#step("redo");
  }

  /** Restoring a version changes the document, not the position in the stack. */
  showHistory(): void {
    if (this.signal.aborted) return;
    this.#record();
    const manager = this.historyManager;
    this.#historyViewer?.show(manager.getStates(), manager.getCurrentIndex(), (html) => this.#restore(html));
  }

  #record(): void {
    if (this.#isRestoringState) return;
    const html = this.editor.getHtml();
    if (html === this.#knownContent) return;
    this.#knownContent = html;
    this.historyManager.addState(html);
  }

  async #step(direction: "undo" | "redo"): Promise<void> {
    if (this.signal.aborted) return;
    const { editor } = this;
    // A change made in this task hasn't been reported yet.
    this.#record();
    const content = this.historyManager[direction]();
    if (content === undefined) return;
    const caret = this.#isRestoringState ? null : saveCaret(editor);
    await this.#restore(content);
    if (caret && !this.signal.aborted) restoreCaret(editor, caret);
  }

  async #restore(content: string): Promise<void> {
    const { editor } = this;
    this.#isRestoringState = true;
    this.#isKeyDown = false;
    editor.replaceContent(content);
    // Queued behind the mutation observers, in which other plugins complete the new elements.
    await Promise.resolve();
    this.#knownContent = editor.getHtml();
    this.#isRestoringState = false;
  }
}
