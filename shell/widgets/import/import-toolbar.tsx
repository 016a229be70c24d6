/*
 * Builds two toolbar actions: one opens the caller's JSON dialog, the other lets the user choose
 * files, starts their import and shows its progress.
 */
import { BracketsCurlyIcon, FolderOpenIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { chooseFiles } from "#base/file";
import { openDialog } from "../dialog/open-dialog.tsx";
import type { ToolbarAction } from "../list/list-action.ts";
import { onDemandDialog } from "../load/on-demand.tsx";
import { type FileImporter, startImport } from "./file-import.ts";

/**
 * The dynamic import keeps the dialog's code out of the initial load, and the pure mark lets a
 * bundler drop the call if its result is unused.
 */
const ImportFilesDialog = /* @__PURE__ */ onDemandDialog(() => import("./import-files-dialog.tsx"));

interface Importer extends FileImporter {
  /** As the `accept` attribute of a file input lists them. */
  fileTypes: string;
  show(): boolean;
  jsonDialog(onClose: () => void): ReactNode;
}

/** The buttons that import pasted JSON and files. */
export function importToolbar({ show, jsonDialog, fileTypes, ...importer }: Importer): ToolbarAction[] {
  return [
    {
      id: "importJson",
      label: "Import JSON",
      icon: BracketsCurlyIcon,
      place: "toolbar",
      show,
      run: () => openDialog(jsonDialog),
    },
    {
      id: "importFiles",
      label: "Import from files...",
      icon: FolderOpenIcon,
      place: "toolbar",
      tone: "success",
      show,
      async run() {
        const chosen = await chooseFiles(fileTypes);
        if (chosen.length === 0) return;
        // Started here and not in the render function below, where another render would import the
        // same files again.
        const files = startImport(importer, chosen);
        openDialog((onClose) => <ImportFilesDialog files={files} onClose={onClose} />);
      },
    },
  ];
}
