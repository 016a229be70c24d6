import type { Attribute } from "./attribute.ts";

const dataTypes: Record<string, Attribute["dataType"]> = {
  string: { control: "text" },
  integer: { control: "number" },
  boolean: { control: "boolean" },
  date: { control: "date", withTime: true },
  localdate: { control: "date" },
  user: { control: "text", isJson: true },
  double: { control: "number", hasDecimal: true, isDouble: true },
  decimal: { control: "number", hasDecimal: true },
  bigint: { control: "number" },
};

/** An attribute for tests, named like its data type unless told otherwise. */
export const attribute = (type: string, details: Partial<Attribute> = {}): Attribute => ({
  name: type,
  displayName: type,
  type,
  dataType: dataTypes[type] ?? { control: "text" },
  repeating: false,
  required: false,
  readOnly: false,
  currency: "",
  size: 0,
  hasLines: false,
  precision: 0,
  scale: 0,
  defaultValue: null,
  ...details,
});
