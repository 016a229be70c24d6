import type { Plugin } from "#diagram/editor";
import { dropForms, usedForms } from "./form-data.ts";

/** With the last task that shows a form, its data object goes from the process, in the same step. */
export const deleteForms: Plugin = {
  name: "DeleteForms",
  start(editor) {
    const command = editor.commands.find(({ id }) => id === "deleteItem");
    if (!command) return;
    const run = () =>
      editor.apply(command.label, (edit) => {
        const before = usedForms(edit.canvas);
        command.run(editor);
        const after = usedForms(edit.canvas);
        dropForms(edit, new Set([...before].filter((id) => !after.has(id))));
      });
    editor.addCommand({ ...command, run });
  },
};
