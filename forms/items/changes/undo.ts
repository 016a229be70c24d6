import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { Address, UndoEntry } from "../records.ts";
import { updateSchema } from "../validation/conditional-schemas.ts";
import { validate } from "../validation/validation.ts";
import { holdsHiddenForm, restoreMaskState } from "../values/mask-state.ts";
import { addressOf, getValue, locateValue, storeValue } from "../values/values.ts";
import { commitValue } from "./commits.ts";
import { executeRules } from "./rules.ts";
import { contextOf, snapshot } from "./undo-entries.ts";

/** The step that is under way. Steps wait for each other, or quick presses would restore values out of order. */
const runningSteps = new WeakMap<FormState, Promise<unknown>>();

/** Undoes with (`undoCache`, `redoCache`), redoes with (`redoCache`, `undoCache`). */
export function runUndoRedo(state: FormState, from: UndoEntry[], to: UndoEntry[]): Promise<void> {
  const step = Promise.allSettled([runningSteps.get(state)]).then(async () => {
    const transactionId = from.at(-1)?.transactionId;
    for (let entry = from.at(-1); entry && entry.transactionId === transactionId; entry = from.at(-1)) {
      from.pop();
      const address = addressOf(entry.propertyPath, contextOf(entry), entry.itemId);
      to.push({ ...entry, ...snapshot(state, address) });
      if (locateValue(state, address).config) await restore(state, address, entry);
    }
  });
  runningSteps.set(state, step);
  return step;
}

async function restore(state: FormState, address: Address, entry: UndoEntry): Promise<void> {
  const { itemId, propertyPath: path, value, transactionId, rowId, preventRebind } = entry;
  const data = { ...contextOf(entry), propertyPath: path, value };
  if (entry.maskState) restoreMaskState(state, address, entry.maskState);
  if (holdsHiddenForm(state, { ...address, repeatIndex: undefined })) {
    // A hidden form must not pass for a typed value, so it comes back without a commit.
    storeValue(state, address, value);
    await rebind(state, address);
    await validate(state, address);
  } else {
    await commitValue(state, {
      itemId,
      propertyPath: path,
      context: data,
      value,
      isRecorded: false,
      isUndoRedo: true,
      transactionId,
      rowId,
      preventRebind,
    });
  }
  await executeRules(state, { data }, getValue(state, path, data, itemId), itemId, undefined, false);
  await updateSchema(state, { data }, itemId);
}
