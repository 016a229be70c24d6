import { rebind } from "./commands.ts";
import { commitValue } from "./commits.ts";
import { updateSchema } from "./conditional-schemas.ts";
import type { ItemManager } from "./item-manager.ts";
import { holdsHiddenForm, restoreMaskState } from "./mask-state.ts";
import type { Address, UndoEntry } from "./records.ts";
import { executeRules } from "./rules.ts";
import { contextOf, snapshot } from "./undo-entries.ts";
import { validate } from "./validation.ts";
import { addressOf, getValue, locateValue, storeValue } from "./values.ts";

/** The step that is under way. Steps wait for each other, or quick presses would restore values out of order. */
const runningSteps = new WeakMap<ItemManager, Promise<unknown>>();

/** Undoes with (`undoCache`, `redoCache`), redoes with (`redoCache`, `undoCache`). */
export function runUndoRedo(manager: ItemManager, from: UndoEntry[], to: UndoEntry[]): Promise<void> {
  const step = Promise.allSettled([runningSteps.get(manager)]).then(async () => {
    const transactionId = from.at(-1)?.transactionId;
    for (let entry = from.at(-1); entry && entry.transactionId === transactionId; entry = from.at(-1)) {
      from.pop();
      const address = addressOf(entry.propertyPath, contextOf(entry), entry.itemId);
      to.push({ ...entry, ...snapshot(manager, address) });
      if (locateValue(manager, address).config) await restore(manager, address, entry);
    }
  });
  runningSteps.set(manager, step);
  return step;
}

async function restore(manager: ItemManager, address: Address, entry: UndoEntry): Promise<void> {
  const { itemId, propertyPath: path, value, transactionId, rowId, preventRebind } = entry;
  const data = { ...contextOf(entry), propertyPath: path, value };
  if (entry.maskState) restoreMaskState(manager, address, entry.maskState);
  if (holdsHiddenForm(manager, { ...address, repeatIndex: undefined })) {
    // A hidden form must not pass for a typed value, so it comes back without a commit.
    storeValue(manager, address, value);
    await rebind(manager, address);
    await validate(manager, address);
  } else {
    await commitValue(manager, {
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
  await executeRules(manager, { data }, getValue(manager, path, data, itemId), itemId, undefined, false);
  await updateSchema(manager, { data }, itemId);
}
