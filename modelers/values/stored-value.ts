/** Some models hold structured values as JSON text. Any other text stays as it is. */
export function storedValue(value: unknown): unknown {
  if (typeof value !== "string" || !/^\s*[[{]/.test(value)) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

/** A value in a few words, for types that have no words of their own; nothing if it is empty. */
export function displayValue(value: unknown): string | undefined {
  const stored = storedValue(value);
  if (typeof stored === "string") return stored.trim() === "" ? undefined : stored;
  if (typeof stored === "boolean") return stored ? "Yes" : "No";
  if (typeof stored === "number") return `${stored}`;
  return isEmpty(stored) ? undefined : (countOf(stored as object) ?? "Configured");
}

export const countedAs = (count: number, one: string, many = `${one}s`): string =>
  `${count} ${count === 1 ? one : many}`;

const isEmpty = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  (typeof value === "object" && Object.values(value).every((member) => member === "" || isEmpty(member)));

/** Most structured values are lists, alone or in a record with nothing else. */
function countOf(value: object): string | undefined {
  const [list, ...others] = Array.isArray(value) ? [value] : Object.values(value).map(storedValue);
  return Array.isArray(list) && others.length === 0 ? countedAs(list.length, "entry", "entries") : undefined;
}
