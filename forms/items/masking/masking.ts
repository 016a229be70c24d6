/**
 * Hiding and showing values through the host's hooks. A hook may take long, so its answer is applied only
 * if the value is still the one that it was given.
 */
import { readList } from "#base/json";
import { deepCopy } from "#forms/definition";
import type { ResponseData, RuntimeRequest } from "#forms/protocol";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { MaskAnswer, MaskHook } from "../hooks.ts";
import type { Address, MaskEntry } from "../records.ts";
import { getPropertySchema } from "../schemas/schemas.ts";
import { hasErrorsBlockingMask, sendErrorsToUIRuntime } from "../validation/errors.ts";
import { validate } from "../validation/validation.ts";
import { isEmptyValue } from "../values/formats.ts";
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
} from "../values/mask-state.ts";
import { addressOf, readValue, storeValue, valuesAreDifferent } from "../values/values.ts";

/** The hidden entries whose plain value has been asked for. */
const pendingFetches = new WeakMap<MaskEntry, Promise<void>>();

export async function messageHandlingForMasking(
  state: FormState,
  { data, itemId }: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const address = addressOf(data.propertyPath, data, itemId);
  if (data.event === "getMaskedState")
    return { action: "setMaskedState", value: getMaskedState(state, address) };
  if (!isMaskedProperty(state, data.propertyPath, itemId)) return undefined;
  if (data.event === "maskValue") await maskValue(state, address);
  if (data.event === "unmaskValue") await unmaskValue(state, address);
  if (data.event === "autoMask") await autoMask(state, address);
  if (data.event === "startTypingOverMaskedValue") await setUnmaskedValueForRepeatMetadata(state, address);
  return undefined;
}

/** Keeps the masking state aligned with a repeater's entries, and tells the client. */
export async function repeatingEntryChanged(
  state: FormState,
  { data, itemId }: RuntimeRequest,
): Promise<undefined> {
  const { event, propertyPath, rowIndex, controlIndex = 0 } = data;
  const list = { itemId, propertyPath, rowIndex };
  if (isMaskedProperty(state, propertyPath, itemId)) {
    // The repeater commits the list that it had before this request, so the answer must not wait for a hook.
    // After a failure, that commit asks again.
    setUnmaskedValueForRepeatMetadata(state, list).catch(() => {});
    const masked = !state.maskAtArrayLevel || getMaskedState(state, { ...list, repeatIndex: 0 });
    const { metadataManager } = state;
    rememberStateBeforeSplice(state, list);
    if (event === "repeatingEntryAdded")
      metadataManager.addMetadataForRepeatingEntry(propertyPath, list, itemId, controlIndex, { masked });
    else metadataManager.clearMetadataForRepeatingEntry(propertyPath, list, itemId, controlIndex);
  }
  await state.postMessageToClient({ type: event, ...list, repeatIndex: controlIndex }, "*");
}

/** After a masked property was committed: a valid value is hidden, an invalid one stays shown with its errors. */
export async function settleMaskedChange(state: FormState, address: Address): Promise<void> {
  const { repeatIndex } = address;
  const isUnchanged = watch(state, address);
  const errors = await validate(state, address, { errors: "return" });
  if (!isUnchanged()) return;
  const isOnlySplice = isMaskedPerEntry(state, address) && repeatIndex === undefined;
  if (!isOnlySplice && !hasErrorsBlockingMask(state, address, errors)) {
    const answer = await askToHide(state, address, state.onMaskedFieldChangeCallback);
    if (!isUnchanged()) return;
    if (answer.isMasked && answer.value !== undefined) hide(state, address, answer.value);
  }
  const isSettled = watch(state, address);
  await rebind(state, address, { disableMasking: false });
  if (isSettled()) await sendErrorsToUIRuntime(state, address, errors);
}

/** Hides revealed values again with their kept hidden forms, without a hook. Tells whether there were any. */
export function restoreHiddenForms(state: FormState, address: Address): boolean {
  if (!readMaskState(state, address)) return false;
  const revealed = getSlots(state, address).filter(({ mask, index }) => {
    if (mask.masked || mask.maskedValue === undefined) return false;
    return index === undefined || !hasErrorsBlockingMask(state, { ...address, repeatIndex: index });
  });
  write(state, address, revealed, ({ mask }) => mask.maskedValue);
  markAsHidden(revealed);
  // A hidden value has no errors. One that stayed would disable the button that shows the value again.
  if (revealed.length > 0)
    state.errors = state.errors.filter((error) => !isErrorForMaskedEntry(state, error));
  return revealed.length > 0;
}

async function maskValue(state: FormState, address: Address): Promise<void> {
  if (getSlots(state, address).every(({ mask }) => mask.masked)) return;
  const isUnchanged = watch(state, address);
  const answer = await askToHide(state, address, state.maskDataCallback);
  if (!isUnchanged() || (answer.value === undefined && answer.error)) return;
  if (answer.value !== undefined) hide(state, address, answer.value);
  await rebind(state, address);
  if (isMaskedPerEntry(state, address)) await validate(state, address);
}

