import { compareNumbers, HttpError, type Numeric } from "#sandbox/kernel";
import { comparisonKindOf } from "./data-type.ts";
import type { Fields } from "./fields.ts";

/** By their codes, the letters of some alphabets would stand in another order, such as the Ukrainian "ґ". */
const collator = new Intl.Collator("en", { sensitivity: "base" });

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
    return { item, key: Array.isArray(value) ? value[0] : value };
  });
  const sign = direction.toLowerCase() === "desc" ? -1 : 1;
  const compareOthers = comparisonKind === "text" ? collator.compare : compareKeys;
  const compare = comparisonKind === "number" ? compareNumbers : compareOthers;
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
