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
import { change } from "./commits.ts";
import { updateSchema } from "./conditional-schemas.ts";
import { getErrors, hasErrorsBlockingMask } from "./errors.ts";
import { formatDisplayValue, getDefaultPlaceholder } from "./formats.ts";
import type { ItemManager } from "./item-manager.ts";
import { getMaskedState, isMaskedProperty, isRepeatingAt } from "./mask-state.ts";
import { messageHandlingForMasking, repeatingEntryChanged } from "./masking.ts";
import { getOptions } from "./options.ts";
import { getProp } from "./relations.ts";
import { addRow, deleteAction, getRows, swapRows } from "./rows.ts";
import { executeUIRules } from "./rules.ts";
import { getSchemaDefinitonByPropertyPath, getSchemaValue } from "./schemas.ts";
import { addressOf, getValue } from "./values.ts";

/** A request that isn't meant for this item manager gets no answer. */
export async function receivedMessageFromRuntime(
  manager: ItemManager,
  request: RuntimeRequest,
): Promise<RuntimeResponse | undefined> {
  const { source, target, transactionId, itemId } = request;
  if (source !== UI_RUNTIME || target !== manager.dataSource) return undefined;
  // The handlers use the item id and the data without checking them again, so an incomplete
  // request has to stop here.
  if (request.request !== true || !request.data || !itemId) return undefined;
  // The transaction id is copied so that the sender can match the answer to its request, and
  // source and target change places.
  const response: RuntimeResponse = { transactionId, target: UI_RUNTIME, source: target, response: true };
  // A kind that yields no data, such as "input", still gets a response, just without `data`.
  const data = await runtimeMessageHandler(manager, request);
  if (data) response.data = data;
  // Rules run here only if `isRebind` is exactly false. A request that leaves it out runs none,
  // and neither does one for a rebind.
  if (data?.action === "setValue" && request.data.isRebind === false)
    response.ruleResults = executeUIRules(manager, request, itemId);
  return response;
}

async function runtimeMessageHandler(
  manager: ItemManager,
  request: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const { data, itemId } = request;
  const path = data.propertyPath ?? "";
  // A function, so that the schema is searched only in the cases that need the definition.
  const definition = () => getSchemaDefinitonByPropertyPath(manager, path, itemId);
  // The host is told but not waited for. Callers pass an awaited answer, so the work is done by
  // the time the host hears of it.
  const changed = (answer?: ResponseData) => {
    void manager.unsavedChangesCallback?.(path, request.id, data.value);
    return answer;
  };

  switch (kindOf(data)) {
    case "change": {
      if (!path) return undefined;
      const answer = await change(manager, request);
      // Conditional clauses depend on values, so they are evaluated after the change is made and
      // before the control gets its answer.
      await updateSchema(manager, request, itemId);
      return changed(answer);
    }
    case "input":
      // Typing only reports the unsaved value. This case doesn't store it in the model; "change"
      // does that.
      return changed();
    case "getProp":
      return messageHandlingForGetProp(manager, request);
    case "getValue":
      // The copy keeps the receiver from altering the model through the answer. The row context is
      // empty, so the path is read without choosing a grid row.
      return { action: "setValueForPropertyPath", value: deepCopy(getValue(manager, path, {}, itemId)) };
    case "openPopup":
      // `void` drops the host's result, but the response still waits until the host is done.
      return void (await manager.addRowToManyInterceptor());
    case "afterPressCallback":
      return void (await manager.afterPressCallback?.(data.name, data.tagName));
    case "action-clicked":
      return void (await manager.executeActionInterceptor?.(data));
    case "change-grid-row-position":
      return changed(await swapRows(manager, request));
    case "addRow":
    case "addConstraintRowComponent":
      return changed(await addRow(manager, request));
    case "getRows":
      return getRows(manager, request);
    case "openDrop":
      // Without a path the drop-down gets an empty list instead of no answer.
      return { action: "setOptions", ...(path ? await getOptions(manager, request) : { options: [] }) };
    case "deleteRow": {
      const answer = await deleteAction(manager, request);
      // A refused deletion has no answer, so no unsaved change is reported for it.
      return answer && changed(answer);
    }
    case "getDefaultPlaceholder": {
      const value = getDefaultPlaceholder(data.locale ?? manager.locale, definition());
      return { action: "setDefaultPlaceholder", value };
    }
    case "formatDisplayValue": {
      if (!data.data) return undefined;
      const { value, dataType, locale, systemConfig } = data.data;
      const text = formatDisplayValue(value, dataType, locale, definition(), systemConfig);
      return { action: "setFormattedValue", value: text };
    }
    case "getSchemaValue":
      return { action: "setSchemaValue", value: getSchemaValue(manager, path, data.schemaPath, itemId) };
    case "repeatingEntryAdded":
    case "repeatingEntryRemoved":
      return repeatingEntryChanged(manager, request);
    case "masking":
      return messageHandlingForMasking(manager, request);
  }
  return undefined;
}

