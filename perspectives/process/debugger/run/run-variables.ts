import { isoTime } from "#base/date";
import { exactNumber, isRecord, type JsonRecord, readJson, readList, readRecord, readText } from "#base/json";
import type { WorkflowVariable } from "#content/variables";
import type { DebugActivity } from "./debug-activity.ts";

export type Variables = readonly WorkflowVariable[];

/** The variable types for the types of data objects that the service knows by another name. */
export const variableTypes: Readonly<Record<string, string>> = {
  int: "integer",
  bigInteger: "long",
  bigDecimal: "double",
  currency: "json",
  enum: "string",
};

/** The variables with which a run begins: the data objects among the properties of the process. */
export const loadModelVariables = (properties: JsonRecord): WorkflowVariable[] =>
  unquoteDataProperties(readList(readRecord(properties.dataproperties).items).map(readRecord))
    .filter((item) => readText(item.dataproperty_name) !== "")
    .map((item) => {
      const type = readText(item.dataproperty_type) || "string";
      return {
        name: readText(item.dataproperty_name),
        type: type === "datetime" ? "date" : (variableTypes[type] ?? type),
        value: dataPropertyValue(item),
        encryption: String(item.dataproperty_encryptData) === "true",
        scope: "local",
      };
    });

/** Removes the service's quotes around a text, but not those that make it a JSON string. */
const unquoteDataProperties = (items: readonly JsonRecord[]): JsonRecord[] =>
  items.map((item) => {
    const { dataproperty_type: type, dataproperty_value: value } = item;
    if (typeof value !== "string" || (type === "json" && readJson(value) !== undefined)) return item;
    return { ...item, dataproperty_value: value.replace(/^"(.*)"$/s, "$1") };
  });

/** The value of a data object. JSON stays text. */
export function dataPropertyValue({
  dataproperty_type: type,
  dataproperty_value: value,
}: JsonRecord): unknown {
  if (type === "boolean") return value !== "false" && value !== "False" && Boolean(value);
  if (type === "long" || type === "bigInteger") return exactNumber(value);
  // The service refuses a text that is no number, and says so.
  if (type === "int" || type === "double" || type === "bigDecimal")
    return Number.isNaN(Number(value)) ? value : Number(value);
  if (type !== "datetime" && type !== "date") return value;
  // The service refuses a text that is no date, even an empty one.
  return isoTime(String(value).replace(modelDate, "$3-$1-$2T$4")) || value || null;
}

/** The `datePattern` of all models: "01-31-2030 08:00". */
const modelDate = /^(\d\d)-(\d\d)-(\d{4}) (\d\d:\d\d)$/;

/** Replaces the variables of the same names, and appends the others. */
export const withVariables = (variables: Variables, changed: Variables): WorkflowVariable[] => [
  ...new Map([...variables, ...changed].map((variable) => [variable.name, variable])).values(),
];

/**
 * Applies what a temporary instance did to the variables that it was `sent`. All others keep their present values,
 * which another path or the developer may have changed in the meantime.
 */
export function mergeReturned(
  variables: Variables,
  sent: Variables,
  returned: Variables,
): WorkflowVariable[] {
  const textOf = ({ name, type, value }: WorkflowVariable) => JSON.stringify([name, type, value]);
  const unchanged = new Set(sent.map(textOf));
  const removed = new Set(sent.map(({ name }) => name));
  const encrypted = new Set(variables.flatMap(({ name, encryption }) => (encryption ? [name] : [])));
  for (const { name } of returned) removed.delete(name);
  return withVariables(
    variables.filter(({ name }) => !removed.has(name)),
    returned
      .filter((variable) => !unchanged.has(textOf(variable)))
      .map((variable) => (encrypted.has(variable.name) ? { ...variable, encryption: true } : variable)),
  );
}

/** Writes the overridden assignments into the outcome of a multi-instance user task. */
export function mergeTaskOverride(
  { properties, taskOverride }: DebugActivity,
  variables: Variables,
): Variables {
  if (!taskOverride?.length) return variables;
  const name = readText(properties.outcomevariable) || "$OUTCOME";
  const outcome = variables.find((variable) => variable.name === name);
  if (!outcome) console.warn("Did not find variable with that name!");
  else if (properties.tasktype !== "approval" && properties.tasktype !== "default")
    console.warn("Other task types than approval and default not implemented yet");
  else if (!isRecord(outcome.value)) console.log("Nothing to change");
  else {
    const taskAssignments = readList(outcome.value.taskAssignments).map((entry, position) => {
      const override = taskOverride.find(({ index }) => index === position);
      return override ? { ...readRecord(entry), assignment: override.assignment } : entry;
    });
    return withVariables(variables, [{ ...outcome, value: { ...outcome.value, taskAssignments } }]);
  }
  return variables;
}
