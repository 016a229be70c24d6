import { isRecord, recordOf } from "../model/json-value.ts";
import type { Properties } from "../model/model-json.ts";

/** A property as text; empty if there is none. */
export const textOf = (properties: Properties, name: string): string => {
  const value = Object.hasOwn(properties, name) ? properties[name] : undefined;
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean"
    ? `${value}`.trim()
    : "";
};

export const isOn = (properties: Properties, name: string): boolean => textOf(properties, name) === "true";

/** Whether anything is there: a text, or a record or list with content. */
export function isGiven(value: unknown): boolean {
  if (typeof value === "string") return value.trim() !== "";
  if (Array.isArray(value)) return value.some(isGiven);
  return isRecord(value) ? Object.values(value).some(isGiven) : value !== undefined && value !== null;
}

/** The condition of a flow, as far as it is a text. */
export function conditionText(properties: Properties): string {
  const { staticValue } = conditionRecord(properties);
  return typeof staticValue === "string" ? staticValue.trim() : "";
}

/** Conditions can also be put together from variables. */
export function hasCondition(properties: Properties): boolean {
  const { type, staticValue, ...others } = conditionRecord(properties);
  return isGiven(staticValue) || isGiven(others);
}

function conditionRecord({ conditionexpression }: Properties): Record<string, unknown> {
  const value = recordOf(conditionexpression);
  const expression = isRecord(value) ? value.expression : value;
  return isRecord(expression) ? expression : { staticValue: expression };
}
