import { BracketsCurlyIcon, FolderOpenIcon, TrashIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { readRecord } from "#base/json";
import { appContext, notify } from "#shell/context";
import { ImportJsonDialog, openDialog, type RowAction, type ToolbarAction } from "#shell/widgets";
import { chooseFiles } from "./choose-files.ts";
import { importTarget, startImport } from "./file-import.ts";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { type ModelList, revealModel } from "./model-list.ts";
import { readStoredJson, storeModel } from "./model-requests.ts";

const DeleteDialog = lazy(() => import("./delete-dialog.tsx"));
const ImportFilesDialog = lazy(() => import("./import-files-dialog.tsx"));
const JsonDialog = lazy(() => import("./json-dialog.tsx"));

/** Imports models into a list. */
export function importActions(kind: ModelKind, list: ModelList): ToolbarAction[] {
  const show = () => kind.canImport(appContext().config);
  const importJson = (close: () => void) => async (json: object) => {
    const model = kind.import(readRecord(json));
    const stored = await storeModel(kind, importTarget, model);
    if (!stored.ok) {
      notify("error", `The model could not be imported.|${stored.reason}`);
      return false;
    }
    close();
    void revealModel(kind, list, kind.keyOf(model));
    return true;
  };
  return [
    {
      id: "importJson",
      label: "Import JSON",
      icon: BracketsCurlyIcon,
      place: "toolbar",
      show,
      run: () => openDialog((close) => <ImportJsonDialog open onSave={importJson(close)} onClose={close} />),
    },
    {
      id: "importFiles",
      label: "Import from files...",
      icon: FolderOpenIcon,
      place: "toolbar",
      tone: "success",
      show,
      async run() {
        const chosen = await chooseFiles(kind.fileTypes);
        if (chosen.length === 0) return;
        const files = startImport(kind, chosen, list.reload);
        openDialog((onClose) => <ImportFilesDialog files={files} onClose={onClose} />);
      },
    },
  ];
}

export const jsonAction = (kind: ModelKind): RowAction<ModelVersion> => ({
  id: "modelJson",
  label: "JSON",
  icon: BracketsCurlyIcon,
  place: "row",
  async run(model) {
    const json = await readStoredJson(kind, model.id);
    if (json.ok) openDialog((onClose) => <JsonDialog model={model} json={json.data} onClose={onClose} />);
  },
});

export function deleteAction(
  kind: ModelKind,
  scope: "version" | "all versions",
  onDeleted: () => void,
): RowAction<ModelVersion> {
  const all = scope === "all versions";
  return {
    id: all ? "deleteAllModel" : "deleteModel",
    label: `Delete ${scope}`,
    icon: TrashIcon,
    place: all ? "menu" : "row",
    tone: "danger",
    key: all ? undefined : "Delete",
    run: (model) =>
      openDialog((onClose) => (
        <DeleteDialog kind={kind} model={model} all={all} onDeleted={onDeleted} onClose={onClose} />
      )),
  };
}
