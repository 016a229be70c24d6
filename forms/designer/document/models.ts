/** The item manager's models of the form. */
import { newId } from "#base/id";
import { type ControlModel, getNestedProperty, type JsonSchema } from "#forms/definition";
import type { ItemModel, RowContext } from "#forms/items";
import { getConfig } from "./controls.ts";
import type { FormDocument } from "./form-document.ts";

/** Whether the item is a control or a property model, and not one of the designer's own forms. */
export function isPartOfDesign(form: FormDocument, itemId: string): boolean {
  return itemId.startsWith("sch-") || getConfig(form, itemId) !== undefined;
}

export function getModel({ itemManager }: FormDocument, id: string): ItemModel | undefined {
  return itemManager.models[id];
}

export function addModelToItemState(
  { itemManager }: FormDocument,
  model: ItemModel | ControlModel,
  id = model.id,
  rootSchema?: JsonSchema,
): void {
  const item = model as ItemModel;
  if (rootSchema) itemManager.initModelAndSchemas(id, item, rootSchema);
  else itemManager.updateModel(id, item);
}

/** Drops a model for good, with its undo entries. `removeControl` is the deletion that can be undone. */
export function deleteModel({ itemManager: manager }: FormDocument, id: string): void {
  for (const table of [manager.models, manager.rootSchemas, manager.unmodifiedRootSchemas, manager.rules])
    delete table[id];
  manager.removeAllEntriesFromUndoRedoCache(id);
}

export function deleteModels(form: FormDocument, models: readonly { id: string }[]): void {
  for (const { id } of models) deleteModel(form, id);
}

/** Forgets the controls, property models, errors and history of the loaded form. */
export function clearCache(form: FormDocument): void {
  clearHistory(form);
  form.itemManager.errors = [];
  for (const id of Object.keys(form.itemManager.models)) if (isPartOfDesign(form, id)) deleteModel(form, id);
}

export function clearHistory({ itemManager }: FormDocument): void {
  itemManager.undoCache.length = 0;
  itemManager.redoCache.length = 0;
}

/** The value is stored when this returns; the promise resolves when all that shows it has followed. */
export function setValue(
  { itemManager }: FormDocument,
  propertyPath: string,
  value: unknown,
  options: RowContext,
  isUndoable: boolean,
  itemId: string,
  transactionId?: string,
): Promise<void> {
  const id = transactionId || itemManager.undoTransactionId;
  return itemManager.setValue(propertyPath, value, options, isUndoable, itemId, id);
}

/** A change that can be undone. Records that are missing on the way to the value are made with it. */
export function change(
  form: FormDocument,
  propertyPath: string,
  value: unknown,
  itemId: string,
  transactionId?: string,
): Promise<void> {
  const [, parentPath, name] = /^(.+)\.([^.]+)$/.exec(propertyPath) ?? [];
  if (parentPath && name && !getNestedProperty(getModel(form, itemId)?.data, parentPath))
    return change(form, parentPath, { [name]: value }, itemId, transactionId);
  return setValue(form, propertyPath, value, {}, true, itemId, transactionId);
}

/** Puts a control into a container. Add its model with an empty parent id first, and undo takes it out again. */
export function setParentId(
  form: FormDocument,
  controlId: string,
  parentId: string,
  transactionId?: string,
): Promise<void> {
  return change(form, "runtime.parentId", parentId, controlId, transactionId);
}

export function removeControl(form: FormDocument, controlId: string, transactionId?: string): Promise<void> {
  return setParentId(form, controlId, "", transactionId);
}

/** Starts a user action. Changes without a transaction id of their own join it. */
export function beginTransaction({ itemManager }: FormDocument): string {
  itemManager.undoTransactionId = newId();
  return itemManager.undoTransactionId;
}
