import { isoTime } from "#base/date";
import { ExactNumber, readExactJson, readList, readRecord, readText } from "#base/json";
import type { TypedValue } from "#shell/widgets";

/** A variable of an instance or a task, as the services take and give it. */
export interface WorkflowVariable {
  name: string;
  /** string, json, integer, long, double, boolean, date or datetime. */
  type: string;
  value: unknown;
  encryption: boolean;
  scope: string;
}

export function readVariable(value: unknown): WorkflowVariable | null {
  const variable = readRecord(value);
  const name = readText(variable.name);
  if (name === "") return null;
  const given = variable.value ?? null;
  const type = readText(variable.type) || typeOfValue(given);
  return {
    name,
    type,
    // Some services give JSON as its text.
    value: type === "json" && typeof given === "string" ? (readExactJson(given) ?? given) : given,
    encryption: variable.encryption === true,
    scope: readText(variable.scope) || "local",
  };
}

/** The type of a value that comes without one. */
export function typeOfValue(value: unknown): string {
  if (value instanceof Date) return "date";
  if (value instanceof ExactNumber) return "long";
  if (typeof value === "number") return "double";
  // A check box would make a text otherwise.
  if (typeof value === "boolean") return "boolean";
  return typeof value === "object" && value !== null ? "json" : "string";
}

export const readVariables = (value: unknown): WorkflowVariable[] =>
  readList(value)
    .map(readVariable)
    .filter((variable) => variable !== null);

/** What people may see of a value. An encrypted one is for the process alone. */
export const visibleValue = ({ value, encryption }: WorkflowVariable): unknown => (encryption ? null : value);

/** The value of the variable of that name; undefined if there is none. */
export const variableValue = (variables: readonly WorkflowVariable[], name: string): unknown =>
  variables.find((variable) => variable.name === name)?.value;

export const unencrypted = (variable: WorkflowVariable): WorkflowVariable => ({
  ...variable,
  encryption: false,
});

/** What was entered in a `TypedValueListEditor`, ready to be sent. */
export const toWorkflowVariables = (rows: readonly TypedValue[]): WorkflowVariable[] =>
  rows.map(({ name, type, value }) => ({
    encryption: false,
    scope: "local",
    name,
    type,
    value: type === "date" && typeof value === "string" ? isoTime(value) || value : value,
  }));
