import type { Command } from "#diagram/editor";
import type { Modeler } from "../modeler.ts";
import { ExportDialog } from "./export-dialog.tsx";
import { ImportDialog } from "./import-dialog.tsx";
import { ValidationDialog } from "./issues-dialog.tsx";

/** What goes to the host's services, and what comes from them. */
export const exchangeCommands = (modeler: Modeler): Command[] => [
  {
    id: "validate",
    label: "Validate",
    canRun: () => true,
    run: () => modeler.openDialog(<ValidationDialog />),
  },
  {
    id: "exportModel",
    label: "Export",
    canRun: () => true,
    run: () => modeler.openDialog(<ExportDialog />),
  },
  {
    id: "importProcess",
    label: "Import",
    canRun: () => true,
    run: () => modeler.openDialog(<ImportDialog />),
  },
];
