/**
 * Hiding and showing values through the host's hooks. A hook may take long, so its answer is applied only
 * if the value is still the one that it was given.
 */
import { readList } from "#base/json";
import { deepCopy } from "#forms/definition";
import type { ResponseData, RuntimeRequest } from "#forms/protocol";
import { rebind } from "./commands.ts";
import { hasErrorsBlockingMask, sendErrorsToUIRuntime } from "./errors.ts";
import { isEmptyValue } from "./formats.ts";
import type { MaskAnswer, MaskHook } from "./hooks.ts";
import type { ItemManager } from "./item-manager.ts";
import {
  getMaskedState,
  getSlots,
  isErrorForMaskedEntry,
  isMaskedPerEntry,
  isMaskedProperty,
  isRepeatingAt,
  readMaskState,
  rememberStateBeforeSplice,
  type Slot,
} from "./mask-state.ts";
import type { Address, MaskEntry } from "./records.ts";
import { getPropertySchema } from "./schemas.ts";
import { validate } from "./validation.ts";
import { addressOf, readValue, storeValue, valuesAreDifferent } from "./values.ts";

/** The hidden entries whose plain value has been asked for. */
const pendingFetches = new WeakMap<MaskEntry, Promise<void>>();

export async function messageHandlingForMasking(
  manager: ItemManager,
  { data, itemId }: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const address = addressOf(data.propertyPath, data, itemId);
  if (data.event === "getMaskedState")
    return { action: "setMaskedState", value: getMaskedState(manager, address) };
  if (!isMaskedProperty(manager, data.propertyPath, itemId)) return undefined;
  if (data.event === "maskValue") await maskValue(manager, address);
  if (data.event === "unmaskValue") await unmaskValue(manager, address);
  if (data.event === "autoMask") await autoMask(manager, address);
  if (data.event === "startTypingOverMaskedValue") await setUnmaskedValueForRepeatMetadata(manager, address);
  return undefined;
}

/** Keeps the masking state aligned with a repeater's entries, and tells the client. */
export async function repeatingEntryChanged(
  manager: ItemManager,
  { data, itemId }: RuntimeRequest,
): Promise<undefined> {
  const { event, propertyPath, rowIndex, controlIndex = 0 } = data;
  const list = { itemId, propertyPath, rowIndex };
  if (isMaskedProperty(manager, propertyPath, itemId)) {
    // The repeater commits the list that it had before this request, so the answer must not wait for a hook.
    // After a failure, that commit asks again.
    setUnmaskedValueForRepeatMetadata(manager, list).catch(() => {});
    const masked = !manager.maskAtArrayLevel || getMaskedState(manager, { ...list, repeatIndex: 0 });
    const { metadataManager } = manager;
    rememberStateBeforeSplice(manager, list);
    if (event === "repeatingEntryAdded")
      metadataManager.addMetadataForRepeatingEntry(propertyPath, list, itemId, controlIndex, { masked });
    else metadataManager.clearMetadataForRepeatingEntry(propertyPath, list, itemId, controlIndex);
  }
  await manager.postMessageToClient({ type: event, ...list, repeatIndex: controlIndex }, "*");
}

/** After a masked property was committed: a valid value is hidden, an invalid one stays shown with its errors. */
export async function settleMaskedChange(manager: ItemManager, address: Address): Promise<void> {
  const { repeatIndex } = address;
  const isUnchanged = watch(manager, address);
  const errors = await validate(manager, address, { errors: "return" });
  if (!isUnchanged()) return;
  const isOnlySplice = isMaskedPerEntry(manager, address) && repeatIndex === undefined;
  if (!isOnlySplice && !hasErrorsBlockingMask(manager, address, errors)) {
    const answer = await askToHide(manager, address, manager.onMaskedFieldChangeCallback);
    if (!isUnchanged()) return;
    if (answer.isMasked && answer.value !== undefined) hide(manager, address, answer.value);
  }
  const isSettled = watch(manager, address);
  await rebind(manager, address, { disableMasking: false });
  if (isSettled()) await sendErrorsToUIRuntime(manager, address, errors);
}

