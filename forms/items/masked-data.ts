/** Whole models and masking: marking loaded values, and keeping hidden forms out of the data that leaves a form. */
import type { JsonRecord } from "#base/json";
import { isReservedName, isValidObject } from "#forms/definition";
import { joinPath, ROW_ID } from "#forms/protocol";
import { isEmptyValue } from "./formats.ts";
import type { ItemManager } from "./item-manager.ts";
import { holdsHiddenForm, isMaskedProperty, isRepeatingAt, restoreMaskState } from "./mask-state.ts";
import { withPlainEntries } from "./masking.ts";
import { rowIdOf } from "./paths.ts";
import type { Address } from "./records.ts";

/** Marks the loaded values of masked properties as hidden or as plain. */
export function populateMaskedMetadata(
  manager: ItemManager,
  values: JsonRecord,
  hidden: boolean,
  itemId: string,
): void {
  mapValues(values, { itemId, propertyPath: "" }, (value, address) => {
    if (!isMaskedProperty(manager, address.propertyPath, itemId)) return;
    const isList = Array.isArray(value) && isRepeatingAt(manager, address);
    const sharesState = isList && manager.maskAtArrayLevel && !value.every((entry) => isEmptyValue(entry));
    // An empty value has no hidden form, and marking it would suppress its error.
    const stateOf = (entry: unknown) => (isEmptyValue(entry) && !sharesState ? {} : { masked: hidden });
    restoreMaskState(manager, address, isList ? value.map(stateOf) : stateOf(value));
  });
}

/**
 * A copy without hidden values, at any depth. A list goes as a whole when one of its entries is hidden.
 *
 * @param byDefinition Leaves out the values of all masked properties, hidden or not.
 * @param prefix The path at which `values` stand in the model.
 */
export function filterMaskedValues(
  manager: ItemManager,
  values: JsonRecord,
  itemId: string,
  byDefinition = false,
  prefix = "",
): JsonRecord {
  return mapValues(values, { itemId, propertyPath: prefix }, (value, address) => {
    const isLeftOut = byDefinition
      ? isMaskedProperty(manager, address.propertyPath, itemId)
      : holdsHiddenForm(manager, address);
    return isLeftOut ? undefined : value;
  });
}

/** A copy in which hidden entries stand in plain form where that is known. Their paths go into `maskedPaths`. */
export function resolveValuesForValidation(
  manager: ItemManager,
  values: JsonRecord,
  itemId: string,
  prefix = "",
  maskedPaths = new Set<string>(),
): JsonRecord {
  return mapValues(values, { itemId, propertyPath: prefix.replace(/\.$/, "") }, (value, address) => {
    if (!holdsHiddenForm(manager, address)) return value;
    maskedPaths.add(address.propertyPath);
    return withPlainEntries(manager, address, value);
  });
}

/** Copies objects and rows, passing each simple value and each list of them through `map`, which may drop it. */
function mapValues(
  values: JsonRecord,
  holder: Address,
  map: (value: unknown, address: Address) => unknown,
): JsonRecord {
  const result: JsonRecord = {};
  for (const [name, value] of Object.entries(values)) {
    if (isReservedName(name)) continue;
    const address = { ...holder, propertyPath: joinPath(holder.propertyPath, name) };
    const mapRow = (row: unknown) =>
      isValidObject(row)
        ? mapValues(row, { ...address, rowIndex: joinPath(holder.rowIndex, rowIdOf(row)) }, map)
        : row;
    let copy: unknown;
    if (name === ROW_ID) copy = value;
    else if (isValidObject(value)) copy = mapValues(value, address, map);
    else if (!Array.isArray(value)) copy = map(value, address);
    else copy = value.some(isValidObject) ? value.map(mapRow) : map([...value], address);
    if (copy !== undefined) result[name] = copy;
  }
  return result;
}
