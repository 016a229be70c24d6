import redoIcon from "@phosphor-icons/core/regular/arrow-clockwise.svg?raw";
import undoIcon from "@phosphor-icons/core/regular/arrow-counter-clockwise.svg?raw";
import historyIcon from "@phosphor-icons/core/regular/clock-counter-clockwise.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin } from "#richtext/ui";
import { replaceChangedLines } from "./changed-lines.ts";
import styles from "./history.css?inline";
import { HistoryManager, type StepSelection } from "./history-manager.ts";
import { HistoryViewer } from "./history-viewer.ts";
import { restoreRange, type SavedRange, saveRange } from "./saved-range.ts";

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
  #knownContent = "";
  #isReplaced = false;
  /** From before the change that isn't recorded yet, or the present one. */
  #selection: SavedRange | undefined;
  #isChanged = false;
  /** Whether a change has begun in the present task. */
  #isInTask = false;
  /** The latest input that isn't recorded yet, and the one before. Formatting and Enter, done by the editor, have none. */
  #inputType = "";
  #recordedInputType = "";

  constructor(private readonly options: HistoryPluginOptions = {}) {
    super();
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.#knownContent = this.editor.getHtml();
    this.historyManager.clear(this.#knownContent);
    this.onDestroy(() => this.historyManager.clear());
    this.on("document-replaced", () => {
      this.#isReplaced = true;
    });
    for (const event of ["before-change", "selectionchange"] as const) {
      this.on(event, () => {
        if (this.#isChanged || this.#isRestoringState || this.#isInTask) return;
        this.#selection = this.#readSelection();
        // Several changes in a row are one step, reported after them.
        this.#isInTask = event === "before-change";
        queueMicrotask(() => {
          this.#isInTask = false;
        });
      });
    }
    this.on("content-change", () => {
      const isReplaced = this.#isReplaced && !this.#isRestoringState;
      this.#isReplaced = false;
      if (isReplaced) {
        this.#add(this.editor.getHtml(), "", { before: this.#selection });
        this.#selection = undefined;
      } else if (this.#isKeyDown) this.#isChanged = true;
      else this.#record();
    });
    // With keys that repeat or overlap, the next press comes before a release.
    for (const type of ["keydown", "keyup", "focusout", "compositionstart", "compositionend"] as const) {
      const recordKey = (event: Event) => {
        // The keys of a composed word are one change, from its start to its end.
        if ((event as KeyboardEvent).isComposing) return;
        // A modifier alone changes nothing. By the next press, a plugin may have begun to carry that out.
        if (type === "keydown" && modifierKeys.includes((event as KeyboardEvent).key)) return;
        if (this.#isKeyDown) this.#record();
        this.#isKeyDown = /down|start/.test(type);
        // After a click, the event of a selection change can come later than the key.
        if (this.#isKeyDown) this.#selection = this.#readSelection() ?? this.#selection;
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
      // In a dialog's field, whose own changes are undone already, the browser goes on with those of the document.
      if (this.editor.getContainer().matches(":focus-within")) void this.undo();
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

  /** Shows another document, which can't be undone. Whoever is typing goes on in the same place of the same line. */
  replaceDocument(html: string): void {
    const { editor } = this;
    const container = editor.getContainer();
    const selection = container.matches(":focus") ? this.#readSelection() : undefined;
    editor.replaceContent(html);
    if (selection) editor.select(restoreRange(container, selection));
    this.historyManager.clear(editor.getHtml());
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
    const selection = { before: this.#selection, after: this.#readSelection() };
    this.#add(this.editor.getHtml(), inputType, selection);
    this.#selection = selection.after;
    this.#isChanged = false;
  }

  #readSelection(): SavedRange | undefined {
    const range = this.editor.getRange();
    return range ? saveRange(this.editor.getContainer(), range) : undefined;
  }

  #add(html: string, inputType = "", selection: StepSelection = {}): void {
    if (html === this.#knownContent) return;
    this.#knownContent = html;
    const { timestamp = 0 } = this.historyManager.getCurrentState() ?? {};
    const isRecent = Date.now() - timestamp < (this.options.typingPause ?? 0);
    const isContinuation = isRecent && inputType !== "" && inputType === this.#recordedInputType;
    this.historyManager.addState(html, isContinuation, selection);
    this.#recordedInputType = inputType;
  }

  async #step(direction: "undo" | "redo"): Promise<void> {
    if (this.signal.aborted) return;
    const { editor } = this;
    // A change made in this task hasn't been reported yet.
    this.#record();
    const undone = this.historyManager.getCurrentState();
    const content = this.historyManager[direction]();
    if (content === undefined) return;
    const selection =
      direction === "undo"
        ? undone?.selection.before
        : this.historyManager.getCurrentState()?.selection.after;
    // A host may undo while its own field has the focus.
    await this.#restore(content, editor.getRange() ? selection : undefined);
  }

  async #restore(content: string, selection?: SavedRange): Promise<void> {
    const { editor } = this;
    this.#isRestoringState = true;
    this.#isKeyDown = false;
    this.#recordedInputType = "";
    if (selection) replaceChangedLines(editor, content);
    else editor.replaceContent(content);
    // Queued behind the mutation observers, in which other plugins complete the new elements.
    await Promise.resolve();
    // A block may change with the focus, which isn't an edit either.
    if (selection && !this.signal.aborted) editor.select(restoreRange(editor.getContainer(), selection));
    this.#knownContent = editor.getHtml();
    this.#selection = this.#readSelection();
    this.#isChanged = false;
    this.#isRestoringState = false;
  }
}
