/*
 * Checks attribute values and brings them into the form that is kept. `checkValue` deals with
 * missing values and lists, `checkOne` applies the rule of the data type and leaves numbers and
 * people to functions of their own. The first value that doesn't fit ends the check with a 400
 * that names the attribute.
 */
import { decimalsOf, digitsOf, HttpError, isNumeric, type Numeric, readNumber } from "#sandbox/kernel";
import type { Attribute } from "./definitions/attribute.ts";
import { findPerson } from "./principals.ts";

const INTEGER_BOUND = 2 ** 31;
const BIGINT_BOUND = 2n ** 63n;
const DAY = /^\d{4}-\d{2}-\d{2}/;
/**
 * The zone is required because a time without one would be read in the zone of the machine.
 */
const MOMENT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}.*(?:Z|[+-]\d{2}:?\d{2})$/;

/** Checks a value against its attribute and gives it the form in which it is kept. */
export function checkValue(attribute: Attribute, value: unknown): unknown {
  // Comes before the list check, so a repeating attribute may be missing too. An empty list stays
  // an empty list.
  if (value === null || value === undefined) return null;
  if (!attribute.repeating) return checkOne(attribute, value);
  if (!Array.isArray(value)) throw invalid(attribute, "a list of values");
  return value.map((one) => checkOne(attribute, one));
}

function checkOne(attribute: Attribute, value: unknown): unknown {
  switch (attribute.data_type) {
    case "string":
    case "id": {
      if (typeof value !== "string") throw invalid(attribute, "a text");
      if (attribute.size && value.length > attribute.size) {
        throw invalid(attribute, `a text of at most ${attribute.size} characters`);
      }
      return value;
    }
    case "boolean":
      if (typeof value !== "boolean") throw invalid(attribute, "true or false");
      return value;
    case "date":
      // The pattern checks the shape, `Date.parse` the content: 2025-13-01T12:00Z has the right
      // shape but no such month.
      if (typeof value !== "string" || !MOMENT.test(value) || Number.isNaN(Date.parse(value))) {
        throw invalid(attribute, "a date with time and zone, such as 2025-06-30T12:00:00.000Z");
      }
      // Kept in UTC: 12:00 at +02:00 becomes 10:00:00.000Z.
      return new Date(value).toISOString();
    case "localdate":
      // Callers also send a date with a time; its day counts.
      if (typeof value !== "string" || !DAY.test(value) || Number.isNaN(Date.parse(value))) {
        throw invalid(attribute, "a date such as 2025-06-30");
      }
      // Cut from the text, not converted: 2025-06-30T00:30+02:00 keeps the 30th, though it is
      // still the 29th in UTC.
      return value.slice(0, 10);
    case "user":
      return checkPerson(attribute, value);
    default:
      return checkNumber(attribute, value);
  }
}

function checkNumber(attribute: Attribute, value: unknown): Numeric {
  const { data_type: type, precision, scale } = attribute;
  // Text is accepted for the types whose values can exceed what a JavaScript number holds exactly.
  const takesText = type !== "integer" && type !== "double";
  const number = takesText && typeof value === "string" ? readNumber(value) : value;
  if (!isNumeric(number)) throw invalid(attribute, "a number");
  const digits = digitsOf(number);
  const isWhole = /^-?\d+$/.test(digits);
  if (type === "integer" && !(isWhole && Math.abs(Number(digits)) < INTEGER_BOUND)) {
    throw invalid(attribute, "a whole number of at most 32 bits");
  }
  // `asIntN` wraps to 64 bits, so only a number that fits comes back unchanged. `isWhole` must be
  // tested first, since `BigInt` throws on "1.5".
  if (type === "bigint" && !(isWhole && BigInt.asIntN(64, BigInt(digits)) === BigInt(digits))) {
    throw invalid(attribute, `a whole number below ${BIGINT_BOUND}`);
  }
  if (takesText && precision) {
    // Counts the digits before the point: "-1234.5" gives 4. With precision 10 and scale 2, at
    // most 8 are allowed.
    const whole = digits.replace(/^-|\..*$/g, "").length;
    if (decimalsOf(digits) > scale || whole > precision - scale) {
      throw invalid(attribute, `a number of at most ${precision} digits, ${scale} of them decimals`);
    }
  }
  return number;
}

/** People come as records, as JSON texts of these, as ids or as addresses. */
function checkPerson(attribute: Attribute, value: unknown): unknown {
  // A record is turned into text so that it takes the same path as one sent as JSON text.
  const text = typeof value === "string" ? value : JSON.stringify(value);
  const given = text.startsWith("{") ? parse(text) : text;
  const identity = typeof given === "object" ? (given.id ?? given.email) : given;
  const person = typeof identity === "string" ? findPerson(identity) : undefined;
  if (!person) throw invalid(attribute, "a person", `Unknown identity: ${identity}`);
  // Gives the known record, so other fields that the caller sent are dropped.
  return person;
}

function parse(text: string): { id?: unknown; email?: unknown } {
  try {
    return JSON.parse(text);
  } catch {
    // Broken JSON becomes a record without identity, which `checkPerson` refuses with a 400
    // instead of letting the syntax error through.
    return {};
  }
}

function invalid(
  { name, data_type }: Attribute,
  expected: string,
  details = `${name} has the data type ${data_type}`,
): HttpError {
  return new HttpError(400, `The attribute ${name} takes ${expected}`, {
    errorCode: "INVALID_ATTRIBUTE_VALUE",
    details,
  });
}
