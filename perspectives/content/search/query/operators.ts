import { dataTypeOf } from "#shell/widgets";
import type { SearchColumn } from "./search-config.ts";

const comparisons = ["eq", "ne", "gt", "ge", "lt", "le"];

/** The operators that a condition on an attribute can have, the usual one first. */
export function operatorsOf({ id, system, type, repeating }: SearchColumn): readonly string[] {
  if (repeating) return ["contains"];
  if (type === "id" || (system && id === "id")) return ["eq"];
  const { control } = dataTypeOf(type);
  if (control === "boolean") return ["eq"];
  if (control === "date") return ["gt", "ge", "lt", "le", "eq"];
  return control === "number" ? comparisons : ["like", "not like", "eq", "ne"];
}