/** Hides revealed values again with their kept hidden forms, without a hook. Tells whether there were any. */
export function restoreHiddenForms(manager: ItemManager, address: Address): boolean {
  if (!readMaskState(manager, address)) return false;
  const revealed = getSlots(manager, address).filter(({ state, index }) => {
    if (state.masked || state.maskedValue === undefined) return false;
    return index === undefined || !hasErrorsBlockingMask(manager, { ...address, repeatIndex: index });
  });
  write(manager, address, revealed, ({ state }) => state.maskedValue);
  markAsHidden(revealed);
  // A hidden value has no errors. One that stayed would disable the button that shows the value again.
  if (revealed.length > 0)
    manager.errors = manager.errors.filter((error) => !isErrorForMaskedEntry(manager, error));
  return revealed.length > 0;
}

async function maskValue(manager: ItemManager, address: Address): Promise<void> {
  if (getSlots(manager, address).every(({ state }) => state.masked)) return;
  const isUnchanged = watch(manager, address);
  const answer = await askToHide(manager, address, manager.maskDataCallback);
  if (!isUnchanged() || (answer.value === undefined && answer.error)) return;
  if (answer.value !== undefined) hide(manager, address, answer.value);
  await rebind(manager, address);
  if (isMaskedPerEntry(manager, address)) await validate(manager, address);
}

async function unmaskValue(manager: ItemManager, address: Address): Promise<void> {
  // In a list, an entry that the user has typed meanwhile keeps its value.
  const hiddenSlots = () => getSlots(manager, address).filter(({ state }) => state.masked);
  if (hiddenSlots().length === 0) return;
  const isUnchanged = watch(manager, address);
  const answer = await ask(manager, address, manager.unmaskDataCallback, readValue(manager, address));
  if (!isUnchanged() || (answer.value === undefined && answer.error)) return;
  if (answer.value !== undefined) {
    const slots = hiddenSlots();
    const hiddenForms = readValue(manager, address);
    for (const slot of slots)
      Object.assign(slot.state, { masked: false, maskedValue: pick(hiddenForms, slot) });
    // A value that was fetched earlier has moved with its entry; the host may not know the new order yet.
    write(
      manager,
      address,
      slots,
      (slot) => slot.state.unmaskedValue ?? pickAnswer(manager, address, answer.value, slot),
    );
  }
  await rebind(manager, address);
  await validate(manager, address);
}

async function autoMask(manager: ItemManager, address: Address): Promise<void> {
  if (!restoreHiddenForms(manager, address)) return;
  await rebind(manager, address);
  if (isMaskedPerEntry(manager, address)) await validate(manager, address);
}

/** Fetches the plain values of a list that is hidden as one, since its hooks always get the whole plain list. */
async function setUnmaskedValueForRepeatMetadata(manager: ItemManager, address: Address): Promise<void> {
  if (!manager.maskAtArrayLevel || !isRepeatingAt(manager, address)) return;
  const slots = slotsWithoutPlainValue(manager, address);
  if (slots.some(({ state }) => !pendingFetches.has(state))) {
    const fetched = fetchPlainValues(manager, address, slots).finally(() => {
      for (const { state } of slots) pendingFetches.delete(state);
    });
    for (const { state } of slots) pendingFetches.set(state, fetched);
  }
  // Also for an entry that was typed over meanwhile: once it is hidden again, it would take the old plain value.
  await Promise.all(getSlots(manager, address).map(({ state }) => pendingFetches.get(state)));
}

