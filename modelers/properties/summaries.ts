/*
 * Turns stored property values into the short texts of the panel, looked up by property type. Most
 * entries first parse the value with the reader of their own editor, and fall back to
 * `displayValue` if that yields nothing. Lists and model references get their entries from tables,
 * and a variant with lifecycle listeners replaces two of the list entries, which is why those are
 * spread later.
 */
import { readRecord, readText, storedValue } from "#base/json";
import { writeProperties } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { countGrants, readLists } from "#modelers/access-lists";
import type { EditorVariant, PropertyEditor } from "#modelers/frame";
import { displayValue, formatCount } from "#modelers/values";
import * as participants from "./assignment/participants.ts";
import * as dueDate from "./due-date/due-date-value.ts";
import { readCondition, readFlowOrder } from "./flows/flow-values.ts";
import { listValue } from "./lists/list-value.ts";
import { readReference, referencedModels } from "./references/reference-value.ts";
import { isConfigured, readDocument } from "./service-tasks/signature-document.ts";
import { hasValue } from "./service-tasks/stored-record.ts";
import { valuesOf } from "./service-tasks/task-values.ts";
import { planItemList, storedLists } from "./stored-lists.ts";
import { readTaskNature } from "./task-nature/task-nature-value.ts";

type Summary = Pick<PropertyEditor, "display" | "hasSecrets">;

/**
 * The number of characters of a condition that are shown.
 */
const expressionLength = 20;

/** What the panel shows of the values that a popup edits, by type. `popups.ts` has the popups. */
export const summaries = (variant: EditorVariant): Readonly<Record<string, Summary>> => ({
  ...listSummaries,
  ...(variant.lifecycleListeners && {
    "execution-listeners": planItemListeners,
    "plan-item-lifecycle-listeners": planItemListeners,
  }),
  ...referenceSummaries,
  assignment: {
    display(value, { shape }) {
      const participation = participants.readParticipation(value, writeProperties(shape));
      return participation ? participants.summarize(participation, variant.subject) : displayValue(value);
    },
  },
  duedate: {
    display(value) {
      const draft = dueDate.readDueDate(value);
      return draft ? dueDate.summarize(draft) : displayValue(value);
    },
  },
  tasknature: {
    display(value) {
      const nature = readTaskNature(value);
      // A readable value without a delivery type still gets a text; only an unreadable one goes to
      // `displayValue`.
      return nature ? textOf(nature.deliveryType) || "No task nature" : displayValue(value);
    },
  },
  "sequenceflow-order": {
    display(value) {
      const ids = readFlowOrder(value);
      if (!ids) return displayValue(value);
      // An order that was read but has no ids counts as not set.
      return ids.length > 0 ? "Order set" : undefined;
    },
  },
  "condition-expression": {
    display(value) {
      const condition = readCondition(value);
      // Conditions of the type "variables" have no single text to cut, so they are left to
      // `displayValue`.
      if (!condition || condition.type === "variables") return displayValue(value);
      // The cut adds no ellipsis: "${amount > 1000 && approved}" becomes "${amount > 1000 && a".
      // An empty text becomes undefined.
      return readText(condition.staticValue).slice(0, expressionLength) || undefined;
    },
  },
  "acl-permissions": {
    display(value) {
      const lists = readLists(value);
      if (!lists) return displayValue(value);
      const count = countGrants(lists);
      return count > 0 ? formatCount(count, "grant") : undefined;
    },
  },
  "oauth2-details": credentials,
  "async-callback-details": credentials,
  "task-permissions": { display: (value) => (hasValue(value) ? "Configured" : undefined) },
  "signature-signers-configuration": {
    hasSecrets: true,
    display: (value) => (hasValue(value) ? "Configured" : "Not configured"),
  },
  "signature-document-configuration": {
    // This depends on more than the value itself: the document is read together with other values
    // of the shape.
    display: (value, { shape }) =>
      isConfigured(readDocument(value, valuesOf(shape))) ? "Configured" : "Not configured",
  },
});

/**
 * This and the constants below are read only when `summaries` is called, so they can stand after
 * it. Calling it while this module is still loading would throw a ReferenceError.
 */
const credentials: Summary = {
  hasSecrets: true,
  display: (value) => (hasValue(value) ? "Configured" : undefined),
};

const listSummaries: Readonly<Record<string, Summary>> = Object.fromEntries(
  Object.entries(storedLists).map(([type, rules]) => [type, { display: listValue(rules).display }]),
);

/**
 * Serves both listener types. The rows in the value, not the property's type, decide which list's
 * display is used, so a value with only execution listeners is summarized as those under either
 * type.
 */
const planItemListeners: Summary = {
  display: (value, entry) => listSummaries[planItemList(value)]?.display?.(value, entry),
};

const referenceSummaries: Readonly<Record<string, Summary>> = Object.fromEntries(
  Object.entries(referencedModels).map(([type, noun]) => [
    type,
    {
      display(value) {
        // `readReference` serves only as the check that the value is readable; the name and id are
        // then taken from the stored record, the name first.
        if (readReference(value) === undefined) return displayValue(value);
        const { id, name } = readRecord(storedValue(value));
        return readText(name) || readText(id) || `No ${noun} selected`;
      },
    } satisfies Summary,
  ]),
);
