/** Converts what was found for an input to the input's type. */
import { asText, exactNumber, parseExactJson } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import type { ResolvedInput, VariableMapping } from "./steps.ts";

const cannotCast = (what: string, { name, type }: VariableMapping) =>
  failure(`${what} cannot be cast into variable type ${type} for variable ${name}`);

/** A service's whole answer fits only into a string or a json input. `what` names it in the failure. */
export function castAnswer(
  what: string,
  answer: unknown,
  mapping: VariableMapping,
): Result<ResolvedInput | WorkflowVariable> {
  const { name, type } = mapping;
  if (type === "json") return success({ encryption: false, scope: "local", name, type, value: answer });
  return type === "string" ? success({ name, type, value: asText(answer) }) : cannotCast(what, mapping);
}

export function putTokenInVariable(token: string, mapping: VariableMapping): Result<ResolvedInput> {
  if (token === "") return failure("Authentication error, check console.");
  return mapping.type === "string" ? castValue(token, mapping) : cannotCast("tokenService result", mapping);
}

/** A type without a parser takes the value as it is. For the others, an empty text is no value. */
export function castValue(found: unknown, mapping: VariableMapping): Result<ResolvedInput> {
  const { name, type } = mapping;
  const text = asText(found);
  const parse = parsers.get(type);
  if (!parse) return success({ name, type, value: type === "string" ? text : found });
  const value = text.trim() === "" ? null : parse(text.trim());
  return value === undefined ? cannotCast(`The value "${text}"`, mapping) : success({ name, type, value });
}

const parseWhole = (text: string): unknown => (/^[+-]?\d+$/.test(text) ? exactNumber(text) : undefined);

/** A plain text, such as an id, is a JSON string. */
function parseJson(text: string): unknown {
  try {
    return parseExactJson(text);
  } catch {
    return /^[[{]/.test(text) ? undefined : text;
  }
}

/** Each returns undefined for a text that isn't of its type. */
const parsers = new Map<string, (text: string) => unknown>([
  ["integer", parseWhole],
  ["long", parseWhole],
  ["double", (text) => (Number.isFinite(Number(text)) ? Number(text) : undefined)],
  ["boolean", (text) => (/^(true|false)$/i.test(text) ? /^true$/i.test(text) : undefined)],
  ["date", (text) => (Number.isNaN(Date.parse(text)) ? undefined : new Date(text).toISOString())],
  ["json", parseJson],
]);
