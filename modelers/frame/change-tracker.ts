import type { Editor } from "#diagram/editor";
import { setUnsaved } from "./unsaved-mark.ts";

/** Knows whether a diagram differs from what was loaded or saved last. */
export class ChangeTracker {
  readonly #editor: Editor;
  #saved: unknown;

  /** @param tell hears of each change whether it led back to the saved state */
  constructor(editor: Editor, tell: (isInitialState: boolean) => void) {
    this.#editor = editor;
    this.#saved = editor.diagram.revision;
    const follow = () => {
      const isInitialState = editor.diagram.revision === this.#saved;
      setUnsaved(this, !isInitialState);
      tell(isInitialState);
    };
    const saved = () => {
      this.#saved = editor.diagram.revision;
      follow();
    };
    editor.events.on("executeCommands", follow);
    editor.events.on("undo.rollback", follow);
    editor.events.on("undo.execute", follow);
    editor.events.on("editorSaved", saved);
    editor.signal.addEventListener("abort", () => setUnsaved(this, false));
  }

  /** The host has stored the model: what was done until now can't be taken back. */
  reset(): void {
    this.#editor.diagram.clearHistory();
    this.#saved = this.#editor.diagram.revision;
    setUnsaved(this, false);
  }
}
