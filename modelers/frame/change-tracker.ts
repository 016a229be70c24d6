import type { Editor } from "#diagram/editor";
import { setUnsaved } from "./unsaved-mark.ts";

/** Tracks whether a diagram differs from its last loaded or saved revision. */
export class ChangeTracker {
  readonly #editor: Editor;
  readonly #onChange: (isInitialState: boolean) => void;
  #savedRevision: unknown;

  /** @param onChange called after each edit, undo and redo */
  constructor(editor: Editor, onChange: (isInitialState: boolean) => void) {
    this.#editor = editor;
    this.#savedRevision = editor.diagram.revision;
    this.#onChange = onChange;
    const notify = () => this.#notify();
    const markSaved = () => {
      this.#savedRevision = editor.diagram.revision;
      notify();
    };
    editor.registerOnEvent("executeCommands", notify);
    editor.registerOnEvent("undo.rollback", notify);
    editor.registerOnEvent("undo.execute", notify);
    editor.registerOnEvent("editorSaved", markSaved);
    editor.signal.addEventListener("abort", () => setUnsaved(this, false));
  }

  get hasChanges(): boolean {
    return this.#editor.diagram.revision !== this.#savedRevision;
  }

  /** Counts the diagram as changed until it is saved, however much is undone. */
  markChanged(): void {
    this.#savedRevision = Symbol("unsaved");
    this.#notify();
  }

  /** Marks the current revision as saved and clears the undo history, without calling `onChange`. */
  reset(): void {
    this.#editor.diagram.clearHistory();
    this.#savedRevision = this.#editor.diagram.revision;
    setUnsaved(this, false);
  }

  #notify(): void {
    setUnsaved(this, this.hasChanges);
    this.#onChange(!this.hasChanges);
  }
}