/** Each slot keeps its position of now, also when entries are added or removed before the answer comes. */
async function fetchPlainValues(manager: ItemManager, address: Address, slots: Slot[]): Promise<void> {
  const { value } = await ask(manager, address, manager.unmaskDataCallback, readValue(manager, address));
  for (const slot of slots) {
    if (slot.state.masked && Array.isArray(value)) slot.state.unmaskedValue = pick(value, slot);
  }
}

/** Calls a hook with the plain value. It isn't called while a hidden form would have to stand in for one. */
async function askToHide(manager: ItemManager, address: Address, hook?: MaskHook): Promise<MaskAnswer> {
  if (!hook) return {};
  const isUnchanged = watch(manager, address);
  await setUnmaskedValueForRepeatMetadata(manager, address);
  if (!isUnchanged() || slotsWithoutPlainValue(manager, address).length > 0) return {};
  return ask(manager, address, hook, withPlainEntries(manager, address, readValue(manager, address)));
}

/** A list with the fetched plain values in the place of its hidden entries. Other values come back as they are. */
export function withPlainEntries(manager: ItemManager, address: Address, value: unknown): unknown {
  const states = readMaskState(manager, address);
  if (!Array.isArray(value) || !Array.isArray(states)) return value;
  return value.map((entry, index) =>
    states[index]?.masked ? (states[index].unmaskedValue ?? entry) : entry,
  );
}

async function ask(
  manager: ItemManager,
  address: Address,
  hook: MaskHook | undefined,
  whole: unknown,
): Promise<MaskAnswer> {
  const { itemId, propertyPath, rowIndex } = address;
  const index = ownEntry(manager, address);
  const pattern = getPropertySchema(manager, propertyPath, itemId)?.qvFormat?.maskPattern;
  const value = deepCopy(pick(whole, { index })) ?? "";
  return (await hook?.(propertyPath, value, pattern, itemId, rowIndex, index)) ?? {};
}

function hide(manager: ItemManager, address: Address, answer: unknown): void {
  const slots = getSlots(manager, address);
  write(manager, address, slots, (slot) => pickAnswer(manager, address, answer, slot));
  markAsHidden(slots);
}

function markAsHidden(slots: Slot[]): void {
  for (const { state } of slots) {
    state.masked = true;
    delete state.maskedValue;
    delete state.unmaskedValue;
  }
}

function write(
  manager: ItemManager,
  address: Address,
  slots: Slot[],
  valueFor: (slot: Slot) => unknown,
): void {
  const current = readValue(manager, address);
  const [first] = slots;
  if (!first) return;
  if (first.index === undefined) storeValue(manager, address, valueFor(first));
  else if (Array.isArray(current)) {
    const values = new Map(slots.map((slot) => [slot.index, valueFor(slot)]));
    const list = current.map((entry, index) => (values.has(index) ? values.get(index) : entry));
    storeValue(manager, address, list);
  }
}

function slotsWithoutPlainValue(manager: ItemManager, address: Address): Slot[] {
  const value = readValue(manager, address);
  return getSlots(manager, address).filter(
    (slot) => slot.state.masked && slot.state.unmaskedValue === undefined && !isEmptyValue(pick(value, slot)),
  );
}

/** Gives a test that holds as long as the addressed value stays what it is now. */
function watch(manager: ItemManager, address: Address): () => boolean {
  const model = manager.models[address.itemId];
  const read = () => pick(readValue(manager, address), { index: ownEntry(manager, address) });
  const before = read();
  return () => manager.models[address.itemId] === model && !valuesAreDifferent(before, read());
}

/** The entry that hooks deal with by itself, if any. */
const ownEntry = (manager: ItemManager, address: Address): number | undefined =>
  isMaskedPerEntry(manager, address) ? address.repeatIndex : undefined;

const pick = (value: unknown, { index }: Pick<Slot, "index">): unknown =>
  index === undefined ? value : readList(value)[index];

const pickAnswer = (manager: ItemManager, address: Address, answer: unknown, slot: Slot): unknown =>
  ownEntry(manager, address) === undefined ? pick(answer, slot) : answer;
