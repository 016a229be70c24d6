/** The forms dialect of JSON Schema, and the questions that everyone asks of a schema. */
import { readText } from "#base/json";
import { getPropertyObject, isInArray, isValidObject, isValidPropertyName } from "./values.ts";

/** The prefix of all schema ids of the forms stack. They are names: nothing is fetched from them. */
export const schemaBase = "https://schemas.lumetry.example";

export interface JsonSchema {
  $id?: string;
  /** The `$id` of an additional schema. */
  $ref?: string;
  type?: string | string[];
  title?: string;
  description?: string;
  default?: unknown;
  readOnly?: boolean;
  properties?: Record<string, JsonSchema>;
  required?: string[];
  items?: JsonSchema;
  allOf?: JsonSchema[];
  anyOf?: JsonSchema[];
  if?: JsonSchema;
  then?: JsonSchema;
  else?: JsonSchema;
  qvFormat?: QvFormat;
  qvEnum?: unknown[];
  qvOptions?: SchemaOption[] | PropertyValueSource;
  qvMinimum?: Limit;
  qvMaximum?: Limit;
  qvMinLength?: Limit;
  qvMaxLength?: Limit;
  qvMinItems?: Limit;
  qvMaxItems?: Limit;
  qvExpressions?: QvExpressions;
  qvUniqueItemProperties?: string[];
  qvExternalReferences?: ExternalReference[];
  [keyword: string]: unknown;
}

export interface QvFormat {
  /** "date", "datetime", "bigint", "numeric", "decimal", "currency"; for users "user", "group", "userorgroup". */
  dataType?: string;
  /** "datagrid", "selectbox", "combobox", "multiselect", "checkboxgroup", "radiogroup", "textarea" and so on. */
  presentationType?: string;
  /** The property is a list of simple values. */
  repeating?: boolean;
  minDigits?: number;
  precision?: number;
  scale?: number;
  currencyCode?: string;
  placeholder?: string;
  tooltip?: string;
  [member: string]: unknown;
}

/** An allowed value with its text. */
export interface SchemaOption {
  value?: unknown;
  [member: string]: unknown;
}

/** Takes a keyword's value from another property of the data. */
export interface PropertyValueSource {
  propertyPath?: string;
  default?: unknown;
}

export type Limit = number | string | PropertyValueSource;

export interface QvExpressions {
  constraints?: Record<string, SchemaConstraint>;
  /** Reported once for all failing constraints that have no message of their own. */
  message?: string;
  /** With "OR", one passing constraint is enough. */
  conjunctiveOperator?: string;
}

export interface SchemaConstraint {
  type?: string;
  /** A FEEL unary test. */
  expression?: string;
  /** A FEEL expression that gives the message. */
  message?: string;
  components?: unknown[];
}

/** Says that the options of a property come from outside the schema, as from a dictionary. */
export interface ExternalReference {
  propertyPath?: string;
  [member: string]: unknown;
}

/** What an integer without limits of its own gets. */
export const integerRange = { qvMinimum: -(2 ** 31), qvMaximum: 2 ** 31 - 1 };

/** A list of simple values, shown as one control an entry. */
export function isRepeating(property: JsonSchema | undefined): boolean {
  return property?.type === "array" && property.qvFormat?.repeating === true;
}

/** Whether the property has that type, or is a repeating list of that type. */
export function isPropertyType(property: JsonSchema | undefined, type: string): boolean {
  return property?.type === type || (isRepeating(property) && property?.items?.type === type);
}

export function isDataGrid(property: JsonSchema | undefined): boolean {
  return property?.qvFormat?.presentationType === "datagrid";
}

/** A combo box takes free text besides its options. */
export function isComboBox(property: JsonSchema | undefined): boolean {
  return property?.qvFormat?.presentationType === "combobox";
}

export function isRequired(schema: JsonSchema | undefined, name: string): boolean {
  return isInArray(name, schema?.required);
}

/** The schema of the property `name`, where `schema` itself declares it. */
export function getSchemaProperty(schema: JsonSchema | undefined, name: string): JsonSchema | undefined {
  return getPropertyObject(schema?.properties, name);
}

/** The declared properties, without those whose name is unsafe or whose schema is no object. */
export function getSchemaProperties(schema: JsonSchema | undefined): [name: string, property: JsonSchema][] {
  return Object.entries(schema?.properties ?? {}).filter(
    ([name, property]) => isValidPropertyName(name) && isValidObject(property),
  );
}

/** The id of the schema that describes a property's object or rows. */
export function getReferencedSchemaId(property: JsonSchema | undefined): string | undefined {
  return property?.$ref ?? property?.items?.$ref;
}

export function findSchemaWithId(
  id: unknown,
  schemas?: readonly (JsonSchema | null)[],
): JsonSchema | undefined {
  if (typeof id !== "string" || !Array.isArray(schemas)) return undefined;
  return schemas.find((schema) => schema?.$id === id);
}

export function findSchemaOfProperty(
  property: JsonSchema | undefined,
  schemas?: readonly JsonSchema[],
): JsonSchema | undefined {
  return findSchemaWithId(getReferencedSchemaId(property), schemas);
}

/** The schema that declares the property at a dotted path: the form's own, or that of the rows or the object around it. */
export function findDeclaringSchema(
  { schema, additionalSchemas }: { schema?: JsonSchema; additionalSchemas?: readonly JsonSchema[] },
  path: string,
): JsonSchema | undefined {
  return path
    .split(".")
    .slice(0, -1)
    .reduce<JsonSchema | undefined>(
      (holder, name) => findSchemaOfProperty(getSchemaProperty(holder, name), additionalSchemas),
      schema,
    );
}

/** Whether a text can be the `pattern` of a property. */
export function isValidPattern(pattern: unknown): boolean {
  try {
    return Boolean(new RegExp(readText(pattern), "u"));
  } catch {
    return false;
  }
}

/** Whether a control can edit the property. */
export function isPropertyTypeSupported(property: JsonSchema, additionalSchemas?: JsonSchema[]): boolean {
  if (property.type === "array") {
    if (isDataGrid(property))
      return isValidObject(findSchemaOfProperty(property, additionalSchemas)?.properties);
    if (isInArray(property.qvFormat?.presentationType, ["multiselect", "checkboxgroup"]))
      return property.items?.type === "string";
  }
  const type = isRepeating(property) ? property.items?.type : property.type;
  return isInArray(type, ["boolean", "string", "number", "integer"]);
}

export const isEncrypted = (property: JsonSchema): boolean => property?.qvFormat?.masked === true;

export function withoutEncrypted(schema: JsonSchema): JsonSchema {
  const properties = Object.entries(schema?.properties ?? {}).filter(
    ([, property]) => !isEncrypted(property),
  );
  return { ...schema, properties: Object.fromEntries(properties) };
}

/** A default survives the step between one value and a list, but not a change of its data type. */
export function retypeDefault(holder: JsonSchema, from: JsonSchema, to: JsonSchema): JsonSchema {
  const { default: value, ...rest } = holder;
  const entries = [value ?? []].flat();
  if (entries.length === 0 || getValueType(from) !== getValueType(to)) return rest;
  return { ...rest, default: to.type === "array" ? entries : entries[0] };
}

/** The data type of the value or of a list's entries, such as "string", "integer", "currency" or "date". */
export function getValueType({ type, items, qvFormat }: JsonSchema): string {
  const dataType = qvFormat?.presentationType === "user" ? undefined : qvFormat?.dataType;
  return dataType ?? String((type === "array" ? items?.type : type) ?? "string");
}
