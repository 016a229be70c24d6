/*
 * Builds the toolbar and row actions for lists of models: import, add, open, show as JSON and
 * delete. Creating an action only describes it; its `run` opens a dialog, apart from opening a
 * model, which is left to the caller. An import goes through two steps, first `readFile`, which
 * gathers warnings and the stored models that would be replaced, then `store`, which sends the
 * model.
 */
import { ArrowSquareOutIcon, BracketsCurlyIcon, PlusIcon, TrashIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { type JsonRecord, readRecord } from "#base/json";
import { failure, mapResult, type Result } from "#base/result";
import { validationErrorsOf } from "#perspectives/process/services";
import type { AppConfig } from "#shell/config";
import { appContext } from "#shell/context";
import { asSentence } from "#shell/net";
import {
  type Conversion,
  type Ending,
  importToolbar,
  onDemandDialog,
  openDialog,
  type RowAction,
  type RunningDialog,
  readJsonFile,
  type ToolbarAction,
} from "#shell/widgets";
import { confirmReplacement, findReplaced } from "./deploy-edited.tsx";
import { ImportModelDialog } from "./import-model-dialog.tsx";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { importTarget, type ModelList } from "./model-list.ts";
import { readStoredJson, storeModel } from "./model-requests.ts";
import { adoptModel } from "./model-services.ts";

/**
 * The dialogs are imported dynamically, so their code isn't part of what this module loads up
 * front.
 */
const DeleteDialog = onDemandDialog(() => import("./delete-dialog.tsx"));
const NewModelDialog = onDemandDialog(() => import("./new-model-dialog.tsx"));
const JsonDialog = onDemandDialog(() => import("./json-dialog.tsx"));

/** Imports models into a list. */
export function importActions(kind: ModelKind, list: ModelList): ToolbarAction[] {
  /** A file holds a model as JSON, or a document of another tool. */
  async function readFile(file: File, signal: AbortSignal): Promise<Result<Conversion>> {
    // The ending is matched in any case, so "Order.JSON" is read as JSON; everything else goes to
    // the kind's converter.
    const read = await (/\.json$/i.test(file.name) ? readJsonFile(file) : kind.convert(file, signal));
    if (!read.ok) return read;
    const adopted = await adoptModel(kind, read.data.model);
    if (!adopted.ok) return adopted;
    const model = kind.import(adopted.data.model);
    // The imported form serves to find the key and the replaced models, but the adopted form is
    // returned, because `store` runs `kind.import` itself. Returning the imported one would import
    // it twice. No opened model is passed, so any stored model with that key counts as replaced.
    return mapResult(await findReplaced(kind, model), (replaced) => ({
      model: adopted.data.model,
      warnings: [...read.data.warnings, ...adopted.data.warnings],
      key: kind.keyOf(model),
      replaced,
      needsOthers: kind.needsOthers?.(model),
    }));
  }
  return importToolbar({
    show: () => kind.canImport(appContext().config),
    jsonDialog: (close) => <ImportModelDialog kind={kind} list={list} onClose={close} />,
    fileTypes: kind.fileTypes,
    read: readFile,
    mayReplace: confirmReplacement,
    // Doesn't look for replaced models again, unlike `deployEdited`; they were found when the file
    // was read.
    store: async (model, signal) => {
      const stored = await storeModel(kind, importTarget, kind.import(model), signal);
      // Only a refusal with validation errors gets the advice, since completing the model in the
      // editor wouldn't help against other failures.
      if (stored.ok || validationErrorsOf(stored).length === 0) return stored;
      const advice = "To complete the model, choose Add new, and import the file in the editor.";
      return failure(`${asSentence(stored.reason)} ${advice}`);
    },
    onImported: list.reload,
  });
}

/** Asks for a name and a key, and opens the modeler's default model without its sample documentation. */
export function addModelAction(
  kind: ModelKind,
  canSave: (config: AppConfig) => boolean,
  create: (key: string, name: string) => Promise<JsonRecord>,
  open: (model: JsonRecord) => void,
): ToolbarAction {
  async function add(key: string, name: string, dialog: RunningDialog): Promise<Ending> {
    const model = await create(key, name);
    // The spread makes a copy, so the created model stays unchanged. `documentation` must come
    // last to win over the sample text.
    const properties = { ...readRecord(model.properties), documentation: "" };
    return dialog.close(() => open({ ...model, properties }));
  }
  return {
    id: "addNew",
    label: "Add new",
    icon: PlusIcon,
    place: "toolbar",
    tone: "main",
    // Reads the config at each call, so the action needn't be built again when the config changes.
    show: () => canSave(appContext().config),
    run: () => openDialog((onClose) => <NewModelDialog kind={kind} onAdd={add} onClose={onClose} />),
  };
}

export const openModelAction = (run: (model: ModelVersion) => Promise<void>): RowAction<ModelVersion> => ({
  id: "modelerView",
  label: "Open",
  icon: ArrowSquareOutIcon,
  place: "row",
  opens: true,
  run,
});

/**
 * Reads by the id of the row's version, not by the key, so an older version shows its own content
 * and not that of the latest.
 */
export const jsonAction = (kind: ModelKind) =>
  showJsonAction((id) => readStoredJson(kind, id, { quiet: true }));

export const showJsonAction = (
  read: (id: string) => Promise<Result<JsonRecord>>,
): RowAction<ModelVersion> => ({
  id: "modelJson",
  label: "JSON",
  icon: BracketsCurlyIcon,
  place: "row",
  // Opens the dialog at once and leaves the reading to it. Waiting for the data here would let a
  // slow first click cover the dialog of a later one.
  run: (model) => openDialog((onClose) => <JsonDialog model={model} read={read} onClose={onClose} />),
});

/**
 * One flag sets both the label of the action and what the dialog deletes, so the two can't
 * disagree.
 */
export function deleteModelAction(kind: ModelKind, scope: "version" | "all versions", onDeleted: () => void) {
  const all = scope === "all versions";
  return deletionAction(all, (model, onClose) => (
    <DeleteDialog kind={kind} model={model} all={all} onDeleted={onDeleted} onClose={onClose} />
  ));
}

/** The action that deletes one version or all, with the dialog that asks first. */
export const deletionAction = (
  all: boolean,
  dialog: (model: ModelVersion, onClose: () => void) => ReactNode,
): RowAction<ModelVersion> => ({
  id: all ? "deleteAllModel" : "deleteModel",
  label: all ? "Delete all versions" : "Delete version",
  icon: TrashIcon,
  place: all ? "menu" : "row",
  tone: "danger",
  key: all ? undefined : "Delete",
  // `onClose` comes from `openDialog` and must reach the dialog, which has no other way to close
  // itself.
  run: (model) => openDialog((onClose) => dialog(model, onClose)),
});
