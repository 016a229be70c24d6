import type { Plugin } from "#diagram/editor";
import { addPastedData, removeUnusedFormData } from "./form-data.ts";

/** Keeps the data objects in step with the shapes that need them, in the same undo step. */
export const formDataPlugin: Plugin = {
  name: "FormData",
  start(editor) {
    editor.diagram.editRules.push(removeUnusedFormData);
    editor.registerOnEvent("shapespasted", ({ source }) =>
      editor.apply("Paste", (edit) => addPastedData(edit, source)),
    );
  },
};
