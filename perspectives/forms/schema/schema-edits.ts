/** The changes that the schema editor makes. Each returns a new pair and leaves the given one alone. */
import { newId } from "#base/id";
import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { typedNumber, typedWhole } from "#base/number";
import { failure, type Result, success } from "#base/result";
import type { PropertyRename } from "#forms/client";
import {
  deepCopy,
  findSchemaOfProperty,
  getSchemaProperty,
  isBindableName,
  isComboBox,
  isDataGrid,
  isPropertyTypeSupported,
  isRepeating,
  isValidPattern,
  type JsonSchema,
  type SchemaOption,
  schemaBase,
} from "#forms/definition";
import { isWithin, lastSegment, parentPath } from "#forms/protocol";

export interface Schemas {
  schema: JsonSchema;
  additionalSchemas: JsonSchema[];
  /** And deletions, since the form was read, so that its controls can follow. */
  renames?: PropertyRename[];
  /** Where the fields store their values that were drawn in the designer. The schema can't have these names, too. */
  drawnPaths?: string[];
}

/** A property of the form, or with `grid` a column of that data grid. */
export interface PropertyAddress {
  name: string;
  grid?: string;
}

/** Followed by a grid's name, it is the id of that grid's row schema. */
const gridSchemaPrefix = `${schemaBase}/grids/`;

const formatted = (dataType: string, presentationType?: string): JsonSchema => ({
  type: "string",
  qvFormat: { dataType, ...(presentationType && { presentationType }) },
});

/** By the names that `getShownType` gives. */
export const propertyTypes: Record<string, { label: string; schema: JsonSchema }> = {
  string: { label: "Text", schema: { type: "string" } },
  integer: { label: "Integer", schema: { type: "integer" } },
  number: { label: "Number", schema: { type: "number" } },
  boolean: { label: "Yes or no", schema: { type: "boolean" } },
  date: { label: "Date", schema: formatted("date") },
  datetime: { label: "Date and time", schema: formatted("datetime") },
  bigint: { label: "Long integer", schema: formatted("bigint") },
  decimal: { label: "Decimal", schema: formatted("decimal") },
  currency: { label: "Currency", schema: formatted("currency") },
  user: { label: "User", schema: formatted("user", "user") },
  group: { label: "Group", schema: formatted("group", "user") },
  datagrid: { label: "Data grid", schema: { type: "array", qvFormat: { presentationType: "datagrid" } } },
};

/** The forms client stores these keywords under other names, and on the property itself. */
const storedKeywords: Record<string, string> = {
  minLength: "qvMinLength",
  maxLength: "qvMaxLength",
  minimum: "qvMinimum",
  maximum: "qvMaximum",
  minItems: "qvMinItems",
  maxItems: "qvMaxItems",
};

/** Where the choices of a property of that type come from. */
const dataSources: Record<string, string> = { user: "users", group: "groups" };

const itemKeywords = ["minLength", "maxLength", "minimum", "maximum", "pattern", "qvOptions"];

export const createSchemas = (): Schemas => ({
  schema: { $id: `${schemaBase}/forms/${newId()}`, type: "object", properties: {} },
  additionalSchemas: [],
});

/** The schema that declares the form's properties, or the columns of a grid. */
export const getOwner = ({ schema, additionalSchemas }: Schemas, grid?: string): JsonSchema | undefined =>
  grid === undefined ? schema : findSchemaOfProperty(getSchemaProperty(schema, grid), additionalSchemas);

export function getShownType({ type, items, qvFormat }: JsonSchema): string {
  const valueType = type === "array" ? items?.type : type;
  if (valueType === "string") return qvFormat?.dataType ?? "string";
  // A list of types, as for a value that may be null, is no choice of the editor's, but shows.
  return [valueType ?? qvFormat?.presentationType].flat().map(readText).join(", ");
}

export function getKeyword(property: JsonSchema, keyword: string): string {
  return readText(holderOf(property, keyword)[keyword] ?? property[storedKeywords[keyword] ?? keyword]);
}

export const getOptions = (property: JsonSchema): SchemaOption[] =>
  readList(property.items?.qvOptions ?? property.qvOptions).map(readRecord);

export const getReferenceTarget = ({ schema }: Schemas, address: PropertyAddress): JsonRecord =>
  getTarget(schema, address);

