/** Answers the requests of the controls. */
import { deepCopy } from "#forms/definition";
import {
  DELETE_ACTION,
  lastSegment,
  MISSING_ITEM,
  type RequestData,
  type ResponseData,
  type RuntimeRequest,
  type RuntimeResponse,
  UI_RUNTIME,
  type ValueAnswer,
} from "#forms/protocol";
import { change } from "../changes/commits.ts";
import { getOptions } from "../changes/options.ts";
import { getProp } from "../changes/relations.ts";
import { addRow, deleteAction, getRows, swapRows } from "../changes/rows.ts";
import { executeUIRules } from "../changes/rules.ts";
import type { FormState } from "../form-state.ts";
import { messageHandlingForMasking, repeatingEntryChanged } from "../masking/masking.ts";
import { getSchemaDefinitonByPropertyPath, getSchemaValue } from "../schemas/schemas.ts";
import { updateSchema } from "../validation/conditional-schemas.ts";
import { getErrors, hasErrorsBlockingMask } from "../validation/errors.ts";
import { formatDisplayValue, getDefaultPlaceholder } from "../values/formats.ts";
import { getMaskedState, isMaskedProperty, isRepeatingAt } from "../values/mask-state.ts";
import { addressOf, getValue } from "../values/values.ts";

/** A request that isn't meant for this item manager gets no answer. */
export async function receivedMessageFromRuntime(
  state: FormState,
  request: RuntimeRequest,
): Promise<RuntimeResponse | undefined> {
  const { source, target, transactionId, itemId } = request;
  if (source !== UI_RUNTIME || target !== state.dataSource) return undefined;
  // A request that is addressed here but has no data or no item id also ends without a response,
  // not with an empty one.
  if (request.request !== true || !request.data || !itemId) return undefined;
  const response: RuntimeResponse = { transactionId, target: UI_RUNTIME, source: target, response: true };
  const data = await runtimeMessageHandler(state, request);
  // A handled request without a result still gets its response, just without `data`, so the
  // control that waits for the transaction is released.
  if (data) response.data = data;
  // The flag must be exactly `false`: a request that leaves `isRebind` out gets its value but no
  // rule results.
  if (data?.action === "setValue" && request.data.isRebind === false)
    response.ruleResults = executeUIRules(state, request, itemId);
  return response;
}

async function runtimeMessageHandler(
  state: FormState,
  request: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const { data, itemId } = request;
  const path = data.propertyPath ?? "";
  const definition = () => getSchemaDefinitonByPropertyPath(state, path, itemId);
  // Tells the host of an unsaved change and passes the answer through. A promise from the callback
  // is not awaited, so the answer doesn't wait for the host.
  const changed = (answer?: ResponseData) => {
    void state.unsavedChangesCallback?.(path, request.id, data.value);
    return answer;
  };

  switch (kindOf(data)) {
    case "change": {
      if (!path) return undefined;
      const answer = await change(state, request);
      // Has to follow the commit, because the conditional clauses are judged by the values the
      // model holds by then.
      await updateSchema(state, request, itemId);
      return changed(answer);
    }
    case "input":
      // Input only notifies the host; this branch stores nothing, which is left to "change".
      return changed();
    case "getProp":
      return messageHandlingForGetProp(state, request);
    case "getValue":
      // The copy keeps the receiver from altering the model through the answer.
      return { action: "setValueForPropertyPath", value: deepCopy(getValue(state, path, {}, itemId)) };
    case "openPopup":
      // `void` drops the hook's result but the await stays, so the response is sent only after the
      // hook has finished.
      return void (await state.addRowToManyInterceptor());
    case "afterPressCallback":
      return void (await state.afterPressCallback?.(data.name, data.tagName));
    case "action-clicked":
      return void (await state.executeActionInterceptor?.(data));
    case "change-grid-row-position":
      return changed(await swapRows(state, request));
    case "addRow":
    case "addConstraintRowComponent":
      return changed(await addRow(state, request));
    case "getRows":
      return getRows(state, request);
    case "openDrop":
      return { action: "setOptions", ...(path ? await getOptions(state, request) : { options: [] }) };
    case "deleteRow": {
      const answer = await deleteAction(state, request);
      // Without an answer from the deletion the host is not told of a change, whereas moving or
      // adding a row is reported whatever the answer.
      return answer && changed(answer);
    }
    case "getDefaultPlaceholder": {
      const value = getDefaultPlaceholder(data.locale ?? state.locale, definition());
      return { action: "setDefaultPlaceholder", value };
    }
    case "formatDisplayValue": {
      if (!data.data) return undefined;
      const { value, dataType, locale, systemConfig } = data.data;
      const text = formatDisplayValue(value, dataType, locale, definition(), systemConfig);
      return { action: "setFormattedValue", value: text };
    }
    case "getSchemaValue":
      return { action: "setSchemaValue", value: getSchemaValue(state, path, data.schemaPath, itemId) };
    case "repeatingEntryAdded":
    case "repeatingEntryRemoved":
      return repeatingEntryChanged(state, request);
    case "masking":
      return messageHandlingForMasking(state, request);
  }
  return undefined;
}

