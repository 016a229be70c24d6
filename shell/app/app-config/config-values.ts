import { type AppConfig, findMisfits, isConfiguration, mergeConfig } from "#shell/config";
import { FaultyJson } from "./faulty-json.ts";

/**
 * The configuration as the values of one form: each setting by perspective and key, such as "library.tabs", and
 * under "order" the perspectives in theirs. A "document" that was typed as a whole takes the place of all others.
 */
export type ConfigValues = Record<string, unknown>;

export const settingName = (perspective: string, key: string): string => `${perspective}.${key}`;

export function toValues(config: AppConfig): ConfigValues {
  const values: ConfigValues = { order: Object.keys(config) };
  for (const [perspective, entry] of Object.entries(config)) {
    for (const [key, value] of Object.entries(entry)) values[settingName(perspective, key)] = value;
  }
  return values;
}

/** The keys of a perspective, in their order. */
export const keysOf = (values: ConfigValues, perspective: string): string[] =>
  Object.keys(values)
    .filter((name) => name.startsWith(`${perspective}.`) && values[name] !== undefined)
    .map((name) => name.slice(perspective.length + 1));

export function toConfig(values: ConfigValues, base: AppConfig): AppConfig {
  if (values.document !== undefined) return mergeConfig(values.document, base);
  const entries = (values.order as string[]).map((perspective) => [
    perspective,
    Object.fromEntries(
      keysOf(values, perspective).map((key) => [key, values[settingName(perspective, key)]]),
    ),
  ]);
  return Object.fromEntries(entries);
}

/** What keeps a value from being saved. */
export function checkValue(value: unknown): string | undefined {
  return value instanceof FaultyJson ? "This is no valid JSON yet." : undefined;
}

export function checkDocument(document: unknown, base: AppConfig): string | undefined {
  if (document === undefined) return undefined;
  if (document instanceof FaultyJson) return checkValue(document);
  if (!isConfiguration(document)) return "A configuration needs a library entry.";
  const [misfit] = findMisfits(document, base);
  return misfit && `${misfit}.`;
}
