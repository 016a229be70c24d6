import { I18N } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { setUnsaved } from "./unsaved-mark.ts";

export interface ChangeTracker {
  /** Whether leaving the model would lose something, also text that is still being typed. */
  hasChanges(): boolean;
  /** Counts the diagram as changed until it is saved, however much is undone. */
  markChanged(): void;
  /** Marks the current revision as saved and clears the undo history, without calling `onChange`. */
  reset(): void;
}

/**
 * Tracks whether a diagram differs from its last loaded or saved revision. Hosts find the tracker among the editor's
 * plugins.
 *
 * @param commitText takes over what is still being typed: a reload doesn't leave its field
 * @param onChange called after each edit, undo and redo
 */
export const trackChanges = (
  commitText: () => void,
  onChange: (isInitialState: boolean) => void,
): Plugin<ChangeTracker> => ({
  name: "DIAGRAM.Plugins.Save",
  start(editor) {
    const { diagram, signal } = editor;
    let savedRevision = diagram.revision;
    const isChanged = () => diagram.revision !== savedRevision;
    const notify = () => {
      setUnsaved(editor, isChanged());
      onChange(!isChanged());
    };
    const save = (revision = diagram.revision) => {
      savedRevision = revision;
      notify();
    };
    const hasChanges = () => {
      commitText();
      return isChanged() || isNew(editor);
    };
    editor.registerOnEvent("executeCommands", notify);
    editor.registerOnEvent("undo.rollback", notify);
    editor.registerOnEvent("undo.execute", notify);
    editor.registerOnEvent("editorSaved", () => save());
    signal.addEventListener("abort", () => setUnsaved(editor, false));
    window.addEventListener("beforeunload", (event) => hasChanges() && confirmUnload(event), { signal });
    return {
      hasChanges,
      markChanged: () => save(Symbol("unsaved")),
      reset() {
        diagram.clearHistory();
        savedRevision = diagram.revision;
        setUnsaved(editor, false);
      },
    };
  },
});

/** A model that was never saved is lost as a whole, unless it is empty. */
const isNew = (editor: Editor): boolean =>
  editor.getModelMetaData()?.new === true && editor.getCanvas().children.length > 0;

function confirmUnload(event: BeforeUnloadEvent): void {
  event.preventDefault();
  event.returnValue = I18N.Save.unsavedData;
}
