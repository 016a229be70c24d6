/** The exchange with the hosting client: questions and answers, save, undo, and the model file on disk. */
import { generateTransactionId } from "#base/id";
import { readRecord } from "#base/json";
import { getPropertyObject } from "#forms/definition";
import { rebindRelatedReferences } from "../changes/relations.ts";
import { runUndoRedo } from "../changes/undo.ts";
import { removeAllEntriesFromUndoRedoCache } from "../changes/undo-entries.ts";
import type { FormState } from "../form-state.ts";
import { filterMaskedValues } from "../masking/masked-data.ts";
import type { ClientMessage, ItemModel } from "../records.ts";
import { rebindModelData, updateModel } from "./models.ts";

export const ModelFileState = Object.freeze({ INITIALISED: 0, UPDATED: 1, CREATED: 2, DELETED: 3 });

export interface ModelFileEventData {
  modelUri: string;
  /** The change on disk is the save of this form's own edits. */
  modelHasJustBeenSaved?: boolean;
  modelData?: ItemModel;
  /** A `ModelFileState`; absent means updated. */
  modelFileState?: number;
}

/** Posts a message and resolves with the client's answer. */
export function postMessageToClient(
  state: FormState,
  message: ClientMessage,
  targetOrigin?: string,
): Promise<ClientMessage | undefined> {
  return new Promise((resolve) => {
    const transactionId = generateTransactionId();
    state.promiseQueue[transactionId] = { resolve };
    const envelope = { transactionId, source: state.dataSource, target: state.target, request: true };
    state.clientAPI.postMessage({ ...message, ...envelope }, targetOrigin);
  });
}

/** Takes a message of the client. It can save, undo and replace models: a host passes on only its own client's. */
export async function initializeMessageEvents(state: FormState, event: { data: unknown }): Promise<void> {
  const message: ClientMessage = readRecord(event.data);
  const pending = getPropertyObject(state.promiseQueue, message.transactionId);
  if (pending && message.response === true) {
    delete state.promiseQueue[String(message.transactionId)];
    pending.resolve(message);
  } else if (message.source === state.target && message.request === true) {
    const { event, modelFileEventData } = readRecord(message.data);
    if (event === "fileEvent" && modelFileEventData)
      await handleFileEvent(state, modelFileEventData as ModelFileEventData);
  } else await handleClientMessages(state, message);
}

export async function handleClientMessages(state: FormState, message: ClientMessage): Promise<void> {
  const response = { type: "response", requestId: message.requestId };
  switch (message.type) {
    case "getFileData":
      return state.clientAPI.postMessage({ ...response, data: getFileData(state) });
    case "saveFile":
      state.isModelDirty = false;
      if (state.hasModelChangedInFsWhenDirty) await keepOrOverwriteModelChanges(state);
      return state.clientAPI.postMessage(response);
    case "undo":
      return runUndoRedo(state, state.undoCache, state.redoCache);
    case "redo":
      return runUndoRedo(state, state.redoCache, state.undoCache);
  }
}

export async function handleUpdateFileEvent(state: FormState, event: ModelFileEventData): Promise<void> {
  const { modelUri, modelData } = event;
  if (modelUri !== state.modelUri) {
    if (!modelData) return;
    updateModel(state, modelData.id, modelData);
    return rebindRelatedReferences(state, modelData.id, modelData.schemaId);
  }
  if (event.modelHasJustBeenSaved) return;
  state.modelOnDisk = modelData;
  if (!state.isModelDirty) return rebindModeler(state);
  state.hasModelChangedInFsWhenDirty = true;
  return keepOrOverwriteModelChanges(state);
}

/** Asks the user whose changes win. A dismissed question comes again at the next save or change on disk. */
export async function keepOrOverwriteModelChanges(state: FormState): Promise<void> {
  const message =
    `The file "${fileNameOf(state.modelUri)}" has been modified on the file system. ` +
    "Please choose to 'Keep' or 'Overwrite' the file system changes. Choosing to keep the changes from " +
    "the file system will result in losing your modifications from VS Code.";
  const question = { type: "showMessage", message, actions: ["Keep", "Overwrite"] };
  const choice = (await state.postMessageToClient(question, "*"))?.data;
  state.isModelDirty = choice !== "Keep" && choice !== "Overwrite";
  if (state.isModelDirty) return;
  state.hasModelChangedInFsWhenDirty = false;
  if (choice === "Keep") await rebindModeler(state);
  else await state.postMessageToClient({ type: "save", originator: state.dataSource }, "*");
}

/** When the form's own file is deleted, its model stays, so that it can be saved again. */
async function handleFileEvent(state: FormState, event: ModelFileEventData): Promise<void> {
  if (event.modelFileState !== ModelFileState.DELETED) return handleUpdateFileEvent(state, event);
  if (event.modelUri === state.modelUri || !event.modelData) return;
  delete state.models[event.modelData.id];
  await rebindRelatedReferences(state, event.modelData.id, event.modelData.schemaId);
}

/** Reloads the form from the model that the last file event brought. */
async function rebindModeler(state: FormState): Promise<void> {
  const model = state.modelOnDisk ?? state.models[state.primaryItemId];
  state.modelOnDisk = undefined;
  if (!model) return;
  removeAllEntriesFromUndoRedoCache(state, model.id);
  await rebindModelData(state, model);
}

function getFileData(state: FormState): ItemModel | undefined {
  const model = state.models[state.primaryItemId];
  return model && { ...model, data: filterMaskedValues(state, model.data, model.id), metadata: undefined };
}

function fileNameOf(uri: string): string {
  let name = uri.slice(uri.lastIndexOf("/") + 1);
  try {
    name = decodeURIComponent(name);
  } catch {
    // A stray percent sign: the name is shown as it is written.
  }
  return name.replace(/[<>"'`]/g, "");
}
