import type { Plugin } from "#diagram/editor";
import { addPastedFormData, removeUnusedFormData } from "./form-data.ts";

/** Keeps the data objects of forms in step with the tasks that show them, in the same undo step. */
export const formDataPlugin: Plugin = {
  name: "FormData",
  start(editor) {
    editor.diagram.editRules.push(removeUnusedFormData);
    editor.registerOnEvent("shapespasted", ({ source }) =>
      editor.apply("Paste", (edit) => addPastedFormData(edit, source)),
    );
  },
};
