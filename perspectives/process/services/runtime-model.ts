import { type JsonRecord, readJson, readRecord, readText } from "#base/json";

/*
 * The workflow service stores models in a form of its own: a user task names its form by two properties, and comes back
 * with one of them spelled otherwise; JSON values are wrapped in an extra pair of quotes. The modeler knows a form by one id,
 * "<key>|<version>".
 */

/** Converts a stored model to the modeler's form. Applied twice, it would remove quotes that belong to a value. */
export const fromRuntimeModelJson = (model: JsonRecord): JsonRecord =>
  changeTasks(changeData(model, readDataProperty), joinFormId);

/** The modeler's model as the service stores it. */
export const toRuntimeModelJson = (model: JsonRecord): JsonRecord =>
  changeTasks(changeData(model, writeDataProperty), splitFormId);

/** Converts a model from a file, which may be in the service's form or the modeler's, to the modeler's. */
export const fromImportedModelJson = (model: JsonRecord): JsonRecord =>
  changeTasks(changeData(model, importDataProperty), joinFormId);

/** A model from a file as it is sent to the service. */
export const importedModelJson = (model: JsonRecord): JsonRecord =>
  toRuntimeModelJson(fromImportedModelJson(model));

type Change = (record: JsonRecord) => JsonRecord;

function changeData(model: JsonRecord, change: Change): JsonRecord {
  const properties = readRecord(model.properties);
  const data = readRecord(properties.dataproperties);
  if (!Array.isArray(data.items)) return model;
  const items = data.items.map((item) => change(readRecord(item)));
  return { ...model, properties: { ...properties, dataproperties: { ...data, items } } };
}

/** User tasks can be at any depth: in pools, lanes and sub-processes. */
export function changeTasks(shape: JsonRecord, change: Change): JsonRecord {
  const { childShapes } = shape;
  const isTask = readRecord(shape.stencil).id === "UserTask";
  return {
    ...shape,
    ...(isTask && { properties: change(readRecord(shape.properties)) }),
    ...(Array.isArray(childShapes) && {
      childShapes: childShapes.map((child) => changeTasks(readRecord(child), change)),
    }),
  };
}

function joinFormId(properties: JsonRecord): JsonRecord {
  const { formVersionId, formDataVariableName, ...others } = properties;
  const key = readText(others.formkeydefinition);
  if (key === "") return properties;
  const version = readText(others.formversionid) || readText(formVersionId);
  return {
    ...others,
    // A form without a version goes by its key alone, which saving turns back into the same reference.
    formversionid: version.includes("|") ? version : ["", key].includes(version) ? key : `${key}|${version}`,
    formdatavariablename: readText(others.formdatavariablename) || readText(formDataVariableName),
  };
}

function splitFormId(properties: JsonRecord): JsonRecord {
  const form = readText(properties.formversionid);
  const [formkeydefinition = "", formversionid = "", ...more] = form.split("|");
  return {
    ...properties,
    formkeydefinition,
    formversionid: more.length === 0 ? formversionid : "",
    formdatavariablename: form === "" ? "" : readText(properties.formdatavariablename),
  };
}

function readDataProperty(item: JsonRecord): JsonRecord {
  const { dataproperty_value: value, dataproperty_type, property_type } = item;
  if (typeof value !== "string") return item;
  if (property_type === "form") return { ...item, dataproperty_value: readFormContent(value) };
  return dataproperty_type === "json" ? { ...item, dataproperty_value: withoutQuotes(value) } : item;
}

/** Removes the service's quotes, but not those of a value that is a JSON string. */
function importDataProperty(item: JsonRecord): JsonRecord {
  const value = readText(item.dataproperty_value);
  const isQuoted = /^".*"$/s.test(value) && (isJson(withoutQuotes(value)) || !isJson(value));
  return isQuoted ? readDataProperty(item) : item;
}

const isJson = (text: string): boolean => readJson(text) !== undefined;

function writeDataProperty(item: JsonRecord): JsonRecord {
  const { property_type, ...others } = item;
  return property_type === null ? others : item;
}

const withoutQuotes = (text: string): string => text.replace(/^"/, "").replace(/"$/, "");

/** The fields of a form, as the modeler has put them there; another text stays as it is. */
function readFormContent(text: string): unknown {
  const content = readJson(withoutQuotes(text));
  return content === undefined ? text : content;
}
