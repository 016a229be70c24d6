/** Settings of a step as the modeler stores them. */
export type Properties = Readonly<Record<string, unknown>>;

/** A property as trimmed text. */
export function textOf(properties: Properties, key: string): string {
  const value = properties[key];
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

/** Older models hold the texts "true" and "false". */
export const isOn = (properties: Properties, key: string): boolean =>
  properties[key] === true || properties[key] === "true";

export const isOff = (properties: Properties, key: string): boolean =>
  properties[key] === false || properties[key] === "false";

/** JavaScript is also the language of a script that names none. */
export const isJavaScript = (language: string): boolean => /^((java|ecma)script)?$/i.test(language);

/** The rows of a list property: the list itself, or a record that holds it, each of them also as JSON text. */
export function rowsOf(properties: Properties, key: string, member: string): Properties[] {
  const value = parsed(properties[key]);
  const list = isRecord(value) ? parsed(value[member]) : value;
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

/** A property that is a record. */
export function recordOf(properties: Properties, key: string): Properties {
  const value = parsed(properties[key]);
  return isRecord(value) ? value : {};
}

/** A list or record that is stored as JSON text is parsed; any other value stays. */
export function parsed(value: unknown): unknown {
  if (typeof value !== "string" || !/^\s*[[{]/.test(value)) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
