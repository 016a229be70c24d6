/** Which properties are masked, and which of their values the model holds in hidden form just now. */
import { decimalDataTypes, wholeNumberDataTypes } from "#base/culture";
import { readList } from "#base/json";
import { deepCopy, isDataGrid, isValidObject } from "#forms/definition";
import type { FormState } from "../form-state.ts";
import type { Address, MaskEntry, PropertyError } from "../records.ts";
import { getPropertySchema, isRepeatingProperty } from "../schemas/schemas.ts";
import { entryType, isDateType, isEmptyValue } from "./formats.ts";
import { readValue } from "./values.ts";

type MaskState = MaskEntry | MaskEntry[];

/** One value that can be hidden: a property's own, or the entry `index` of its list. */
export interface Slot {
  mask: MaskEntry;
  index?: number;
}

/** A repeater reports an added or removed entry before it commits its list. Undo needs the state before both. */
const statesBeforeSplice = new WeakMap<object, MaskState>();

/** Plain text, numbers and dates can be masked; option lists, text areas and other presentations can't. */
export function isMaskedProperty(state: FormState, path: string, itemId: string): boolean {
  const property = getPropertySchema(state, path, itemId);
  if (property?.qvFormat?.masked !== true || isDataGrid(property)) return false;
  if (state.models[itemId]?.mode === "clear") return false;
  const { dataType, presentationType } = property.qvFormat;
  if (isDateType(dataType) || [...decimalDataTypes, ...wholeNumberDataTypes].includes(dataType)) return true;
  const type = entryType(property);
  if (type === "integer" || type === "number") return true;
  return type === "string" && !(dataType || presentationType || property.qvOptions || property.qvEnum);
}

export const isRepeatingAt = (state: FormState, { propertyPath, itemId }: Address): boolean =>
  isRepeatingProperty(state, propertyPath, itemId);

/** Whether the entries of this list are hidden and shown one by one. */
export const isMaskedPerEntry = (state: FormState, address: Address): boolean =>
  !state.maskAtArrayLevel && isRepeatingAt(state, address);

/** The slots that are hidden and shown together with the addressed one. Missing state is made. */
export function getSlots(state: FormState, address: Address): Slot[] {
  const known = readMaskState(state, address);
  const isList = isRepeatingAt(state, address);
  const mask = known && Array.isArray(known) === isList ? known : isList ? [] : {};
  if (mask !== known) state.metadataManager.setMetadata(address.propertyPath, mask, address, address.itemId);
  if (!Array.isArray(mask)) return [{ mask }];
  const entries: MaskEntry[] = mask;
  const { length } = readList(readValue(state, address));
  while (entries.length < length) entries.push({});
  const slots = entries.map((entry, index) => ({ mask: entry, index }));
  const isOneEntry = !state.maskAtArrayLevel && address.repeatIndex !== undefined;
  return isOneEntry ? slots.filter(({ index }) => index === address.repeatIndex) : slots;
}

/** Whether the addressed value is hidden. A list as a whole is hidden when all its entries are. */
export function getMaskedState(state: FormState, address: Address): boolean {
  const entries = addressedEntries(state, address);
  return entries.length > 0 && entries.every((entry) => entry.masked);
}

/** Whether the addressed value, or any entry of the addressed list, is hidden. */
export function holdsHiddenForm(state: FormState, address: Address): boolean {
  return addressedEntries(state, address).some((entry) => entry.masked);
}

export function isErrorForMaskedEntry(
  state: FormState,
  error: Omit<PropertyError, "errorCollection">,
): boolean {
  const repeatIndex = error.repeatIndex === "" ? undefined : error.repeatIndex;
  return getMaskedState(state, { ...error, repeatIndex });
}

/** After a commit: the typed value is plain, and no hidden form of its predecessor may come back over it. */
export function markAsTyped(state: FormState, address: Address, oldValue: unknown): void {
  const entries = readList(readValue(state, address));
  // A list comes whole. Entries that were in it before keep their state, and so does a newly added empty one.
  const isTyped = (index: number) =>
    index === address.repeatIndex ||
    index >= entries.length ||
    !(isEmptyValue(entries[index]) || readList(oldValue).includes(entries[index]));
  for (const { mask, index } of getSlots(state, address)) {
    const isNew = index === undefined || isTyped(index);
    if (isNew || state.maskAtArrayLevel) delete mask.maskedValue;
    if (!isNew) continue;
    mask.masked = false;
    delete mask.unmaskedValue;
  }
}

export function clearMaskCacheFromState(state: FormState, address: Address): void {
  for (const key of ["maskedValue", "unmaskedValue"])
    state.metadataManager.removeMetadata(address.propertyPath, key, address, address.itemId, true);
}

export function rememberStateBeforeSplice(state: FormState, address: Address): void {
  const mask = readMaskState(state, address);
  if (mask) statesBeforeSplice.set(mask, onlyFlags(mask));
}

/** For an undo entry: which values of a masked property are hidden before the coming commit. */
export function takeMaskState(state: FormState, address: Address): MaskState | undefined {
  if (!isMaskedProperty(state, address.propertyPath, address.itemId)) return undefined;
  const mask = readMaskState(state, address) ?? (isRepeatingAt(state, address) ? [] : {});
  const earlier = statesBeforeSplice.get(mask);
  statesBeforeSplice.delete(mask);
  return earlier ?? onlyFlags(mask);
}

export function restoreMaskState(state: FormState, address: Address, mask: MaskState): void {
  state.metadataManager.setMetadata(address.propertyPath, deepCopy(mask), address, address.itemId);
}

export function readMaskState(state: FormState, address: Address): MaskState | undefined {
  const mask = state.metadataManager.getMetadata(address.propertyPath, address, address.itemId);
  return Array.isArray(mask) || isValidObject(mask) ? mask : undefined;
}

function addressedEntries(state: FormState, address: Address): MaskEntry[] {
  const mask = readMaskState(state, address);
  if (!mask || !isMaskedProperty(state, address.propertyPath, address.itemId)) return [];
  if (!Array.isArray(mask)) return [mask];
  return address.repeatIndex === undefined ? mask : mask.slice(address.repeatIndex, address.repeatIndex + 1);
}

const onlyFlags = (mask: MaskState): MaskState =>
  Array.isArray(mask) ? mask.map(({ masked }) => ({ masked })) : { masked: mask.masked };
