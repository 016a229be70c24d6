import type { Command, Editor } from "#diagram/editor";
import type { Modeler } from "./modeler.ts";

/** What a modeler adds to the commands of its editor, or changes in them. */
export function modelerCommands({ config }: Modeler, editor: Editor): Command[] {
  const help: Command = {
    id: "help",
    label: "Help",
    canRun: () => config.helpDocumentLink !== "",
    run: () => window.open(config.helpDocumentLink, "_blank", "noopener"),
  };
  const history = editor.commands.filter(({ id }) => id === "undo" || id === "redo");
  return [help, ...(config.disableUndoRedo ? history.map((command) => ({ ...command, keys: [] })) : [])];
}