async function unmaskValue(state: FormState, address: Address): Promise<void> {
  // In a list, an entry that the user has typed meanwhile keeps its value.
  const hiddenSlots = () => getSlots(state, address).filter(({ mask }) => mask.masked);
  if (hiddenSlots().length === 0) return;
  const isUnchanged = watch(state, address);
  const answer = await ask(state, address, state.unmaskDataCallback, readValue(state, address));
  if (!isUnchanged() || (answer.value === undefined && answer.error)) return;
  if (answer.value !== undefined) {
    const slots = hiddenSlots();
    const hiddenForms = readValue(state, address);
    for (const slot of slots)
      Object.assign(slot.mask, { masked: false, maskedValue: pick(hiddenForms, slot) });
    // A value that was fetched earlier has moved with its entry; the host may not know the new order yet.
    write(
      state,
      address,
      slots,
      (slot) => slot.mask.unmaskedValue ?? pickAnswer(state, address, answer.value, slot),
    );
  }
  await rebind(state, address);
  await validate(state, address);
}

async function autoMask(state: FormState, address: Address): Promise<void> {
  if (!restoreHiddenForms(state, address)) return;
  await rebind(state, address);
  if (isMaskedPerEntry(state, address)) await validate(state, address);
}

/** Fetches the plain values of a list that is hidden as one, since its hooks always get the whole plain list. */
async function setUnmaskedValueForRepeatMetadata(state: FormState, address: Address): Promise<void> {
  if (!state.maskAtArrayLevel || !isRepeatingAt(state, address)) return;
  const slots = slotsWithoutPlainValue(state, address);
  if (slots.some(({ mask }) => !pendingFetches.has(mask))) {
    const fetched = fetchPlainValues(state, address, slots).finally(() => {
      for (const { mask } of slots) pendingFetches.delete(mask);
    });
    for (const { mask } of slots) pendingFetches.set(mask, fetched);
  }
  // Also for an entry that was typed over meanwhile: once it is hidden again, it would take the old plain value.
  await Promise.all(getSlots(state, address).map(({ mask }) => pendingFetches.get(mask)));
}

/** Each slot keeps its position of now, also when entries are added or removed before the answer comes. */
async function fetchPlainValues(state: FormState, address: Address, slots: Slot[]): Promise<void> {
  const { value } = await ask(state, address, state.unmaskDataCallback, readValue(state, address));
  for (const slot of slots) {
    if (slot.mask.masked && Array.isArray(value)) slot.mask.unmaskedValue = pick(value, slot);
  }
}

/** Calls a hook with the plain value. It isn't called while a hidden form would have to stand in for one. */
async function askToHide(state: FormState, address: Address, hook?: MaskHook): Promise<MaskAnswer> {
  if (!hook) return {};
  const isUnchanged = watch(state, address);
  await setUnmaskedValueForRepeatMetadata(state, address);
  if (!isUnchanged() || slotsWithoutPlainValue(state, address).length > 0) return {};
  return ask(state, address, hook, withPlainEntries(state, address, readValue(state, address)));
}

/** A list with the fetched plain values in the place of its hidden entries. Other values come back as they are. */
export function withPlainEntries(state: FormState, address: Address, value: unknown): unknown {
  const states = readMaskState(state, address);
  if (!Array.isArray(value) || !Array.isArray(states)) return value;
  return value.map((entry, index) =>
    states[index]?.masked ? (states[index].unmaskedValue ?? entry) : entry,
  );
}

async function ask(
  state: FormState,
  address: Address,
  hook: MaskHook | undefined,
  whole: unknown,
): Promise<MaskAnswer> {
  const { itemId, propertyPath, rowIndex } = address;
  const index = ownEntry(state, address);
  const pattern = getPropertySchema(state, propertyPath, itemId)?.qvFormat?.maskPattern;
  const value = deepCopy(pick(whole, { index })) ?? "";
  return (await hook?.(propertyPath, value, pattern, itemId, rowIndex, index)) ?? {};
}

function hide(state: FormState, address: Address, answer: unknown): void {
  const slots = getSlots(state, address);
  write(state, address, slots, (slot) => pickAnswer(state, address, answer, slot));
  markAsHidden(slots);
}

function markAsHidden(slots: Slot[]): void {
  for (const { mask } of slots) {
    mask.masked = true;
    delete mask.maskedValue;
    delete mask.unmaskedValue;
  }
}

function write(state: FormState, address: Address, slots: Slot[], valueFor: (slot: Slot) => unknown): void {
  const current = readValue(state, address);
  const [first] = slots;
  if (!first) return;
  if (first.index === undefined) storeValue(state, address, valueFor(first));
  else if (Array.isArray(current)) {
    const values = new Map(slots.map((slot) => [slot.index, valueFor(slot)]));
    const list = current.map((entry, index) => (values.has(index) ? values.get(index) : entry));
    storeValue(state, address, list);
  }
}

function slotsWithoutPlainValue(state: FormState, address: Address): Slot[] {
  const value = readValue(state, address);
  return getSlots(state, address).filter(
    (slot) => slot.mask.masked && slot.mask.unmaskedValue === undefined && !isEmptyValue(pick(value, slot)),
  );
}

/** Gives a test that holds as long as the addressed value stays what it is now. */
function watch(state: FormState, address: Address): () => boolean {
  const model = state.models[address.itemId];
  const read = () => pick(readValue(state, address), { index: ownEntry(state, address) });
  const before = read();
  return () => state.models[address.itemId] === model && !valuesAreDifferent(before, read());
}

/** The entry that hooks deal with by itself, if any. */
const ownEntry = (state: FormState, address: Address): number | undefined =>
  isMaskedPerEntry(state, address) ? address.repeatIndex : undefined;

const pick = (value: unknown, { index }: Pick<Slot, "index">): unknown =>
  index === undefined ? value : readList(value)[index];

const pickAnswer = (state: FormState, address: Address, answer: unknown, slot: Slot): unknown =>
  ownEntry(state, address) === undefined ? pick(answer, slot) : answer;
