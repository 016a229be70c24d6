/** Committing a value: hooks, undo entry, storing, rebind, validation and rules, in that order. */
import type { JsonRecord } from "#base/json";
import { deepCopy, isValidObject } from "#forms/definition";
import type { ResponseData, RuntimeRequest } from "#forms/protocol";
import { rebind } from "./commands.ts";
import { getRepeatingIndex, normalizeValue } from "./formats.ts";
import type { ValueChange } from "./hooks.ts";
import type { ItemManager } from "./item-manager.ts";
import { clearMaskCacheFromState, holdsHiddenForm, isMaskedProperty, markAsTyped } from "./mask-state.ts";
import { settleMaskedChange } from "./masking.ts";
import type { Address, RowContext } from "./records.ts";
import { executeRules } from "./rules.ts";
import { createUndoEntry } from "./undo-entries.ts";
import { validate, validatesChanges } from "./validation.ts";
import {
  addressOf,
  changeHandler,
  getValue,
  locateValue,
  readValue,
  storeValue,
  valuesAreDifferent,
} from "./values.ts";

/** The newest commit to each property of an object, by which an older one notices that it was overtaken. */
const newestCommits = new WeakMap<JsonRecord, Map<string, symbol>>();

/** Handles a control's "change". The answer has the value as stored. */
export async function change(manager: ItemManager, request: RuntimeRequest): Promise<ResponseData> {
  const { data, itemId, transactionId, id } = request;
  const { propertyPath, value, rowIndex } = data;
  manager.undoTransactionId = transactionId;
  await commitValue(manager, {
    itemId,
    propertyPath,
    context: data,
    value,
    isRecorded: true,
    transactionId,
    elementId: id,
    rowId: rowIndex,
  });
  const stored = () => getValue(manager, propertyPath, data, itemId);
  const isHidden = holdsHiddenForm(manager, addressOf(propertyPath, data, itemId));
  await executeRules(manager, request, isHidden ? value : stored(), itemId);
  const isStored = locateValue(manager, addressOf(propertyPath, data, itemId)).config;
  return isStored ? { action: "", value: deepCopy(stored()) } : { action: "" };
}

/** A value on its way into a model. */
interface Commit {
  itemId: string;
  propertyPath: string;
  /** If it has a value, that becomes the value as stored. */
  context: RowContext;
  /** The value as it was entered. */
  value: unknown;
  /** Whether to write an undo entry and mark the model as changed. */
  isRecorded: boolean;
  isUndoRedo?: boolean;
  /** Commits that share one are undone together. */
  transactionId: string;
  /** The control that commits the value. */
  elementId?: string;
  rowId?: string;
  preventRebind?: boolean;
}

export async function commitValue(manager: ItemManager, commit: Commit): Promise<void> {
  const { itemId, propertyPath, context, transactionId, elementId, rowId, preventRebind } = commit;
  const address = addressOf(propertyPath, context, itemId);
  const isNewest = beginCommit(manager, address);
  if (!isNewest()) return;
  const entry = context.repeatIndex ?? getRepeatingIndex(elementId);
  let value = normalizeValue(manager, propertyPath, itemId, commit.value, entry);
  const oldValue = readValue(manager, address);
  const isMasked = isMaskedProperty(manager, propertyPath, itemId);
  const describe = (): ValueChange => {
    const isUndoRedo = commit.isUndoRedo === true;
    return [propertyPath, oldValue, value, itemId, isUndoRedo, transactionId, elementId, rowId];
  };

  if (!isMasked && manager.beforeValueChangeCallback) {
    // A hook that answers at once leaves the value stored by the time this call returns.
    const pending = askBeforeChange(manager, describe());
    const answer = pending instanceof Promise ? await pending : pending;
    if (!isNewest()) return;
    if (isValidObject(answer) && "returnValue" in answer) {
      value = answer.returnValue;
      if (context.value !== undefined) context.value = value;
      if (!valuesAreDifferent(oldValue, value)) await rebind(manager, address);
      answer.errorHandler?.();
    }
  }
  if (!valuesAreDifferent(oldValue, value)) return;

  if (commit.isRecorded) createUndoEntry(manager, address, { transactionId, rowId, preventRebind });
  storeValue(manager, address, value);
  if (isMasked) markAsTyped(manager, address, oldValue);
  else await manager.afterValueChangeCallback(...describe());
  if (commit.isRecorded) changeHandler(manager);

  if (!isMasked) return announce(manager, address, preventRebind);
  await settleMaskedChange(manager, address);
  if (context.value !== undefined) context.value = deepCopy(readValue(manager, address));
}

/** `commitValue` as hosts call it. */
export function setValue(
  manager: ItemManager,
  propertyPath: string,
  value: unknown,
  context: RowContext,
  isRecorded: boolean,
  itemId: string,
  transactionId = manager.undoTransactionId,
  isUndoRedo?: boolean,
  elementId?: string,
  rowId?: string,
  preventRebind?: boolean,
): Promise<void> {
  return commitValue(manager, {
    itemId,
    propertyPath,
    context,
    value,
    isRecorded,
    isUndoRedo,
    transactionId,
    elementId,
    rowId,
    preventRebind,
  });
}

/** Stores a value as it is given: no hook, no undo entry, no masking. */
export async function setValueInModel(
  manager: ItemManager,
  propertyPath: string,
  value: unknown,
  context: RowContext,
  itemId: string,
  skipRebind = false,
): Promise<void> {
  const address = addressOf(propertyPath, context, itemId);
  if (!locateValue(manager, address).config || !valuesAreDifferent(readValue(manager, address), value))
    return;
  storeValue(manager, address, value);
  clearMaskCacheFromState(manager, address);
  await announce(manager, address, skipRebind);
}

/** A hook that fails gives no answer, so that what the user has entered is stored all the same. */
function askBeforeChange(manager: ItemManager, change: ValueChange) {
  const report = (error: unknown): undefined => void console.error(error);
  try {
    const answer = manager.beforeValueChangeCallback?.(...change);
    return answer instanceof Promise ? answer.catch(report) : answer;
  } catch (error) {
    return report(error);
  }
}

async function announce(manager: ItemManager, address: Address, skipRebind?: boolean): Promise<void> {
  if (!skipRebind) await rebind(manager, address);
  if (validatesChanges(manager)) await validate(manager, address);
}

/** Gives a test that holds until a later commit begins, or the value's row or model is gone. */
function beginCommit(manager: ItemManager, address: Address): () => boolean {
  const { config, lastProp } = locateValue(manager, address);
  if (!config) return () => false;
  const commits = newestCommits.get(config) ?? new Map<string, symbol>();
  const commit = Symbol();
  newestCommits.set(config, commits.set(lastProp, commit));
  return () => commits.get(lastProp) === commit && locateValue(manager, address).config === config;
}
