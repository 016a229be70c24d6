import type { AppConfig } from "./app-config.ts";

type Entries = Record<string, unknown>;

const isEntries = (value: unknown): value is Entries =>
  typeof value === "object" && value !== null && !Array.isArray(value);

const kind = (value: unknown) => {
  if (Array.isArray(value)) return "a list";
  return isEntries(value) ? "a group of keys" : "a single value";
};

/**
 * The document, completed with what the base has and the document lacks. Its own keys keep their values and
 * order. Only where a screen would break, such as on a text in place of a list, the base's value counts.
 */
export const mergeConfig = (document: unknown, base: AppConfig): AppConfig =>
  complete(document, base) as AppConfig;

/** A document without a library entry is no configuration, whatever else it may be. */
export const isConfiguration = (document: unknown): boolean =>
  isEntries(document) && isEntries(document.library);

/** The values that a merge passes over, in words for the developer. */
export function findMisfits(document: unknown, base: unknown, path = ""): string[] {
  if (kind(document) !== kind(base)) return [`${path || "The document"} must be ${kind(base)}`];
  if (!isEntries(document) || !isEntries(base)) return [];
  return Object.keys(document)
    .filter((key) => Object.hasOwn(base, key))
    .flatMap((key) => findMisfits(document[key], base[key], path ? `${path}.${key}` : key));
}

function complete(value: unknown, base: unknown): unknown {
  if (kind(value) !== kind(base)) return base;
  if (!isEntries(value) || !isEntries(base)) return value;
  const merged = Object.entries(value).map(([key, own]) => {
    if (!Object.hasOwn(base, key)) return [key, own];
    return [key, key === "tabs" ? completeTabs(own, base[key]) : complete(own, base[key])];
  });
  const missing = Object.entries(base).filter(([key]) => !Object.hasOwn(value, key));
  return Object.fromEntries([...merged, ...missing]);
}

/** Tabs are known by their name, so that a document may order them its own way. */
function completeTabs(value: unknown, base: unknown): unknown {
  if (!Array.isArray(value) || !Array.isArray(base)) return base;
  const own = value.filter(isEntries);
  const merged = own.map((tab) => complete(tab, base.find(({ name }) => name === tab.name) ?? tab));
  return [...merged, ...base.filter(({ name }) => own.every((tab) => tab.name !== name))];
}