/** Requests for data are told by their `type` and need a path; all others by their `event`. */
function kindOf({ event, type, propertyPath, openPopup }: RequestData): string | undefined {
  // These events win over `type`: a request with the event "change" and the type "getProp" is a
  // change.
  if (event === "change" || event === "input" || event === "tab-changed") return event;
  // Without a path such a request has no kind at all; it doesn't fall through to its event.
  if (type === "getProp" || type === "getValue" || type === "getRows" || type === "masking")
    return propertyPath ? type : undefined;
  if (event !== "click") return event;
  if (openPopup) return "openPopup";
  // A delete button is known by the last segment of its path. Other clicks get a response without
  // data.
  return lastSegment(propertyPath) === DELETE_ACTION ? "deleteRow" : undefined;
}

async function messageHandlingForGetProp(
  manager: ItemManager,
  request: RuntimeRequest,
): Promise<ValueAnswer> {
  const { data, itemId } = request;
  const address = addressOf(data.propertyPath, data, itemId);
  // Options can take long; the value is read after them, so that it is the current one.
  const options = data.withOptions === true ? await getOptions(manager, request) : undefined;
  const value = deepCopy(await getProp(manager, address));
  // The spread comes last, so loaded options replace the "" and may add `isDictionary`. If none
  // were asked for, it adds nothing.
  const answer: ValueAnswer = { action: "setValue", value, options: "", isMaskedProperty: false, ...options };

  const isRepeating = isRepeatingAt(manager, address);
  if (isMaskedProperty(manager, data.propertyPath, itemId)) {
    // A list that is masked as one has its mask button on the first entry.
    answer.isMaskedProperty = !isRepeating || !manager.maskAtArrayLevel || data.repeatIndex === 0;
    // The state is set for every entry of a masked list, also for those that show no mask button.
    answer.isInMaskedState = getMaskedState(manager, address);
  }
  // A dangling reference is answered at once with its own error, and stored errors aren't looked
  // up. The masking members set above are kept.
  if (value === MISSING_ITEM) {
    const errors = { errorCollection: ["must point to an existing model"] };
    return { ...answer, value: "Invalid selection", errors };
  }
  const errors = getErrors(manager, address);
  // An absent index counts as "" on both sides. A request for entry 2 gets only the error of entry
  // 2, and one for the whole list only an error without an index.
  const own = errors.find(({ repeatIndex = "" }) => repeatIndex === (data.repeatIndex ?? ""));
  // The collection is copied, so that changes to the answer don't reach the manager's errors.
  if (own) answer.errors = { errorCollection: [...own.errorCollection], repeatIndex: own.repeatIndex };
  // For a repeating property this is decided entry by entry; a request for the whole list never
  // sets it.
  if ((!isRepeating || data.repeatIndex !== undefined) && hasErrorsBlockingMask(manager, address, errors))
    answer.disableMasking = true;
  return answer;
}
