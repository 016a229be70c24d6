import { isRecord, type JsonRecord } from "#base/json";
import type { AppConfig } from "./app-config.ts";

const kind = (value: unknown) => {
  if (Array.isArray(value)) return "a list";
  return isRecord(value) ? "a group of keys" : "a single value";
};

interface ItemRule {
  description: string;
  accepts(item: unknown): boolean;
}

const text: ItemRule = { description: "a text", accepts: (item) => typeof item === "string" };
const flatGroup: ItemRule = {
  description: "a group of single values",
  accepts: (item) => isRecord(item) && Object.values(item).every((value) => kind(value) === kind("")),
};

/** What the lists of the configuration hold, by their key. */
const itemRules = new Map([
  ["tabs", flatGroup],
  ["custom_actions", flatGroup],
  ["widget_events", flatGroup],
  ["context_menu", text],
  ["viewer_script_integrity", text],
  ["signature_script_integrity", text],
  ["bir_script_integrity", text],
]);

/**
 * The document, completed with what the base has and the document lacks. Its own keys keep their values and order.
 * A value of the wrong kind, such as a text in place of a list, is replaced by the base's; such a list item is dropped.
 */
export const mergeConfig = (document: unknown, base: AppConfig): AppConfig =>
  complete(document, base) as AppConfig;

/** A document without a library entry is no configuration, whatever else it may be. */
export const isConfiguration = (document: unknown): boolean =>
  isRecord(document) && isRecord(document.library);

/** The values that a merge ignores, as messages for the developer. */
export function findInvalidValues(document: unknown, base: unknown, path: string[] = []): string[] {
  const name = path.join(".") || "The document";
  if (kind(document) !== kind(base)) return [`${name} must be ${kind(base)}`];
  const rule = itemRules.get(path.at(-1) ?? "");
  if (rule && Array.isArray(document)) {
    return document.every(rule.accepts) ? [] : [`Each entry of ${name} must be ${rule.description}`];
  }
  if (!isRecord(document) || !isRecord(base)) return [];
  return Object.keys(document)
    .filter((key) => Object.hasOwn(base, key))
    .flatMap((key) => findInvalidValues(document[key], base[key], [...path, key]));
}

function complete(value: unknown, base: unknown, name = ""): unknown {
  if (kind(value) !== kind(base)) return base;
  const rule = itemRules.get(name);
  if (rule && Array.isArray(value)) {
    const items = value.filter(rule.accepts);
    return name === "tabs" ? completeTabs(items, base as JsonRecord[]) : items;
  }
  if (!isRecord(value) || !isRecord(base)) return value;
  const merged = Object.entries(value).map(([key, own]) => [
    key,
    Object.hasOwn(base, key) ? complete(own, base[key], key) : own,
  ]);
  const missing = Object.entries(base).filter(([key]) => !Object.hasOwn(value, key));
  return Object.fromEntries([...merged, ...missing]);
}

/** Tabs are matched by name, so that a document may order them its own way. */
function completeTabs(own: JsonRecord[], base: JsonRecord[]): unknown[] {
  const merged = own.map((tab) => complete(tab, base.find(({ name }) => name === tab.name) ?? tab));
  return [...merged, ...base.filter(({ name }) => own.every((tab) => tab.name !== name))];
}
