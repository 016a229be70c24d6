/** Reading and writing the values of a model, without hooks, commands or validation. */
import { deepCopy, getMember, isEqualObjects } from "#forms/definition";
import type { FormState } from "../form-state.ts";
import type { Address, RowContext } from "../records.ts";
import { findRow, type Location, locate } from "./paths.ts";

type Models = Pick<FormState, "models">;

export function navigateToConfigForPropertyPath(
  state: Models,
  path: string,
  context: RowContext,
  itemId: string,
): Location {
  return locate(state.models[itemId]?.data, path, context);
}

/** The empty text stands for no value. A grid's path with the id of one of its rows gives that row. */
export function getValue(state: Models, path: string, context: RowContext, itemId: string): unknown {
  const { config, lastProp, rowId } = navigateToConfigForPropertyPath(state, path, context, itemId);
  const value = getMember(config, lastProp);
  return (rowId && Array.isArray(value) ? findRow(value, rowId) : value) ?? "";
}

/** The value as it is stored, null or absent included. */
export function readValue(state: Models, address: Address): unknown {
  const { config, lastProp } = locateValue(state, address);
  return getMember(config, lastProp);
}

/** Stores a copy, so that nobody outside shares a list with the model. */
export function storeValue(
  state: Models & Pick<FormState, "revision">,
  address: Address,
  value: unknown,
): void {
  const { config, lastProp } = locateValue(state, address);
  if (!config) return;
  config[lastProp] = typeof value === "object" ? deepCopy(value) : value;
  state.revision++;
}

export function locateValue(state: Models, address: Address): Location {
  return navigateToConfigForPropertyPath(state, address.propertyPath, address, address.itemId);
}

export function addressOf(propertyPath: string, context: RowContext, itemId: string): Address {
  return { itemId, propertyPath, rowIndex: context.rowIndex, repeatIndex: context.repeatIndex };
}

/** Null and absence are the same: emptying a field that was never filled is no change. */
export const valuesAreDifferent = (a: unknown, b: unknown): boolean => !isEqualObjects(a ?? null, b ?? null);

/** Called after every recorded change. */
export function changeHandler(state: Pick<FormState, "isModelDirty">): void {
  state.isModelDirty = true;
}