/** Adds a text property under the first free name. */
export function addProperty(schemas: Schemas, grid?: string): Schemas {
  const next = copySchemas(schemas);
  const owner = getOwner(next, grid) ?? {};
  let number = 1;
  while (isInUse(schemas, { grid, name: `property${number}` })) number++;
  owner.properties = { ...owner.properties, [`property${number}`]: { type: "string" } };
  return next;
}

export const removeProperty = (schemas: Schemas, address: PropertyAddress): Schemas =>
  edit(setRequired(schemas, address, false), address, (property, owner, next) => {
    removeDependents(next, address, property);
    delete owner.properties?.[address.name];
    next.renames = [...(next.renames ?? []), { from: pathOf(address) }];
  });

/** The property keeps its place, and what refers to it follows. */
export function renameProperty(schemas: Schemas, address: PropertyAddress, name: string): Result<Schemas> {
  if (!isBindableName(name)) return failure(`"${name}" can't be the name of a property`);
  if (schemas.drawnPaths?.includes(pathOf({ ...address, name }))) return refuseDrawn(name);
  if (isInUse(schemas, { ...address, name })) return failure(`${name} already exists in the schema`);
  const rename = (other: string) => (other === address.name ? name : other);
  const [from, to] = [pathOf(address), pathOf({ ...address, name })];
  const move = (path = "") => (isWithin(path, from) ? to + path.slice(from.length) : path);
  const renamed = edit(schemas, address, (property, owner, next) => {
    owner.properties = Object.fromEntries(
      Object.entries(owner.properties ?? {}).map(([key, value]) => [rename(key), value]),
    );
    owner.required &&= owner.required.map(rename);
    next.renames = [...(next.renames ?? []), { from, to }];
    next.drawnPaths &&= next.drawnPaths.map(move);
    const rows = findSchemaOfProperty(property, next.additionalSchemas);
    // A row schema with an id of its own may serve other grids too, and keeps it.
    if (rows?.$id === gridSchemaPrefix + address.name) {
      rows.$id = gridSchemaPrefix + name;
      property.items = { $ref: rows.$id };
    }
    for (const reference of next.schema.qvExternalReferences ?? [])
      if (reference.propertyPath) reference.propertyPath = move(reference.propertyPath);
  });
  return success(renamed);
}

/** Only the title and description outlast a change of type. */
export const setType = (schemas: Schemas, address: PropertyAddress, type: string): Schemas =>
  edit(schemas, address, (old, owner, next) => {
    removeDependents(next, address, old);
    const { title, description } = old;
    const property = deepCopy({
      ...propertyTypes[type]?.schema,
      ...(title && { title }),
      ...(description && { description }),
    });
    if (isDataGrid(property)) {
      property.items = { $ref: gridSchemaPrefix + address.name };
      const properties = { column1: { type: "string" } };
      next.additionalSchemas.push({ $id: property.items.$ref, type: "object", properties });
    }
    owner.properties = { ...owner.properties, [address.name]: property };
    const dataSource = dataSources[type];
    if (dataSource) setReference(next.schema, address, { dataSource });
  });

/** Turns a single value into a list of such values, or back. */
export const setRepeating = (schemas: Schemas, address: PropertyAddress, repeating: boolean): Schemas =>
  edit(schemas, address, (property) => {
    const { items, type, qvFormat } = property;
    for (const keyword of ["items", "default", "minItems", "maxItems", "qvMinItems", "qvMaxItems"])
      delete property[keyword];
    Object.assign(property, repeating ? { type: "array", items: { type } } : items, {
      qvFormat: { ...qvFormat, repeating },
    });
    if (repeating && property.pattern) {
      Object.assign(property.items ?? {}, { pattern: property.pattern });
      delete property.pattern;
    }
  });

export const setRequired = (schemas: Schemas, address: PropertyAddress, isRequired: boolean): Schemas =>
  edit(schemas, address, (_, owner) => {
    const others = (owner.required ?? []).filter((name) => name !== address.name);
    owner.required = isRequired ? [...others, address.name] : others;
  });

/** Limits of a value, whose types may have decimals. Counts and all other limits are whole. */
const hasDecimals = (property: JsonSchema, keyword: string): boolean =>
  ["minimum", "maximum"].includes(keyword) &&
  ["number", "decimal", "currency"].includes(getShownType(property));

