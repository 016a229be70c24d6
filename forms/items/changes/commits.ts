/** Committing a value: hooks, undo entry, storing, rebind, validation and rules, in that order. */
import type { JsonRecord } from "#base/json";
import { deepCopy, isValidObject } from "#forms/definition";
import type { ResponseData, RuntimeRequest } from "#forms/protocol";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { ValueChange } from "../hooks.ts";
import { settleMaskedChange } from "../masking/masking.ts";
import type { Address, RowContext } from "../records.ts";
import { validate, validatesChanges } from "../validation/validation.ts";
import { getRepeatingIndex, normalizeValue } from "../values/formats.ts";
import {
  clearMaskCacheFromState,
  holdsHiddenForm,
  isMaskedProperty,
  markAsTyped,
} from "../values/mask-state.ts";
import {
  addressOf,
  changeHandler,
  getValue,
  locateValue,
  readValue,
  storeValue,
  valuesAreDifferent,
} from "../values/values.ts";
import { executeRules } from "./rules.ts";
import { createUndoEntry } from "./undo-entries.ts";

/** The newest commit to each property of an object, by which an older one notices that it was overtaken. */
const newestCommits = new WeakMap<JsonRecord, Map<string, symbol>>();

/** Handles a control's "change". The answer has the value as stored. */
export async function change(state: FormState, request: RuntimeRequest): Promise<ResponseData> {
  const { data, itemId, transactionId, id } = request;
  const { propertyPath, value, rowIndex } = data;
  state.undoTransactionId = transactionId;
  await commitValue(state, {
    itemId,
    propertyPath,
    context: data,
    value,
    isRecorded: true,
    transactionId,
    elementId: id,
    rowId: rowIndex,
  });
  const stored = () => getValue(state, propertyPath, data, itemId);
  const isHidden = holdsHiddenForm(state, addressOf(propertyPath, data, itemId));
  await executeRules(state, request, isHidden ? value : stored(), itemId);
  const isStored = locateValue(state, addressOf(propertyPath, data, itemId)).config;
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

export async function commitValue(state: FormState, commit: Commit): Promise<void> {
  const { itemId, propertyPath, context, transactionId, elementId, rowId, preventRebind } = commit;
  const address = addressOf(propertyPath, context, itemId);
  const isNewest = beginCommit(state, address);
  if (!isNewest()) return;
  const entry = context.repeatIndex ?? getRepeatingIndex(elementId);
  let value = normalizeValue(state, propertyPath, itemId, commit.value, entry);
  const oldValue = readValue(state, address);
  const isMasked = isMaskedProperty(state, propertyPath, itemId);
  const describe = (): ValueChange => {
    const isUndoRedo = commit.isUndoRedo === true;
    return [propertyPath, oldValue, value, itemId, isUndoRedo, transactionId, elementId, rowId];
  };

  if (!isMasked && state.beforeValueChangeCallback) {
    // A hook that answers at once leaves the value stored by the time this call returns.
    const pending = askBeforeChange(state, describe());
    const answer = pending instanceof Promise ? await pending : pending;
    if (!isNewest()) return;
    if (isValidObject(answer) && "returnValue" in answer) {
      value = answer.returnValue;
      if (context.value !== undefined) context.value = value;
      if (!valuesAreDifferent(oldValue, value)) await rebind(state, address);
      answer.errorHandler?.();
    }
  }
  if (!valuesAreDifferent(oldValue, value)) return;

  if (commit.isRecorded) createUndoEntry(state, address, { transactionId, rowId, preventRebind });
  storeValue(state, address, value);
  if (isMasked) markAsTyped(state, address, oldValue);
  else await state.afterValueChangeCallback(...describe());
  if (commit.isRecorded) changeHandler(state);

  if (!isMasked) return announce(state, address, preventRebind);
  await settleMaskedChange(state, address);
  if (context.value !== undefined) context.value = deepCopy(readValue(state, address));
}

/** `commitValue` as hosts call it. */
export function setValue(
  state: FormState,
  propertyPath: string,
  value: unknown,
  context: RowContext,
  isRecorded: boolean,
  itemId: string,
  transactionId = state.undoTransactionId,
  isUndoRedo?: boolean,
  elementId?: string,
  rowId?: string,
  preventRebind?: boolean,
): Promise<void> {
  return commitValue(state, {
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
  state: FormState,
  propertyPath: string,
  value: unknown,
  context: RowContext,
  itemId: string,
  skipRebind = false,
): Promise<void> {
  const address = addressOf(propertyPath, context, itemId);
  if (!locateValue(state, address).config || !valuesAreDifferent(readValue(state, address), value)) return;
  storeValue(state, address, value);
  clearMaskCacheFromState(state, address);
  await announce(state, address, skipRebind);
}

/** A hook that fails gives no answer, so that what the user has entered is stored all the same. */
function askBeforeChange(state: FormState, change: ValueChange) {
  const report = (error: unknown): undefined => void console.error(error);
  try {
    const answer = state.beforeValueChangeCallback?.(...change);
    return answer instanceof Promise ? answer.catch(report) : answer;
  } catch (error) {
    return report(error);
  }
}

async function announce(state: FormState, address: Address, skipRebind?: boolean): Promise<void> {
  if (!skipRebind) await rebind(state, address);
  if (validatesChanges(state)) await validate(state, address);
}

/** Gives a test that holds until a later commit begins, or the value's row or model is gone. */
function beginCommit(state: FormState, address: Address): () => boolean {
  const { config, lastProp } = locateValue(state, address);
  if (!config) return () => false;
  const commits = newestCommits.get(config) ?? new Map<string, symbol>();
  const commit = Symbol();
  newestCommits.set(config, commits.set(lastProp, commit));
  return () => commits.get(lastProp) === commit && locateValue(state, address).config === config;
}
