/*
 * Registers undo and redo as commands that hand over to the diagram, each of which can run only
 * while the diagram has a label for that step.
 */
import type { Plugin } from "#diagram/editor";

/** Undo and redo, by commands and keys. */
export const history: Plugin = {
  name: "DIAGRAM.Plugins.Undo",
  start(editor) {
    const { diagram } = editor;
    editor.addCommand({
      id: "undo",
      label: "Undo",
      keys: ["mod+Z"],
      canRun: () => diagram.undoLabel !== undefined,
      run: () => diagram.undo(),
    });
    editor.addCommand({
      id: "redo",
      label: "Redo",
      keys: ["mod+Y", "mod+Shift+Z"],
      canRun: () => diagram.redoLabel !== undefined,
      run: () => diagram.redo(),
    });
  },
};
