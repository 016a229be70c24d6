import { isRecord, type JsonRecord, readRecord } from "#base/json";
import type { AppConfig } from "./app-config.ts";

const isSingle = (value: unknown): boolean => typeof value !== "object" || value === null;

const isNumeric = (value: unknown): boolean =>
  typeof value === "number" || (typeof value === "string" && value.trim() !== "" && !Number.isNaN(+value));

const kind = (value: unknown): string => {
  if (Array.isArray(value)) return "a list";
  if (isRecord(value)) return "a group of keys";
  const kinds: Record<string, string> = { boolean: "true or false", number: "a number", string: "a text" };
  return kinds[typeof value] ?? "a single value";
};

/** Whether the value can take the place of the base's. A number may be written as text; null says nothing of a kind. */
const fits = (value: unknown, base: unknown): boolean =>
  kind(value) === kind(base) || (base === null && isSingle(value)) || (isNumeric(value) && isNumeric(base));

interface Rule {
  description: string;
  accepts(value: unknown): boolean;
}

const columnCount: Rule = {
  description: "a whole number from 1 to 8",
  accepts: (value) => Number.isInteger(Number(value)) && Number(value) >= 1 && Number(value) <= 8,
};

/** What single values are limited to beside their type, by their key. */
const valueRules = new Map<string, Rule>([
  ["gridColumnCount", columnCount],
  ["formColumnCount", columnCount],
  ["display", { description: "a text that isn't empty", accepts: (value) => String(value).trim() !== "" }],
  ["split_from_size", { description: "0 or more", accepts: (value) => Number(value) >= 0 }],
  [
    "viewer_markup_id",
    {
      description: "objectId, blobId or empty",
      // Migrations also know the download link.
      accepts: (value) => ["objectId", "blobId", "downloadLink", ""].includes(String(value)),
    },
  ],
]);

const text: Rule = { description: "a text", accepts: (item) => typeof item === "string" };
const flatGroup: Rule = {
  description: "a group of single values",
  accepts: (item) => isRecord(item) && Object.values(item).every(isSingle),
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
 * A value of the wrong kind, such as a text in place of a list, or beyond its limits is replaced by the base's; such a
 * list item is dropped.
 */
export const mergeConfig = (document: unknown, base: AppConfig): AppConfig =>
  complete(document, base) as AppConfig;

/** A document without a library entry is no configuration, whatever else it may be. */
export const isConfiguration = (document: unknown): boolean =>
  isRecord(document) && isRecord(document.library);

/** The values that a merge ignores, as messages for the developer. */
export function findInvalidValues(document: unknown, base: unknown, path: string[] = []): string[] {
  const name = path.join(".") || "The document";
  if (!fits(document, base)) return [`${name} must be ${kind(base)}`];
  const key = path.at(-1) ?? "";
  const limit = valueRules.get(key);
  if (limit && !limit.accepts(document)) return [`${name} must be ${limit.description}`];
  const rule = itemRules.get(key);
  if (rule && Array.isArray(document)) {
    if (!document.every(rule.accepts)) return [`Each entry of ${name} must be ${rule.description}`];
    return document.flatMap((item) =>
      findInvalidValues(item, sameItem(item, base), [...path, String(readRecord(item).name)]),
    );
  }
  if (!isRecord(document) || !isRecord(base)) return [];
  return Object.keys(document)
    .filter((key) => Object.hasOwn(base, key))
    .flatMap((key) => findInvalidValues(document[key], base[key], [...path, key]));
}

function complete(value: unknown, base: unknown, name = ""): unknown {
  if (!fits(value, base) || valueRules.get(name)?.accepts(value) === false) return base;
  const rule = itemRules.get(name);
  if (rule && Array.isArray(value)) {
    const items = value.filter(rule.accepts).map((item) => complete(item, sameItem(item, base)));
    return name === "tabs" ? addMissingTabs(items as JsonRecord[], base as JsonRecord[]) : items;
  }
  if (!isRecord(value) || !isRecord(base)) return value;
  const merged = Object.entries(value).map(([key, own]) => [
    key,
    Object.hasOwn(base, key) ? complete(own, base[key], key) : own,
  ]);
  const missing = Object.entries(base).filter(([key]) => !Object.hasOwn(value, key));
  return Object.fromEntries([...merged, ...missing]);
}

/** The base's item of the same name, such as a tab, so that a document may order them its own way; else the item. */
function sameItem(item: unknown, base: unknown): unknown {
  const { name } = readRecord(item);
  return (name !== undefined && (base as unknown[]).find((other) => readRecord(other).name === name)) || item;
}

const addMissingTabs = (own: JsonRecord[], base: JsonRecord[]): JsonRecord[] => [
  ...own,
  ...base.filter(({ name }) => own.every((tab) => tab.name !== name)),
];
