/** Rewrites standard JSON Schema keywords into the forms dialect, in place. What has the wrong kind is skipped. */
import { readList, readRecord } from "#base/json";
import {
  deepCopy,
  type FormContent,
  type FormDefinition,
  FormsCommon,
  findSchemaWithId,
  getMember,
  getSchemaProperties,
  getSchemaProperty,
  integerRange,
  isInArray,
  isPropertyType,
  isRequired,
  isValidObject,
  type JsonSchema,
  type LocaleOverlay,
  parseJsonFromString,
  type QvFormat,
} from "#forms/definition";
import type { SchemaDefinition } from "../parameters.ts";

const isNumber = (value: unknown) => typeof value === "number";

const renamedKeywords: [standard: string, dialect: string, fits: (value: unknown) => boolean][] = [
  ["enum", "qvEnum", Array.isArray],
  ["minItems", "qvMinItems", isNumber],
  ["maxItems", "qvMaxItems", isNumber],
  ["minLength", "qvMinLength", isNumber],
  ["maxLength", "qvMaxLength", isNumber],
  ["minimum", "qvMinimum", isNumber],
  ["maximum", "qvMaximum", isNumber],
];

/** For the data types of numbers that are stored as text. */
const formatDefaults = new Map<unknown, QvFormat>([
  ["bigint", {}],
  ["numeric", { precision: 20 }],
  ["decimal", { precision: 9, scale: 2 }],
  ["currency", { precision: 9, scale: 2, currencyCode: "" }],
]);

/** Returns a copy; nothing for what is neither an object nor the JSON text of one. */
export function preprocessSchemaDefinition(input: unknown): SchemaDefinition | undefined {
  const definition =
    typeof input === "string" ? parseJsonFromString(input) : isValidObject(input) && deepCopy(input);
  if (!isValidObject(definition)) return undefined;
  preprocessSchemas([definition.schema, ...readList(definition.additionalSchemas)]);
  for (const { schema, additionalSchemas } of getOverlays(definition))
    [schema, ...readList(additionalSchemas)].forEach(renameSchemaKeywords);
  return definition;
}

export function preprocessFormDefinition(definition: FormDefinition): void {
  const content = readRecord(readRecord(definition).content) as Partial<FormContent>;
  const { schema, formSchema, additionalSchemas, additionalFormSchemas } = content;
  preprocessSchemas([schema, ...readList(additionalSchemas)]);
  preprocessSchema(formSchema, schema);
  for (const form of readList(additionalFormSchemas))
    preprocessSchema(form, findSchemaWithId(getMember(form, "$id"), additionalSchemas));
  for (const overlay of getOverlays(content)) {
    const rows = [overlay.additionalSchemas, overlay.additionalFormSchemas].flatMap(readList);
    [overlay.schema, overlay.formSchema, ...rows].forEach(renameSchemaKeywords);
  }
  preprocessDesignDefinition(content.design);
}

/** Date controls show their format as placeholder unless the design says otherwise. */
export function preprocessDesignDefinition(design: unknown): void {
  if (!FormsCommon.isValidDesign(design) || FormsCommon.isOldDesign(design)) return;
  for (const model of design.controls) {
    const runtime = model?.data?.runtime;
    if (isInArray(runtime?.dataType, ["date", "dateTime"])) runtime.useDefaultPlaceholder ??= true;
  }
}

export function preprocessSchemas(schemas: unknown): void {
  for (const schema of readList(schemas)) preprocessSchema(schema);
}

/**
 * Visits only the schema's own properties; the rows of grids are additional schemas.
 * @param base the schema that this one is laid over. A property that it declares keeps its limits.
 */
export function preprocessSchema(schema: unknown, base?: JsonSchema): void {
  if (!isValidObject(schema)) return;
  renameSchemaKeywords(schema);
  for (const [name, property] of getSchemaProperties(schema))
    if (!getSchemaProperty(base, name)) addDefaultLimits(property, isRequired(schema, name));
}

/** All that a translation needs: its limits are those of the schema that it is laid over. */
function renameSchemaKeywords(schema: unknown): void {
  if (!isValidObject(schema)) return;
  for (const [, property] of getSchemaProperties(schema)) preprocessSchemaProperty(property);
}

function addDefaultLimits(property: JsonSchema, isRequired: boolean): void {
  const { qvFormat } = property;
  const defaults = formatDefaults.get(qvFormat?.dataType);
  if (isPropertyType(property, "integer")) {
    property.qvMinimum ??= integerRange.qvMinimum;
    property.qvMaximum ??= integerRange.qvMaximum;
  } else if (isPropertyType(property, "string") && qvFormat && defaults) {
    if (isRequired) qvFormat.minDigits ??= 1;
    for (const [member, value] of Object.entries(defaults)) qvFormat[member] ??= value;
  }
}

/** A keyword that stands in several places takes its value from the first that is visited. */
export function preprocessSchemaProperty(property: JsonSchema): void {
  if (!isValidObject(property)) return;
  const { items } = property;
  for (const holder of [property, items]) {
    if (!Array.isArray(holder?.anyOf)) continue;
    for (const entry of holder.anyOf) moveKeywordsToRoot(property, entry);
    delete holder.anyOf;
  }
  moveKeywordsToRoot(property, items);
  renameKeywords(property, property);
  if (isValidObject(items) && Object.keys(items).length === 0) delete property.items;
}

export function moveKeywordsToRoot(property: JsonSchema, subSchema: unknown): void {
  if (!isValidObject(subSchema)) return;
  for (const keyword of ["qvOptions", "qvEnum"]) {
    if (Array.isArray(subSchema[keyword])) move(property, keyword, subSchema, keyword);
  }
  renameKeywords(property, subSchema);
}

export function renameKeywords(target: JsonSchema, source: JsonSchema): void {
  for (const [standard, dialect, fits] of renamedKeywords) {
    if (fits(source[standard])) move(target, dialect, source, standard);
  }
}

/** The target keeps a value that it has. */
function move(target: JsonSchema, to: string, source: JsonSchema, from: string): void {
  target[to] ??= source[from];
  delete source[from];
}

/** The partial schemas of each locale. */
function getOverlays(content: unknown): LocaleOverlay[] {
  return Object.values(readRecord(readRecord(content).localizations)).filter(isValidObject);
}
