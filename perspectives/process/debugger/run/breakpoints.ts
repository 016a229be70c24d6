import { readMoment } from "#base/date";
import type { Variables } from "./run-variables.ts";

const ordered = ["string", "date", "number", "long", "double", "integer"];

export const BreakpointOperators = [
  { name: "eq", display: "==", appliesTo: [...ordered, "boolean"] },
  { name: "ne", display: "!=", appliesTo: [...ordered, "boolean"] },
  { name: "gt", display: ">", appliesTo: ordered },
  { name: "lt", display: "<", appliesTo: ordered },
  { name: "ge", display: ">=", appliesTo: ordered },
  { name: "le", display: "<=", appliesTo: ordered },
];

/** From the largest unit to the smallest. */
export const granularities = ["year", "month", "day", "hour", "minute", "second"];

export interface BreakpointCondition {
  varName: string;
  /** The name of one of the `BreakpointOperators`. */
  operator: string;
  value: unknown;
  /** The unit to which dates are truncated before they are compared; "second" by default. */
  granularity?: string;
}

export type Breakpoint = { isDisabled?: boolean } & (
  | { type: "activity"; actId: string }
  | ({ type: "variable" } & BreakpointCondition)
);

export const isDateType = (type: string): boolean => type === "date" || type === "datetime";

export function evaluateCondition(variables: Variables, condition: BreakpointCondition): boolean {
  const { varName, operator, value, granularity = "second" } = condition;
  const variable = variables.find(({ name }) => name === varName);
  if (!variable) {
    console.log(`Variable ${varName} not found`, condition);
    return false;
  }
  const sides = [variable.value, value];
  const [left, right] = isDateType(variable.type) ? sides.map((side) => truncate(side, granularity)) : sides;
  if (operator === "eq") return left === right;
  if (operator === "ne") return left !== right;
  const order = compare(left, right);
  const holds = { gt: order > 0, ge: order >= 0, lt: order < 0, le: order <= 0 }[operator];
  if (holds === undefined) console.log(`Operator ${operator} not valid`);
  return holds ?? false;
}

/** Two texts by their character codes, all else as numbers; NaN if there is no order. */
function compare(left: unknown, right: unknown): number {
  if (typeof left === "string" && typeof right === "string")
    return Number(left > right) - Number(left < right);
  return Number(left ?? Number.NaN) - Number(right ?? Number.NaN);
}

/** A number that orders dates by their local time, down to the unit. */
function truncate(value: unknown, unit: string): number {
  const date = readMoment(value);
  if (!date) return Number.NaN;
  const parts = [
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
  ];
  return parts.slice(0, granularities.indexOf(unit) + 1).reduce((sum, part) => sum * 60 + part, 0);
}
