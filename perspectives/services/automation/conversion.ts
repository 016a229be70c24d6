/** Converts what was found for an input to the input's type. */
import { isoTime } from "#base/date";
import { exactNumber, parseExactJson, textOrJson } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import { isUserInput, literalText, readStepReference, sessionNameOf } from "./references.ts";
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
  return type === "string" ? success({ name, type, value: textOrJson(answer) }) : cannotCast(what, mapping);
}

/** Everybody who may see an instance can read its variables, but not those that it keeps encrypted. */
export const encrypted = (input: ResolvedInput): WorkflowVariable => ({
  ...input,
  encryption: true,
  scope: "local",
});

export function putTokenInVariable(token: string, mapping: VariableMapping): Result<ResolvedInput> {
  if (token === "") return failure("Authentication error, check console.");
  return mapping.type === "string" ? castValue(token, mapping) : cannotCast("tokenService result", mapping);
}

/** A type without a parser takes the value as it is. For the others, an empty text is no value. */
export function castValue(found: unknown, mapping: VariableMapping): Result<ResolvedInput> {
  const { name, type } = mapping;
  const text = textOrJson(found);
  const parse = parsers.get(type);
  if (!parse) return success({ name, type, value: type === "string" ? text : found });
  const value = text.trim() === "" ? null : parse(text.trim());
  if (value !== undefined) return success({ name, type, value });
  return failure(`The value "${text}" is no ${type}, as the input ${name} needs. ${howToWrite.get(type)}`);
}

/** How to write a value of its type into an input; undefined if it is one, or is found only by the run. */
export function literalProblem({ type, value }: VariableMapping): string | undefined {
  const isFound = readStepReference(value) || (sessionNameOf(value) && !isUserInput(value));
  return isFound || castValue(literalText(value), { name: "", type, value }).ok
    ? undefined
    : howToWrite.get(type);
}

/** What a field for a literal of the type shows while it is empty. */
export const exampleOf = (type: string): string | undefined =>
  type === "date" ? "2025-03-31T08:30" : undefined;

const howToWrite = new Map([
  ["integer", "Write a whole number, such as 12."],
  ["long", "Write a whole number, such as 12."],
  ["double", "Write a number with a point, such as 12.5."],
  ["boolean", "Write true or false."],
  ["date", "Write a date as 2025-03-31, or with its time as 2025-03-31T08:30."],
  ["json", "Write valid JSON."],
]);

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
  ["date", (text) => isoTime(text) || undefined],
  ["json", parseJson],
]);
