/** The exchange with the hosting client: questions and answers, save, undo, and the model file on disk. */
import { newHexId } from "#base/id";
import { readRecord } from "#base/json";
import { getPropertyObject } from "#forms/definition";
import type { ItemManager } from "./item-manager.ts";
import { rebindModelData, updateModel } from "./models.ts";
import type { ClientMessage, ItemModel } from "./records.ts";
import { rebindReferences } from "./relations.ts";
import { runUndoRedo } from "./undo.ts";
import { removeAllEntriesFromUndoRedoCache } from "./undo-entries.ts";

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
  manager: ItemManager,
  message: ClientMessage,
  targetOrigin?: string,
): Promise<ClientMessage | undefined> {
  return new Promise((resolve) => {
    const transactionId = newHexId();
    manager.promiseQueue[transactionId] = { resolve };
    const envelope = { transactionId, source: manager.dataSource, target: manager.target, request: true };
    manager.clientAPI.postMessage({ ...message, ...envelope }, targetOrigin);
  });
}

/** Takes a message of the client. It can save, undo and replace models: a host passes on only its own client's. */
export async function initializeMessageEvents(manager: ItemManager, event: { data: unknown }): Promise<void> {
  const message: ClientMessage = readRecord(event.data);
  const pending = getPropertyObject(manager.promiseQueue, message.transactionId);
  if (pending && message.response === true) {
    delete manager.promiseQueue[String(message.transactionId)];
    pending.resolve(message);
  } else if (message.source === manager.target && message.request === true) {
    const { event, modelFileEventData } = readRecord(message.data);
    if (event === "fileEvent" && modelFileEventData)
      await handleFileEvent(manager, modelFileEventData as ModelFileEventData);
  } else await handleClientMessages(manager, message);
}

export async function handleClientMessages(manager: ItemManager, message: ClientMessage): Promise<void> {
  const response = { type: "response", requestId: message.requestId };
  switch (message.type) {
    case "getFileData":
      return manager.clientAPI.postMessage({ ...response, data: getFileData(manager) });
    case "saveFile":
      manager.isModelDirty = false;
      if (manager.hasModelChangedInFsWhenDirty) await keepOrOverwriteModelChanges(manager);
      return manager.clientAPI.postMessage(response);
    case "undo":
      return runUndoRedo(manager, manager.undoCache, manager.redoCache);
    case "redo":
      return runUndoRedo(manager, manager.redoCache, manager.undoCache);
  }
}

export async function handleUpdateFileEvent(manager: ItemManager, event: ModelFileEventData): Promise<void> {
  const { modelUri, modelData } = event;
  if (modelUri !== manager.modelUri) {
    if (!modelData) return;
    updateModel(manager, modelData.id, modelData);
    return rebindReferences(manager, modelData.id, modelData.schemaId);
  }
  if (event.modelHasJustBeenSaved) return;
  manager.modelOnDisk = modelData;
  if (!manager.isModelDirty) return rebindModeler(manager);
  manager.hasModelChangedInFsWhenDirty = true;
  return keepOrOverwriteModelChanges(manager);
}

/** Asks the user whose changes win. A dismissed question comes again at the next save or change on disk. */
export async function keepOrOverwriteModelChanges(manager: ItemManager): Promise<void> {
  const message =
    `The file "${fileNameOf(manager.modelUri)}" has been modified on the file system. ` +
    "Please choose to 'Keep' or 'Overwrite' the file system changes. Choosing to keep the changes from " +
    "the file system will result in losing your modifications from VS Code.";
  const question = { type: "showMessage", message, actions: ["Keep", "Overwrite"] };
  const choice = (await manager.postMessageToClient(question, "*"))?.data;
  manager.isModelDirty = choice !== "Keep" && choice !== "Overwrite";
  if (manager.isModelDirty) return;
  manager.hasModelChangedInFsWhenDirty = false;
  if (choice === "Keep") await rebindModeler(manager);
  else await manager.postMessageToClient({ type: "save", originator: manager.dataSource }, "*");
}

/** When the form's own file is deleted, its model stays, so that it can be saved again. */
async function handleFileEvent(manager: ItemManager, event: ModelFileEventData): Promise<void> {
  if (event.modelFileState !== ModelFileState.DELETED) return handleUpdateFileEvent(manager, event);
  if (event.modelUri === manager.modelUri || !event.modelData) return;
  delete manager.models[event.modelData.id];
  await rebindReferences(manager, event.modelData.id, event.modelData.schemaId);
}

/** Reloads the form from the model that the last file event brought. */
async function rebindModeler(manager: ItemManager): Promise<void> {
  const model = manager.modelOnDisk ?? manager.models[manager.primaryItemId];
  manager.modelOnDisk = undefined;
  if (!model) return;
  removeAllEntriesFromUndoRedoCache(manager, model.id);
  await rebindModelData(manager, model);
}

function getFileData(manager: ItemManager): ItemModel | undefined {
  const model = manager.models[manager.primaryItemId];
  return model && { ...model, data: manager.filterMaskedValues(model.data, model.id), metadata: undefined };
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