/** An empty text removes the keyword. Whole limits take the number that the text starts with. */
export const setKeyword = (
  schemas: Schemas,
  address: PropertyAddress,
  keyword: string,
  text: string,
): Schemas =>
  edit(schemas, address, (property) => {
    const storedKeyword = storedKeywords[keyword];
    const holder = holderOf(property, keyword);
    // The stored keyword would win over the new value.
    if (storedKeyword) delete property[storedKeyword];
    if (text === "") delete holder[keyword];
    else if (!storedKeyword) holder[keyword] = text;
    else holder[keyword] = (hasDecimals(property, keyword) && typedNumber(text)) || typedWhole(text) || 0;
  });

/** Sets the listed options of a property, and with a `target` the dictionary or data source of its options. */
export const setOptions = (
  schemas: Schemas,
  address: PropertyAddress,
  options: SchemaOption[],
  target?: JsonRecord,
): Schemas =>
  edit(schemas, address, (property, _, { schema }) => {
    delete property.qvOptions;
    delete property.items?.qvOptions;
    if (options.length > 0) holderOf(property, "qvOptions").qvOptions = options;
    const isOffered = (value: unknown) => options.some((option) => option.value === value);
    const isChosen = options.length > 0 && !isComboBox(property);
    if (isChosen && ![property.default ?? []].flat().every(isOffered)) delete property.default;
    showAsDictionary(
      property,
      Boolean(getTarget(schema, address).dictionaryId),
      Boolean(target?.dictionaryId),
    );
    setReference(schema, address, target);
  });

/** Without options of its own, only its presentation makes a property a drop-down. One that was chosen stays. */
function showAsDictionary(property: JsonSchema, was: boolean, is: boolean): void {
  const presentation = property.type === "array" && !isRepeating(property) ? "multiselect" : "selectbox";
  const { presentationType, ...format } = property.qvFormat ?? {};
  if (is && !presentationType) property.qvFormat = { ...format, presentationType: presentation };
  if (is || !was || presentationType !== presentation) return;
  if (Object.keys(format).length > 0) property.qvFormat = format;
  else delete property.qvFormat;
}

/** Reads a pair of `schema` and `additionalSchemas`, or a schema alone. */
export function parseSchemas(text: string, drawnPaths: string[] = []): Result<Schemas> {
  let json: unknown;
  try {
    json = JSON.parse(text);
  } catch {
    return failure("Not a valid JSON");
  }
  const { schema = json, additionalSchemas = [] } = readRecord(json);
  if (!Array.isArray(additionalSchemas)) return failure("additionalSchemas must be a list");
  const problem = [schema, ...additionalSchemas]
    .map((one) => findSchemaProblem(one, additionalSchemas))
    .find(Boolean);
  if (problem) return failure(problem);
  const schemas = toFormSchemas(schema as JsonSchema, additionalSchemas);
  const taken = drawnPaths.find((path) =>
    getSchemaProperty(getOwner(schemas, parentPath(path) || undefined), lastSegment(path)),
  );
  return taken ? refuseDrawn(taken) : success(schemas);
}

const standardFormats: Record<string, string> = { date: "date", "date-time": "datetime" };

/**
 * Other programs' schemas name dates by their `format` and describe rows in place. Read literally, a date would be a text
 * that is only valid as 2027-01-31, and a list of rows would have no field.
 */
function toFormSchemas(schema: JsonSchema, additionalSchemas: JsonSchema[]): Schemas {
  const rows: JsonSchema[] = [];
  const withRowsApart = mapProperties(schema, (property, name) => {
    const { type, qvFormat, items } = property;
    if (type !== "array" || qvFormat || !isRecord(items?.properties)) return property;
    const $id = gridSchemaPrefix + name;
    rows.push({ ...items, $id });
    return { ...property, ...propertyTypes.datagrid?.schema, items: { $ref: $id } };
  });
  const withDates = (one: JsonSchema) =>
    mapProperties(one, (property) => {
      const { format, ...others } = property;
      const dataType = standardFormats[readText(format)];
      const isPlain = property.type === "string" && !property.qvFormat;
      return isPlain && dataType ? { ...others, qvFormat: { dataType } } : property;
    });
  return {
    schema: withDates(withRowsApart),
    additionalSchemas: [...additionalSchemas, ...rows].map(withDates),
  };
}

const mapProperties = (
  schema: JsonSchema,
  change: (property: JsonSchema, name: string) => JsonSchema,
): JsonSchema => ({
  ...schema,
  properties: Object.fromEntries(
    Object.entries(schema.properties ?? {}).map(([name, property]) => [name, change(property, name)]),
  ),
});

