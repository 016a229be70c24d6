import redoIcon from "@phosphor-icons/core/regular/arrow-clockwise.svg?raw";
import undoIcon from "@phosphor-icons/core/regular/arrow-counter-clockwise.svg?raw";
import historyIcon from "@phosphor-icons/core/regular/clock-counter-clockwise.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin } from "#richtext/ui";
import { restoreCaret, saveCaret } from "./caret.ts";
import styles from "./history.css?inline";
import { HistoryManager } from "./history-manager.ts";
import { HistoryViewer } from "./history-viewer.ts";

const modifierKeys = ["Shift", "Control", "Alt", "Meta"];

export interface HistoryPluginOptions {
  /** Keys with shorter pauses, in milliseconds, are undone together. By default, each is undone by itself. */
  typingPause?: number;
}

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
  #getKnownContent = () => "";
  #isReplaced = false;
  /** Reads a document that was set whole. That takes long, so it waits for the next change. */
  #readNewDocument: (() => string) | undefined;
  /** The latest input that isn't recorded yet, and the one before. Formatting and Enter, done by the editor, have none. */
  #inputType = "";
  #recordedInputType = "";

  constructor(private readonly options: HistoryPluginOptions = {}) {
    super();
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.historyManager.clear(this.editor.captureHtml());
    const firstState = this.historyManager.getCurrentState();
    this.#getKnownContent = () => firstState?.content ?? "";
    this.onDestroy(() => this.historyManager.clear());
    this.on("document-replaced", () => {
      this.#isReplaced = true;
    });
    this.on("content-change", () => {
      const isReplaced = this.#isReplaced && !this.#isRestoringState;
      this.#isReplaced = false;
      if (isReplaced) {
        this.#recordNewDocument();
        this.#readNewDocument = this.editor.captureHtml();
      } else if (!this.#isKeyDown) this.#record();
    });
    // With keys that repeat or overlap, the next press comes before a release.
    for (const type of ["keydown", "keyup", "focusout"] as const) {
      const recordKey = (event: Event) => {
        // A modifier alone changes nothing. By the next press, a plugin may have begun to carry that out.
        if (type === "keydown" && modifierKeys.includes((event as KeyboardEvent).key)) return;
        if (this.#isKeyDown) this.#record();
        this.#isKeyDown = type === "keydown";
      };
      this.listen(type, recordKey, { capture: true });
    }
    this.listen("input", (event) => {
      this.#inputType = (event as InputEvent).inputType;
    });
    // From a menu, for instance. The browser's own history lacks what the editor has changed.
    this.listen("beforeinput", (event) => {
      if (event.inputType !== "historyUndo") return;
      event.preventDefault();
      void this.undo();
    });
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
    this.#historyViewer ??= this.own(new HistoryViewer(this.editor));
    this.#historyViewer.show(manager.getStates(), manager.getCurrentIndex(), (html) => this.#restore(html));
  }

  #record(): void {
    const inputType = this.#inputType;
    this.#inputType = "";
    if (this.#isRestoringState) return;
    this.#recordNewDocument();
    this.#add(this.editor.getHtml(), inputType);
  }

  #recordNewDocument(): void {
    const html = this.#readNewDocument?.();
    this.#readNewDocument = undefined;
    if (html !== undefined) this.#add(html);
  }

  #add(html: string, inputType = ""): void {
    if (html === this.#getKnownContent()) return;
    this.#getKnownContent = () => html;
    const { timestamp = 0 } = this.historyManager.getCurrentState() ?? {};
    const isRecent = Date.now() - timestamp < (this.options.typingPause ?? 0);
    this.historyManager.addState(html, isRecent && inputType !== "" && inputType === this.#recordedInputType);
    this.#recordedInputType = inputType;
  }

  async #step(direction: "undo" | "redo"): Promise<void> {
    if (this.signal.aborted) return;
    const { editor } = this;
    // A change made in this task hasn't been reported yet.
    this.#record();
    const content = this.historyManager[direction]();
    if (content === undefined) return;
    const caret = this.#isRestoringState ? null : saveCaret(editor);
    await this.#restore(content, caret);
  }

  async #restore(content: string, caret: ReturnType<typeof saveCaret> = null): Promise<void> {
    const { editor } = this;
    this.#isRestoringState = true;
    this.#isKeyDown = false;
    this.#recordedInputType = "";
    editor.replaceContent(content);
    // Queued behind the mutation observers, in which other plugins complete the new elements.
    await Promise.resolve();
    // A block may change with the focus, which isn't an edit either.
    if (caret && !this.signal.aborted) restoreCaret(editor, caret);
    const html = editor.getHtml();
    this.#getKnownContent = () => html;
    this.#isRestoringState = false;
  }
}
