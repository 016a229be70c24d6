import type { NumberKind } from "#base/number";

/** How values of a data type are edited. */
export interface DataType extends NumberKind {
  control: "text" | "number" | "date" | "boolean";
  currency?: boolean;
  withTime?: boolean;
  /** The text must be JSON. */
  isJson?: boolean;
}

/** The data types of the content service, and those that only workflow variables and decision tables have. */
const dataTypes: Record<string, DataType> = {
  string: { control: "text" },
  integer: { control: "number" },
  id: { control: "text" },
  date: { control: "date", withTime: true },
  boolean: { control: "boolean" },
  double: { control: "number", hasDecimal: true, isDouble: true },
  decimal: { control: "number", hasDecimal: true },
  currency: { control: "number", hasDecimal: true, currency: true },
  numeric: { control: "number", hasDecimal: true },
  bigint: { control: "number" },
  localdate: { control: "date" },
  user: { control: "text", isJson: true },
  json: { control: "text", isJson: true },
  long: { control: "number" },
  datetime: { control: "date", withTime: true },
  dateTime: { control: "date", withTime: true },
};

const text: DataType = { control: "text" };

/** An unknown type is edited as text. */
export const dataTypeOf = (name: string): DataType => dataTypes[name] ?? text;

const workflowTypes = ["string", "json", "integer", "long", "double", "boolean", "date", "datetime"];
const contentTypes = Object.keys(dataTypes).filter(
  (name) => !["json", "long", "datetime", "dateTime"].includes(name),
);

/** The types that a service offers for new values. */
export const typesOfService = (serviceName: string): string[] =>
  serviceName === "workflow" ? workflowTypes : contentTypes;
