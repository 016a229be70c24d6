import { isoTime } from "#base/date";
import { exactNumber, isRecord, readExactJson } from "#base/json";
import { digitsOrText, numberProblem, withoutUnit } from "#base/number";
import { visibleValue, type WorkflowVariable } from "#content/variables";
import { dataTypeOf } from "#shell/widgets";

/** A variable that is being changed. Its value is what was typed, for a number its digits, until `finishVariable` reads it. */
export interface EditedVariable extends WorkflowVariable {
  valid: boolean;
  changed: boolean;
}

const numbers = new Set(["integer", "long", "double"]);
const dates = new Set(["date", "datetime"]);

const isObject = (value: unknown): value is object => isRecord(value) || Array.isArray(value);

/** Whether a value is a number, or the digits of one, that a type can hold. */
const isNumeric = (type: string, value: unknown): boolean =>
  numberProblem(String(value), dataTypeOf(type)) === undefined;

const isEmpty = (value: unknown): boolean => value === "" || value === null || value === undefined;

/** The parsed JSON, or undefined if it is invalid. */
const parse = (text: unknown): unknown => readExactJson(String(text ?? ""));

function isValid(type: string, value: unknown): boolean {
  if (type === "json") return isObject(value) || parse(value) !== undefined;
  return !numbers.has(type) || isEmpty(value) || isNumeric(type, value);
}

/** An encrypted value isn't shown, only replaced. */
export function editVariable(variable: WorkflowVariable): EditedVariable {
  const value = visibleValue(variable);
  if (variable.encryption) return { ...variable, value, valid: true, changed: false };
  const { type } = variable;
  const given = type === "json" && !isObject(value) ? (parse(value) ?? value) : value;
  return { ...variable, value: given, valid: isValid(type, given), changed: false };
}

export const changeValue = (variable: EditedVariable, value: unknown): EditedVariable => ({
  ...variable,
  value,
  valid: isValid(variable.type, value),
  changed: true,
});

/** Converts the value to the new type. */
export const changeType = (variable: EditedVariable, type: string): EditedVariable => ({
  ...variable,
  type,
  value: convert(variable, type),
  valid: true,
  changed: true,
});

/** The variable as the services take it: texts that were typed for numbers and JSON become values. */
export function finishVariable({ valid: _, changed: __, ...variable }: EditedVariable): WorkflowVariable {
  const { type, value } = variable;
  if (isEmpty(value) && (numbers.has(type) || dates.has(type))) return { ...variable, value: null };
  if (numbers.has(type)) return { ...variable, value: toNumber(type, value) };
  return type === "json" && !isObject(value) ? { ...variable, value: parse(value) } : variable;
}

function convert({ type, value }: EditedVariable, next: string): unknown {
  if (next === "date") return isoTime(String(value ?? "")) || null;
  if (numbers.has(next)) {
    const digits = isNumeric(next, value) ? value : digitsOrText(withoutUnit(String(value)));
    return isNumeric(next, digits) ? toNumber(next, digits) : 0;
  }
  if (next === "boolean") return value !== "false" && value !== "False" && Boolean(value);
  if (next === "json") return isObject(value) ? value : (parse(value) ?? {});
  return next === "string" ? toText(type, value) : value;
}

const toNumber = (type: string, value: unknown): unknown =>
  type === "long" ? exactNumber(value) : Number(value);

function toText(type: string, value: unknown): unknown {
  if (isEmpty(value)) return value;
  if (isObject(value)) return JSON.stringify(value);
  if (type === "boolean") return value ? "True" : "False";
  return numbers.has(type) ? String(value) : value;
}
