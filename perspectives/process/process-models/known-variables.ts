import { type JsonRecord, parseExactJson, readList, readRecord, readText, storedValue } from "#base/json";
import { dataPropertyValue, variableTypes } from "#perspectives/process/debugger/run";
import { newTypedValue, type TypedValue, typesOfService, updateTypedValue } from "#shell/widgets";

/** A variable that a start can set. Its value is the model's default, or else the empty one of its type, such as 0. */
export interface KnownVariable extends TypedValue {
  hasDefault: boolean;
}

/** The variables of a model that a start can set. A case holds them as JSON text. */
export const knownVariables = (model: JsonRecord): KnownVariable[] =>
  readList(readRecord(storedValue(readRecord(model.properties).dataproperties)).items)
    .map(readRecord)
    // Form data is supplied by its form, and a start with a read-only variable is refused.
    .filter(({ property_type, writable }) => property_type !== "form" && String(writable) !== "false")
    .filter((item) => readText(item.dataproperty_name) !== "")
    .map(toKnownVariable);

function toKnownVariable(item: JsonRecord): KnownVariable {
  const dataType = readText(item.dataproperty_type);
  const known = variableTypes[dataType] ?? dataType;
  const type = typesOfService("workflow").includes(known) ? known : "string";
  const empty = { ...newTypedValue(type), name: readText(item.dataproperty_name) };
  // Processes store an empty default, and cases none.
  const hasDefault = (item.dataproperty_value ?? "") !== "";
  const [variable = empty] = hasDefault
    ? updateTypedValue([empty], 0, "value", dataPropertyDefault(item))
    : [empty];
  return { ...variable, hasDefault };
}

/** The default value of a data object. */
function dataPropertyDefault(item: JsonRecord): unknown {
  const { dataproperty_type: type, dataproperty_value: value, dataproperty_name: name } = item;
  if (type !== "json" || typeof value !== "string") return dataPropertyValue(item);
  try {
    return parseExactJson(value);
  } catch (error) {
    console.error("Error parsing JSON default value for data property", name, error);
    return value;
  }
}
