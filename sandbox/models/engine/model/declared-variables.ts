import { toVariable, type Variable, type VariableType } from "../variables/index.ts";
import { isOn, type Properties, rowsOf, textOf } from "./properties.ts";

/** Variables that a model gives each instance. */
export const dataObjects = (properties: Properties): Variable[] =>
  rowsOf(properties, "dataproperties", "items")
    .filter((row) => textOf(row, "dataproperty_name"))
    .map((row) => ({
      ...declared(textOf(row, "dataproperty_name"), textOf(row, "dataproperty_type"), row.dataproperty_value),
      ...(isOn(row, "dataproperty_encryptData") && { encryption: true as const }),
      ...(isOn(row, "dataproperty_istransient") && { transient: true as const }),
    }));

/** The default values of a user task's form properties. */
export const formDefaults = (properties: Properties): Variable[] =>
  rowsOf(properties, "formproperties", "formProperties")
    .filter((row) => textOf(row, "id") && (row.value ?? "") !== "")
    .map((row) => declared(textOf(row, "id"), textOf(row, "type"), row.value));

/** Names that the modeler has for types of its own. */
const types: Record<string, VariableType> = {
  string: "string",
  enum: "string",
  int: "integer",
  integer: "integer",
  long: "long",
  bigInteger: "long",
  double: "double",
  bigDecimal: "double",
  boolean: "boolean",
  date: "date",
  datetime: "datetime",
  json: "json",
  currency: "json",
};

function declared(name: string, typeName: string, value: unknown): Variable {
  const type = (Object.hasOwn(types, typeName) && types[typeName]) || "string";
  return toVariable(name, value === "" && type !== "string" ? null : value, type);
}
