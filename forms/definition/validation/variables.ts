/** `${name}` placeholders in texts. One that names no variable stays as it is. */
import { parseNumber } from "#base/culture";
import type { JsonSchema } from "../schema.ts";
import { getMember } from "../values.ts";
import type { KeywordCheck } from "./data-context.ts";

/**
 * A name is anything up to the next brace, even nothing. `replace` and `matchAll` don't carry a
 * search position between calls, so the global expression can be shared.
 */
const placeholders = /\$\{([^}]*)\}/g;

/** Changes the validated data. `pad` is the least number of digits of a whole number that is written as text. */
export const resolveVariables: KeywordCheck = function (options, text, schema, dataContext) {
  const { parentData, parentDataProperty } = dataContext;
  // The result is written into the parent, so a text at the root, which has none, stays as it is.
  if (typeof text !== "string" || !this.qvVariables || !parentData || parentDataProperty === undefined)
    return [];
  const resolved = text.replace(placeholders, (placeholder, name) => {
    const value = getMember(this.qvVariables, name);
    // Without a `pad`, as when the option is just `true`, this is NaN, which `padStart` takes as
    // 0.
    return value === undefined ? placeholder : formatVariable(value, Number(getMember(options, "pad")));
  });
  // Only a text that is a single placeholder can take the schema's type: for an integer "${n}"
  // becomes the number 7, whereas "No. ${n}" stays text.
  const isWholeText = /^\$\{[^}]*\}$/.test(text);
  if (resolved !== text)
    Reflect.set(parentData, parentDataProperty, isWholeText ? toSchemaType(resolved, schema) : resolved);
  return [];
};

/**
 * A name is listed as often as it occurs. Only own members count, so "${toString}" is reported as
 * unknown.
 */
export const checkVariables: KeywordCheck = function (_options, text, _schema, { instancePath }) {
  if (typeof text !== "string" || !this.qvVariables) return [];
  const variables = [...text.matchAll(placeholders)]
    .map(([, name = ""]) => name)
    .filter((name) => getMember(this.qvVariables, name) === undefined);
  if (variables.length === 0) return [];
  const subject = variables.length === 1 ? "a variable that does" : `${variables.length} variables that do`;
  const message = `contains ${subject} not exist (${variables.join(", ")})`;
  return [{ instancePath, message, params: { num_variables: variables.length, variables } }];
};

/**
 * Padding applies to the digits alone, so -7 with a pad of 3 gives "-007". Null becomes an empty
 * text, and other objects become JSON.
 */
function formatVariable(value: unknown, pad: number): string {
  if (typeof value === "object") return value === null ? "" : JSON.stringify(value);
  return Number.isInteger(value)
    ? String(value).replace(/\d+/, (digits) => digits.padStart(pad, "0"))
    : String(value);
}

/**
 * For a boolean, a text other than "true" or "false" stays text.
 */
function toSchemaType(text: string, { type }: JsonSchema): unknown {
  if (type === "number" || type === "integer") return parseNumber(text);
  return type === "boolean" && (text === "true" || text === "false") ? text === "true" : text;
}
