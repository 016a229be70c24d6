/** What the undo and redo stacks hold. They are changed in place, since hosts keep references to them. */

import { deepCopy } from "#forms/definition";
import { isWithin } from "#forms/protocol";
import type { ItemManager } from "./item-manager.ts";
import { takeMaskState } from "./mask-state.ts";
import { withoutDeleteAction } from "./paths.ts";
import type { Address, RowContext, UndoEntry } from "./records.ts";
import { readValue } from "./values.ts";

/** Records the value that is about to be replaced. */
export function createUndoEntry(
  manager: ItemManager,
  address: Address,
  change: Pick<UndoEntry, "transactionId" | "rowId" | "preventRebind">,
): void {
  const { itemId, ...context } = address;
  if (!manager.isUndoable(itemId)) return;
  const entry = { itemId, propertyPath: address.propertyPath, data: JSON.stringify(context), ...change };
  manager.undoCache.push({ ...entry, ...snapshot(manager, address) });
  manager.redoCache.length = 0;
}

/** Drops the entries of a deleted row and of the rows nested in it. */
export function removeDataFromUndoCache(
  manager: ItemManager,
  gridPath: string,
  rowIndex: string,
  itemId: string,
): void {
  removeEntries(
    manager,
    (entry) =>
      entry.itemId === itemId &&
      isWithin(entry.propertyPath, withoutDeleteAction(gridPath)) &&
      isWithin(contextOf(entry).rowIndex, rowIndex),
  );
}

export function removeAllEntriesFromUndoRedoCache(manager: ItemManager, itemId: string): void {
  removeEntries(manager, (entry) => entry.itemId === itemId);
}

/** What it takes to put the current value back. */
export function snapshot(manager: ItemManager, address: Address): Pick<UndoEntry, "value" | "maskState"> {
  return { value: deepCopy(readValue(manager, address)), maskState: takeMaskState(manager, address) };
}

export const contextOf = (entry: UndoEntry): RowContext => JSON.parse(entry.data);

function removeEntries(manager: ItemManager, isRemoved: (entry: UndoEntry) => boolean): void {
  for (const stack of [manager.undoCache, manager.redoCache])
    stack.splice(0, stack.length, ...stack.filter((entry) => !isRemoved(entry)));
}
