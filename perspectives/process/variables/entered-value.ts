import { isoTime } from "#base/date";
import { ExactNumber, exactNumber } from "#base/json";
import type { WorkflowVariable } from "#content/variables";

/**
 * What was entered in a form as a variable takes it. The variable keeps its type if that can hold all of the value, else
 * it gets that of the field: an amount that was round so far may get cents, and a choice may follow a number or a day.
 */
export function toVariableValue(
  value: unknown,
  fieldType: string,
  storedType = fieldType,
): Pick<WorkflowVariable, "type" | "value"> {
  if (value === "" || value === null || value === undefined)
    return { type: storedType, value: storedType === "string" ? (value ?? null) : null };
  const kept = hold(value, storedType);
  return kept === undefined
    ? { type: fieldType, value: hold(value, fieldType) ?? value }
    : { type: storedType, value: kept };
}

/** The value in the form of a type; undefined if that would lose some of it. */
function hold(value: unknown, type: string): unknown {
  switch (type) {
    case "string":
      return isStructure(value) ? undefined : String(value);
    case "json":
      return isStructure(value) ? value : undefined;
    case "boolean":
      // The values of choices are texts.
      return [true, false].find((truth) => value === truth || value === String(truth));
    case "date":
    case "datetime":
      return typeof value === "number" ? undefined : isoTime(value) || undefined;
    case "integer":
      return Math.abs(Number(toNumber(value))) < 2 ** 31 ? hold(value, "long") : undefined;
    case "long": {
      const number = toNumber(value);
      const digits = String(number);
      const isHeld = /^-?\d+$/.test(digits) && BigInt.asIntN(64, BigInt(digits)) === BigInt(digits);
      return isHeld ? number : undefined;
    }
    case "double":
      return toNumber(value);
    default:
      return value;
  }
}

const isStructure = (value: unknown): value is object =>
  typeof value === "object" && value !== null && !(value instanceof ExactNumber);

/** Forms give the digits of some numbers as a text. With a leading zero, they are a code, such as a postcode. */
function toNumber(value: unknown): number | ExactNumber | undefined {
  if (typeof value === "number" || value instanceof ExactNumber) return value;
  return typeof value === "string" && /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/.test(value)
    ? exactNumber(value)
    : undefined;
}
