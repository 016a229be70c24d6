/** A control's configuration: its definition, merged over the defaults of its type. */
import { isRecord, readList } from "#base/json";
import { sanitizeStyleText } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import type { ThemeInformation } from "#forms/themes";

/** The keys that every control has. */
export type ControlConfig = ReturnType<typeof commonDefaults>;

/** The keys of a control with a label. */
export type InputConfig = ControlConfig & ReturnType<typeof inputDefaults>;

/** The configuration of a control whose own keys `defaults` builds. */
export type ConfigOf<Defaults extends () => object> = ControlConfig & ReturnType<Defaults>;

export const commonDefaults = (type: string) => ({
  type,
  id: "",
  propertyPath: "",
  dataType: "string",
  readOnly: false,
  disabled: false,
  required: false,
  repeating: false,
  withIcon: false,
  tooltip: "",
  backgroundColor: "",
  width: "" as unknown,
  height: "" as unknown,
  themes: {} as ThemeInformation,
  controls: [] as ControlDefinition[],
});

export const inputDefaults = (labelPosition = "column") => ({
  label: { show: true, text: "", position: labelPosition, width: "" },
  labelStyle: "",
  textStyle: "",
  placeholder: "",
  useDefaultPlaceholder: false,
  value: "" as unknown,
});

/** The builders of default configurations, for hosts that register control types of their own. */
export const Config = { common: commonDefaults, inputConfig: inputDefaults };

const styleKeys = ["labelStyle", "textStyle", "headerStyle", "listItemStyle", "imageStyle"];

/**
 * Merges a definition into fresh defaults. Keys that the defaults lack are dropped, and lists are appended,
 * so default lists are empty. Nested records keep all their keys.
 */
export function mergeConfigs(defaults: Record<string, unknown>, definition: object): Record<string, unknown> {
  for (const [key, value] of Object.entries(definition)) {
    if (Object.hasOwn(defaults, key)) defaults[key] = mergeValue(defaults[key], value);
  }
  defaults.controls = readList(defaults.controls).filter(isRecord);
  return sanitizeConfigStyles(defaults);
}

/** Null, and a plain value in place of a list or record, leave the default. */
function mergeValue(preset: unknown, value: unknown): unknown {
  if (Array.isArray(preset)) return [...preset, ...readList(value)];
  if (isRecord(preset)) return isRecord(value) ? mergeConfigObject(preset, value) : preset;
  return value ?? preset;
}

function mergeConfigObject(preset: Record<string, unknown>, value: Record<string, unknown>) {
  const merged = new Map(Object.entries(preset));
  for (const [key, member] of Object.entries(value)) merged.set(key, mergeValue(merged.get(key), member));
  return Object.fromEntries(merged);
}

function sanitizeConfigStyles(config: Record<string, unknown>): Record<string, unknown> {
  const sanitize = (record: Record<string, unknown>, keys: string[]) => {
    for (const key of keys) if (key in record) record[key] = sanitizeStyleText(record[key]);
  };
  sanitize(config, styleKeys);
  if (isRecord(config.fileUpload)) sanitize(config.fileUpload, ["buttonStyle", "dragAndDropTextStyle"]);
  return config;
}

/** A CSS length from any form that definitions use: 32, "32px", "height: 32px; " or `{ value, unit }`. */
export function cssLength(size: unknown): string {
  if (isRecord(size)) return cssLength(size.value === "" ? "" : `${size.value ?? ""}${size.unit ?? "px"}`);
  const length = /^\s*(?:[\w-]+\s*:)?\s*([^;]*)/.exec(String(size ?? ""))?.[1]?.trim() ?? "";
  return /^[\d.]+$/.test(length) ? `${length}px` : sanitizeStyleText(length);
}

/** `name: value;`, or nothing for an empty value. */
export function declaration(name: string, value: unknown): string {
  const text = sanitizeStyleText(String(value ?? ""));
  return text === "" ? "" : `${name}: ${text};`;
}
