import { Problem } from "#sandbox/models/expressions";
import { toVariable, type Variable, type VariableType } from "../variables/index.ts";
import { isOff, isOn, type Properties, rowsOf, textOf } from "./properties.ts";

/** Variables that a model gives each instance. Two versions of a form have data objects of one name. */
export function dataObjects(properties: Properties): Variable[] {
  const variables = rowsOf(properties, "dataproperties", "items")
    .filter((row) => textOf(row, "dataproperty_name"))
    .map((row) => ({
      ...declared(textOf(row, "dataproperty_name"), textOf(row, "dataproperty_type"), row.dataproperty_value),
      ...(isOn(row, "dataproperty_encryptData") && { encryption: true as const }),
      ...(isOn(row, "dataproperty_istransient") && { transient: true as const }),
    }));
  return [...new Map(variables.map((variable) => [variable.name, variable])).values()];
}

/** The default values of a user task's form properties. */
export const formDefaults = (properties: Properties): Variable[] =>
  rowsOf(properties, "formproperties", "formProperties")
    .filter((row) => textOf(row, "id") && (row.value ?? "") !== "")
    .map((row) => declared(textOf(row, "id"), textOf(row, "type"), row.value));

/** What a data object or a form property allows. */
export interface Declaration {
  readonly name: string;
  /** Such as "The data object amount". */
  readonly subject: string;
  readonly isReadable: boolean;
  readonly isWritable: boolean;
  /** The ids of an enum's values; empty for any other type. */
  readonly choices: readonly string[];
}

export const dataDeclarations = (properties: Properties): Declaration[] =>
  rowsOf(properties, "dataproperties", "items").map((row) =>
    declaration(row, "data object", textOf(row, "dataproperty_name"), row.dataproperty_type),
  );

export const formDeclarations = (properties: Properties): Declaration[] =>
  rowsOf(properties, "formproperties", "formProperties").map((row) =>
    declaration(row, "form property", textOf(row, "id"), row.type),
  );

/** The sandbox shows every variable to every caller. */
export function requireReadable(declarations: readonly Declaration[]): void {
  const hidden = declarations.find(({ isReadable }) => !isReadable);
  if (hidden) throw new Problem(`${hidden.subject} isn't readable, but the sandbox can't hide variables`);
}

/** Refuses a value that the variable's declaration, if it has one, doesn't allow. */
export function checkWrite(declarations: readonly Declaration[], name: string, value: unknown): void {
  const found = declarations.find((each) => each.name === name);
  if (!found) return;
  const { subject, isWritable, choices } = found;
  if (!isWritable) throw new Problem(`${subject} isn't writable`);
  if (choices.length > 0 && (value ?? "") !== "" && !choices.includes(String(value)))
    throw new Problem(`${subject} takes ${choices.join(" or ")}, not ${String(value)}`);
}

const declaration = (row: Properties, noun: string, name: string, type: unknown): Declaration => ({
  name,
  subject: `The ${noun} ${name}`,
  isReadable: !isOff(row, "readable"),
  // The modeler writes a form's data object with the flag off, yet it is where the entries go.
  isWritable: row.property_type === "form" || !isOff(row, "writable"),
  // In older models an enum value has only `value`.
  choices:
    type === "enum"
      ? rowsOf(row, "enumValues", "enumValues").map(
          (choice) => textOf(choice, "id") || textOf(choice, "value"),
        )
      : [],
});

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
