/*
 * Collects the commands that a modeler lays over those of its editor: help, the exchange commands
 * and, if the host disables their shortcuts, undo and redo.
 */
import type { Command, Editor } from "#diagram/editor";
import { exchangeCommands } from "./exchange/exchange-commands.tsx";
import type { Modeler } from "./modeler.ts";

/** The commands that a modeler adds to its editor or overrides. */
export function modelerCommands(modeler: Modeler, editor: Editor): Command[] {
  const { config } = modeler;
  const help: Command = {
    id: "help",
    label: "Help",
    isViewOnly: true,
    canRun: () => Boolean(config.helpDocumentLink),
    run: () => window.open(config.helpDocumentLink, "_blank", "noopener"),
  };
  const history = editor.commands.filter(({ id }) => id === "undo" || id === "redo");
  // Copies with the same ids that lose only their keys; the editor's own commands stay unchanged.
  const withoutKeys = config.disableUndoRedo ? history.map((command) => ({ ...command, keys: [] })) : [];
  return [help, ...exchangeCommands(modeler), ...withoutKeys];
}
