import { isSameJson } from "#base/json";
import {
  type AppConfig,
  findInvalidValues,
  isConfiguration,
  mergeConfig,
  type PerspectiveKey,
  type PerspectiveTab,
  perspectiveKeys,
} from "#shell/config";
import { InvalidJson } from "./invalid-json.ts";

/**
 * The configuration as the values of one form: each setting by perspective and key, such as "library.tabs", and the
 * perspectives' order under "order". Top-level entries that are no perspectives are kept under "others". A "document"
 * that was typed as a whole replaces all other values.
 */
export type ConfigValues = Record<string, unknown>;

export const settingName = (perspective: string, key: string): string => `${perspective}.${key}`;

const isPerspective = (key: string): key is PerspectiveKey => perspectiveKeys.some((known) => known === key);

export function toValues(config: AppConfig): ConfigValues {
  const order = Object.keys(config).filter(isPerspective);
  const others = Object.fromEntries(Object.entries(config).filter(([key]) => !isPerspective(key)));
  const values: ConfigValues = { order, others };
  for (const perspective of order) {
    for (const [key, value] of Object.entries(config[perspective]))
      values[settingName(perspective, key)] = value;
  }
  return values;
}

/** The keys of a perspective, in their order. */
export const settingKeys = (values: ConfigValues, perspective: string): string[] =>
  Object.keys(values)
    .filter((name) => name.startsWith(`${perspective}.`) && values[name] !== undefined)
    .map((name) => name.slice(perspective.length + 1));

export function toConfig(values: ConfigValues, base: AppConfig): AppConfig {
  if (values.document !== undefined) return mergeConfig(values.document, base);
  const entries = (values.order as string[]).map((perspective) => [
    perspective,
    Object.fromEntries(
      settingKeys(values, perspective).map((key) => [key, values[settingName(perspective, key)]]),
    ),
  ]);
  return { ...Object.fromEntries(entries), ...(values.others as object) };
}

/** The values with an entry for each tab and for the tabs' order, which two people can change independently. */
export function splitTabs(values: ConfigValues): ConfigValues {
  const split = { ...values };
  for (const name of Object.keys(values).filter((key) => key.endsWith(".tabs"))) {
    const tabs = values[name] as PerspectiveTab[];
    split[name] = tabs.map((tab) => tab.name);
    for (const tab of tabs) split[`${name}.${tab.name}`] = tab;
  }
  return split;
}

export const joinTabs = (values: ConfigValues): ConfigValues =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([name]) => !name.includes(".tabs."))
      .map(([name, value]) => [
        name,
        name.endsWith(".tabs") ? (value as string[]).map((tab) => values[`${name}.${tab}`]) : value,
      ]),
  );

/** One name for each changed setting, edited tab and changed order, in whichever view they were changed. */
export function listChanges(original: ConfigValues, edited: ConfigValues, base: AppConfig): string[] {
  if (checkDocument(edited.document, base)) return ["document"];
  const values = toValues(toConfig(edited, base));
  return Object.keys({ ...original, ...values }).flatMap((name) => {
    if (isSameJson(original[name], values[name])) return [];
    if (!name.endsWith(".tabs")) return [name];
    return listTabChanges(original[name] as PerspectiveTab[], values[name] as PerspectiveTab[]).map(
      (change) => `${name}.${change}`,
    );
  });
}

function listTabChanges(before: PerspectiveTab[], after: PerspectiveTab[]): string[] {
  const namesOf = (tabs: PerspectiveTab[]) => tabs.map(({ name }) => name);
  const edited = after.filter((tab) => before.every((former) => !isSameJson(former, tab)));
  return [...namesOf(edited), ...(!isSameJson(namesOf(before), namesOf(after)) ? ["order"] : [])];
}

const invalidJson = "This isn't valid JSON.";

/** Settings that hold an address or nothing. Stored ones stay in force, whatever they hold. */
const addressSettings = ["library.css_private_url", "communications.tovrelUrl", "signature.redirectProxy"];

/** Why the value of a setting can't be saved. */
export function checkSetting(name: string, value: unknown, base: AppConfig): string | undefined {
  if (value instanceof InvalidJson) return invalidJson;
  const expected = toValues(base)[name];
  const [problem] = expected === undefined ? [] : findInvalidValues(value, expected, name.split("."));
  if (problem) return `${problem}.`;
  const isAddress = /^https?:\/\//.test(String(value)) && URL.canParse(String(value));
  if (addressSettings.includes(name) && value !== "" && !isAddress)
    return `${name} must be an address, such as https://example.com, or empty.`;
  return undefined;
}

export function checkDocument(document: unknown, base: AppConfig): string | undefined {
  if (document === undefined) return undefined;
  if (document instanceof InvalidJson) return invalidJson;
  if (!isConfiguration(document)) return "A configuration needs a library entry.";
  const [problem] = findInvalidValues(document, base);
  if (problem) return `${problem}.`;
  const values = toValues(mergeConfig(document, base));
  return addressSettings.map((name) => checkSetting(name, values[name], base)).find(Boolean);
}
