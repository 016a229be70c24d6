/** A value in a few words, for types that have no words of their own; nothing if it is empty. */
export function displayValue(value: unknown): string | undefined {
  if (typeof value === "string") return value.trim() === "" ? undefined : shorten(value);
  if (typeof value === "boolean") return value ? "Yes" : "No";
  if (typeof value === "number") return `${value}`;
  return isEmpty(value) ? undefined : "Configured";
}

const isEmpty = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  (typeof value === "object" && Object.values(value).every((member) => member === "" || isEmpty(member)));

/** Some models hold structured values as JSON text. */
const shorten = (text: string) => (/^\s*[[{]/.test(text) && text.length > 40 ? "Configured" : text);
