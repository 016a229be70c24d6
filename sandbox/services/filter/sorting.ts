import { compareNumbers, HttpError, type Numeric, withoutCase } from "#sandbox/kernel";
import { comparisonKindOf } from "./data-type.ts";
import type { Fields } from "./fields.ts";

/** Sorts by "<field> <asc|desc>". Letters sort without regard to case and accents; empty values come last. */
export function sort<T>(items: T[], order: string, fields: Fields<T>): T[] {
  const [, name = "", direction = "asc"] = /^(\S+)(?:\s+(asc|desc))?$/i.exec(order.trim()) ?? [];
  const field = fields.find(name);
  if (!field) {
    throw new HttpError(400, `Can't sort by "${order}": expected an attribute, a blank, and asc or desc`, {
      errorCode: "INVALID_SORT",
    });
  }
  const comparisonKind = comparisonKindOf(field.dataType);
  const keyed = items.map((item) => {
    const value = field.read(item);
    const key = Array.isArray(value) ? value[0] : value;
    return { item, key: typeof key === "string" && comparisonKind === "text" ? plain(key) : key };
  });
  const sign = direction.toLowerCase() === "desc" ? -1 : 1;
  const compare = comparisonKind === "number" ? compareNumbers : compareKeys;
  keyed.sort((a, b) => {
    const missing = Number(a.key == null) - Number(b.key == null);
    return (
      missing || (a.key == null ? 0 : sign * compare(a.key as Numeric & string, b.key as Numeric & string))
    );
  });
  return keyed.map(({ item }) => item);
}

function compareKeys(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

function plain(text: string): string {
  const lower = withoutCase(text);
  return /^[\x20-\x7e]*$/.test(lower) ? lower : lower.normalize("NFD").replace(/\p{M}/gu, "");
}
