/** Whole models and masking: marking loaded values, and keeping hidden forms out of the data that leaves a form. */
import type { JsonRecord } from "#base/json";
import { isReservedName, isValidObject } from "#forms/definition";
import { joinPath, ROW_ID } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { Address } from "../records.ts";
import { isEmptyValue } from "../values/formats.ts";
import { holdsHiddenForm, isMaskedProperty, isRepeatingAt, restoreMaskState } from "../values/mask-state.ts";
import { rowIdOf } from "../values/paths.ts";
import { withPlainEntries } from "./masking.ts";

/** Marks the loaded values of masked properties as hidden or as plain. */
export function populateMaskedMetadata(
  state: FormState,
  values: JsonRecord,
  hidden: boolean,
  itemId: string,
): void {
  mapValues(values, { itemId, propertyPath: "" }, (value, address) => {
    if (!isMaskedProperty(state, address.propertyPath, itemId)) return;
    const isList = Array.isArray(value) && isRepeatingAt(state, address);
    const sharesState = isList && state.maskAtArrayLevel && !value.every((entry) => isEmptyValue(entry));
    // An empty value has no hidden form, and marking it would suppress its error.
    const stateOf = (entry: unknown) => (isEmptyValue(entry) && !sharesState ? {} : { masked: hidden });
    restoreMaskState(state, address, isList ? value.map(stateOf) : stateOf(value));
  });
}

/**
 * A copy without hidden values, at any depth. A list goes as a whole when one of its entries is hidden.
 *
 * @param byDefinition Leaves out the values of all masked properties, hidden or not.
 * @param prefix The path at which `values` stand in the model.
 */
export function filterMaskedValues(
  state: FormState,
  values: JsonRecord,
  itemId: string,
  byDefinition = false,
  prefix = "",
): JsonRecord {
  return mapValues(values, { itemId, propertyPath: prefix }, (value, address) => {
    const isLeftOut = byDefinition
      ? isMaskedProperty(state, address.propertyPath, itemId)
      : holdsHiddenForm(state, address);
    return isLeftOut ? undefined : value;
  });
}

/** A copy in which hidden entries stand in plain form where that is known. Their paths go into `maskedPaths`. */
export function resolveValuesForValidation(
  state: FormState,
  values: JsonRecord,
  itemId: string,
  prefix = "",
  maskedPaths = new Set<string>(),
): JsonRecord {
  return mapValues(values, { itemId, propertyPath: prefix.replace(/\.$/, "") }, (value, address) => {
    if (!holdsHiddenForm(state, address)) return value;
    maskedPaths.add(address.propertyPath);
    return withPlainEntries(state, address, value);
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