/** Properties that the form's data can have, but no field can show, such as objects. */
export const getNamesWithoutField = ({ schema, additionalSchemas }: Schemas): string[] =>
  Object.entries(schema.properties ?? {}).flatMap(([name, property]) =>
    isPropertyTypeSupported(property, additionalSchemas) ? [] : name,
  );

const refuseDrawn = (path: string) => failure(`${path} is the name of a field that was drawn in Design`);

function findSchemaProblem(schema: unknown, additionalSchemas: JsonSchema[]): string | undefined {
  if (!isRecord(schema) || !isRecord(schema.properties)) return "A schema must be an object with properties";
  const { required = [], qvExternalReferences = [] } = schema;
  if (!Array.isArray(required)) return "required must be a list";
  if (!Array.isArray(qvExternalReferences) || !qvExternalReferences.every(isRecord))
    return "qvExternalReferences must be a list of objects";
  for (const [name, property] of Object.entries(schema.properties)) {
    if (!isBindableName(name)) return `"${name}" can't be the name of a property`;
    if (!isRecord(property)) return `The property ${name} must be an object`;
    if (!isValidPattern(getKeyword(property, "pattern")))
      return `The pattern of ${name} isn't a regular expression`;
    if (isDataGrid(property) && !findSchemaOfProperty(property, additionalSchemas))
      return `No additional schema describes the rows of ${name}`;
  }
}

/** Runs `change` on a copy. The other properties stay the same objects, by which a list knows what to draw anew. */
function edit(
  schemas: Schemas,
  { name, grid }: PropertyAddress,
  change: (property: JsonSchema, owner: JsonSchema, next: Schemas) => void,
): Schemas {
  const next = copySchemas(schemas);
  const owner = getOwner(next, grid);
  const property = deepCopy(getSchemaProperty(owner, name));
  if (!owner?.properties || !property) return next;
  owner.properties[name] = property;
  change(property, owner, next);
  return next;
}

const copySchemas = (schemas: Schemas): Schemas => ({
  ...schemas,
  schema: copySchema(schemas.schema),
  additionalSchemas: schemas.additionalSchemas.map(copySchema),
});

function copySchema(schema: JsonSchema): JsonSchema {
  const { properties, ...others } = schema;
  return { ...schema, ...deepCopy(others), ...(properties && { properties: { ...properties } }) };
}

/** Removes a property's external references, and the row schema that was made for it. */
function removeDependents(schemas: Schemas, address: PropertyAddress, property: JsonSchema): void {
  const { schema, additionalSchemas } = schemas;
  setReferences(
    schema,
    (schema.qvExternalReferences ?? []).filter(
      ({ propertyPath }) => !isWithin(propertyPath, pathOf(address)),
    ),
  );
  if (isDataGrid(property))
    schemas.additionalSchemas = additionalSchemas.filter(
      ({ $id }) => $id !== gridSchemaPrefix + address.name,
    );
}

const getTarget = (schema: JsonSchema, address: PropertyAddress): JsonRecord =>
  readRecord(
    schema.qvExternalReferences?.find(({ propertyPath }) => propertyPath === pathOf(address))?.target,
  );

/** Replaces the property's reference; without a target it goes. */
function setReference(schema: JsonSchema, address: PropertyAddress, target?: JsonRecord): void {
  const propertyPath = pathOf(address);
  const others = (schema.qvExternalReferences ?? []).filter((other) => other.propertyPath !== propertyPath);
  setReferences(schema, target ? [...others, { propertyPath, target }] : others);
}

function setReferences(
  schema: JsonSchema,
  references: NonNullable<JsonSchema["qvExternalReferences"]>,
): void {
  if (references.length > 0) schema.qvExternalReferences = references;
  else delete schema.qvExternalReferences;
}

const isInUse = (schemas: Schemas, address: PropertyAddress): boolean =>
  getSchemaProperty(getOwner(schemas, address.grid), address.name) !== undefined ||
  schemas.drawnPaths?.includes(pathOf(address)) === true;

const holderOf = (property: JsonSchema, keyword: string): JsonSchema =>
  (property.type === "array" && itemKeywords.includes(keyword) && property.items) || property;

const pathOf = ({ name, grid }: PropertyAddress): string => (grid === undefined ? name : `${grid}.${name}`);