/** Requests for data are told by their `type` and need a path; all others by their `event`. */
function kindOf({ event, type, propertyPath, openPopup }: RequestData): string | undefined {
  // These events win over `type`: "tab-changed" with type "getProp" stays "tab-changed", matches
  // no case in the handler and so yields no data.
  if (event === "change" || event === "input" || event === "tab-changed") return event;
  if (type === "getProp" || type === "getValue" || type === "getRows" || type === "masking")
    return propertyPath ? type : undefined;
  // Other events pass under their own name. A click counts only if it opens a popup, which is
  // tested first, or if its path ends in the delete action.
  if (event !== "click") return event;
  if (openPopup) return "openPopup";
  return lastSegment(propertyPath) === DELETE_ACTION ? "deleteRow" : undefined;
}

/**
 * Gathers what a control needs to show its value: options if asked for, a copy of the value, the
 * mask state and the errors of its own entry.
 */
async function messageHandlingForGetProp(state: FormState, request: RuntimeRequest): Promise<ValueAnswer> {
  const { data, itemId } = request;
  const address = addressOf(data.propertyPath, data, itemId);
  // Options can take long; the value is read after them, so that it is the current one.
  const options = data.withOptions === true ? await getOptions(state, request) : undefined;
  const value = deepCopy(await getProp(state, address));
  // The spread comes last, so fetched options replace the empty default; without them it adds
  // nothing.
  const answer: ValueAnswer = { action: "setValue", value, options: "", isMaskedProperty: false, ...options };

  const isRepeating = isRepeatingAt(state, address);
  if (isMaskedProperty(state, data.propertyPath, itemId)) {
    // A list that is masked as one has its mask button on the first entry.
    answer.isMaskedProperty = !isRepeating || !state.maskAtArrayLevel || data.repeatIndex === 0;
    // Set even where the mask button is withheld: with `maskAtArrayLevel`, the entry at index 1
    // gets `isMaskedProperty` false but still learns its masked state.
    answer.isInMaskedState = getMaskedState(state, address);
  }
  // The marker itself is not sent. The control gets a readable text and an error made here, and
  // the errors kept in the state are not consulted.
  if (value === MISSING_ITEM) {
    const message = "must point to an existing model";
    const errors = {
      errorCollection: [message],
      causes: [{ message, keyword: "qvReferences", params: {} }],
    };
    return { ...answer, value: "Invalid selection", errors };
  }
  const errors = getErrors(state, address);
  // An absent index counts as "" on both sides, so an error of the whole value matches only a
  // request without an index, and an error at index 0 only a request for entry 0.
  const own = errors.find(({ repeatIndex = "" }) => repeatIndex === (data.repeatIndex ?? ""));
  if (own) {
    const { errorCollection, causes, repeatIndex } = own;
    answer.errors = { errorCollection: [...errorCollection], causes, repeatIndex };
  }
  // A repeating value asked for as a whole, without an index, never gets this flag; its entries
  // do, index 0 included. The test receives all errors of the address, not just the one picked
  // above.
  if ((!isRepeating || data.repeatIndex !== undefined) && hasErrorsBlockingMask(state, address, errors))
    answer.disableMasking = true;
  return answer;
}
