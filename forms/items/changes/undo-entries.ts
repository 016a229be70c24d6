/** What the undo and redo stacks hold. They are changed in place, since hosts keep references to them. */

import { deepCopy } from "#forms/definition";
import { isWithin } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { Address, RowContext, UndoEntry } from "../records.ts";
import { takeMaskState } from "../values/mask-state.ts";
import { withoutDeleteAction } from "../values/paths.ts";
import { readValue } from "../values/values.ts";

/** Records the value that is about to be replaced. */
export function createUndoEntry(
  state: FormState,
  address: Address,
  change: Pick<UndoEntry, "transactionId" | "rowId" | "preventRebind">,
): void {
  const { itemId, ...context } = address;
  if (!state.isUndoable(itemId)) return;
  const entry = { itemId, propertyPath: address.propertyPath, data: JSON.stringify(context), ...change };
  state.undoCache.push({ ...entry, ...snapshot(state, address) });
  state.redoCache.length = 0;
}

/** Drops the entries of a deleted row and of the rows nested in it. */
export function removeDataFromUndoCache(
  state: FormState,
  gridPath: string,
  rowIndex: string,
  itemId: string,
): void {
  removeEntries(
    state,
    (entry) =>
      entry.itemId === itemId &&
      isWithin(entry.propertyPath, withoutDeleteAction(gridPath)) &&
      isWithin(contextOf(entry).rowIndex, rowIndex),
  );
}

export function removeAllEntriesFromUndoRedoCache(state: FormState, itemId: string): void {
  removeEntries(state, (entry) => entry.itemId === itemId);
}

/** What it takes to put the current value back. */
export function snapshot(state: FormState, address: Address): Pick<UndoEntry, "value" | "maskState"> {
  return { value: deepCopy(readValue(state, address)), maskState: takeMaskState(state, address) };
}

export const contextOf = (entry: UndoEntry): RowContext => JSON.parse(entry.data);

function removeEntries(state: FormState, isRemoved: (entry: UndoEntry) => boolean): void {
  for (const stack of [state.undoCache, state.redoCache])
    stack.splice(0, stack.length, ...stack.filter((entry) => !isRemoved(entry)));
}
