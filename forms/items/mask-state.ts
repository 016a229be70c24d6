/** Which properties are masked, and which of their values the model holds in hidden form just now. */
import { decimalDataTypes, wholeNumberDataTypes } from "#base/culture";
import { readList } from "#base/json";
import { deepCopy, isDataGrid, isValidObject } from "#forms/definition";
import { entryType, isDateType, isEmptyValue } from "./formats.ts";
import type { ItemManager } from "./item-manager.ts";
import type { Address, MaskEntry, PropertyError } from "./records.ts";
import { getPropertySchema, isRepeatingProperty } from "./schemas.ts";
import { readValue } from "./values.ts";

type MaskState = MaskEntry | MaskEntry[];

/** One value that can be hidden: a property's own, or the entry `index` of its list. */
export interface Slot {
  state: MaskEntry;
  index?: number;
}

/** A repeater reports an added or removed entry before it commits its list. Undo needs the state before both. */
const statesBeforeSplice = new WeakMap<object, MaskState>();

/** Plain text, numbers and dates can be masked; option lists, text areas and other presentations can't. */
export function isMaskedProperty(manager: ItemManager, path: string, itemId: string): boolean {
  const property = getPropertySchema(manager, path, itemId);
  if (property?.qvFormat?.masked !== true || isDataGrid(property)) return false;
  if (manager.models[itemId]?.mode === "clear") return false;
  const { dataType, presentationType } = property.qvFormat;
  if (isDateType(dataType) || [...decimalDataTypes, ...wholeNumberDataTypes].includes(dataType)) return true;
  const type = entryType(property);
  if (type === "integer" || type === "number") return true;
  return type === "string" && !(dataType || presentationType || property.qvOptions || property.qvEnum);
}

export const isRepeatingAt = (manager: ItemManager, { propertyPath, itemId }: Address): boolean =>
  isRepeatingProperty(manager, propertyPath, itemId);

/** Whether the entries of this list are hidden and shown one by one. */
export const isMaskedPerEntry = (manager: ItemManager, address: Address): boolean =>
  !manager.maskAtArrayLevel && isRepeatingAt(manager, address);

/** The slots that are hidden and shown together with the addressed one. Missing state is made. */
export function getSlots(manager: ItemManager, address: Address): Slot[] {
  const known = readMaskState(manager, address);
  const isList = isRepeatingAt(manager, address);
  const state = known && Array.isArray(known) === isList ? known : isList ? [] : {};
  if (state !== known) manager.setMetadata(address.propertyPath, state, address, address.itemId);
  if (!Array.isArray(state)) return [{ state }];
  const entries: MaskEntry[] = state;
  const { length } = readList(readValue(manager, address));
  while (entries.length < length) entries.push({});
  const slots = entries.map((entry, index) => ({ state: entry, index }));
  const isOneEntry = !manager.maskAtArrayLevel && address.repeatIndex !== undefined;
  return isOneEntry ? slots.filter(({ index }) => index === address.repeatIndex) : slots;
}

/** Whether the addressed value is hidden. A list as a whole is hidden when all its entries are. */
export function getMaskedState(manager: ItemManager, address: Address): boolean {
  const entries = addressedEntries(manager, address);
  return entries.length > 0 && entries.every((entry) => entry.masked);
}

/** Whether the addressed value, or any entry of the addressed list, is hidden. */
export function holdsHiddenForm(manager: ItemManager, address: Address): boolean {
  return addressedEntries(manager, address).some((entry) => entry.masked);
}

export function isErrorForMaskedEntry(
  manager: ItemManager,
  error: Omit<PropertyError, "errorCollection">,
): boolean {
  const repeatIndex = error.repeatIndex === "" ? undefined : error.repeatIndex;
  return getMaskedState(manager, { ...error, repeatIndex });
}

/** After a commit: the typed value is plain, and no hidden form of its predecessor may come back over it. */
export function markAsTyped(manager: ItemManager, address: Address, oldValue: unknown): void {
  const entries = readList(readValue(manager, address));
  // A list comes whole. Entries that were in it before keep their state, and so does a newly added empty one.
  const isTyped = (index: number) =>
    index === address.repeatIndex ||
    index >= entries.length ||
    !(isEmptyValue(entries[index]) || readList(oldValue).includes(entries[index]));
  for (const { state, index } of getSlots(manager, address)) {
    const isNew = index === undefined || isTyped(index);
    if (isNew || manager.maskAtArrayLevel) delete state.maskedValue;
    if (!isNew) continue;
    state.masked = false;
    delete state.unmaskedValue;
  }
}

export function clearMaskCacheFromState(manager: ItemManager, address: Address): void {
  for (const key of ["maskedValue", "unmaskedValue"])
    manager.metadataManager.removeMetadata(address.propertyPath, key, address, address.itemId, true);
}

export function rememberStateBeforeSplice(manager: ItemManager, address: Address): void {
  const state = readMaskState(manager, address);
  if (state) statesBeforeSplice.set(state, onlyFlags(state));
}

/** For an undo entry: which values of a masked property are hidden before the coming commit. */
export function takeMaskState(manager: ItemManager, address: Address): MaskState | undefined {
  if (!isMaskedProperty(manager, address.propertyPath, address.itemId)) return undefined;
  const state = readMaskState(manager, address) ?? (isRepeatingAt(manager, address) ? [] : {});
  const earlier = statesBeforeSplice.get(state);
  statesBeforeSplice.delete(state);
  return earlier ?? onlyFlags(state);
}

export function restoreMaskState(manager: ItemManager, address: Address, state: MaskState): void {
  manager.setMetadata(address.propertyPath, deepCopy(state), address, address.itemId);
}

export function readMaskState(manager: ItemManager, address: Address): MaskState | undefined {
  const state = manager.getMetadata(address.propertyPath, address, address.itemId);
  return Array.isArray(state) || isValidObject(state) ? state : undefined;
}

function addressedEntries(manager: ItemManager, address: Address): MaskEntry[] {
  const state = readMaskState(manager, address);
  if (!state || !isMaskedProperty(manager, address.propertyPath, address.itemId)) return [];
  if (!Array.isArray(state)) return [state];
  return address.repeatIndex === undefined
    ? state
    : state.slice(address.repeatIndex, address.repeatIndex + 1);
}

const onlyFlags = (state: MaskState): MaskState =>
  Array.isArray(state) ? state.map(({ masked }) => ({ masked })) : { masked: state.masked };
