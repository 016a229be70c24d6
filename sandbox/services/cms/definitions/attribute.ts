import type { DataType } from "#sandbox/services/filter";

export interface Attribute {
  id: string;
  name: string;
  display_name: string;
  description?: string;
  data_type: DataType;
  repeating: boolean;
  required: boolean;
  unique: boolean;
  read_only: boolean;
  searchable: boolean;
  sortable: boolean;
  localizable: boolean;
  /** Part of every object of the category. The service sets and reads it itself. */
  system: boolean;
  internal: boolean;
  /** The most characters that a text may have; 0 sets no bound. */
  size: number;
  precision: number;
  scale: number;
  currency_code: string | null;
  default_value: unknown;
  validators: unknown[];
}

export function attribute(
  name: string,
  dataType: DataType,
  details: Partial<Omit<Attribute, "name" | "data_type">> = {},
): Attribute {
  return {
    id: name,
    name,
    display_name: capitalized(name),
    data_type: dataType,
    repeating: false,
    required: false,
    unique: false,
    read_only: false,
    searchable: true,
    sortable: !details.repeating,
    localizable: false,
    system: false,
    internal: false,
    size: dataType === "string" ? 256 : 0,
    precision: 0,
    scale: 0,
    currency_code: null,
    default_value: null,
    validators: [],
    ...details,
  };
}

const SUFFIXES: Partial<Record<DataType, string>> = {
  integer: "i",
  bigint: "l",
  double: "d",
  decimal: "d",
  currency: "d",
  numeric: "d",
  date: "dt",
  localdate: "dt",
  boolean: "b",
};

/** Names of the attribute's fields in the search index. In a trait's, "<instance>" stands for the instance. */
export function searchName({ name, data_type, repeating }: Attribute, owner: string): string {
  if (name === "type") return `${owner}.type_rel_sys`;
  const suffix = SUFFIXES[data_type] ?? "s";
  const field = `${owner}.${name}_${suffix}${repeating ? "s" : ""}`;
  return data_type === "string" && name !== "category" ? `${field},${owner}.${name}_txt_en_split` : field;
}

function capitalized(name: string): string {
  const words = name.replaceAll("_", " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}
