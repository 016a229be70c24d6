/*
 * Turns untyped request data into the values the route handlers work with, and turns bad input
 * into HTTP errors. A handler reads its body with bodyFields and picks fields from the result. For
 * variables, readVariables hands each entry to readVariable, which lets the engine build the
 * variable inside attempt.
 */
import {
  asFields,
  type Call,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  requireText,
} from "#sandbox/kernel";
import { Problem, toVariable, type Variable, type VariableType, variableTypes } from "#sandbox/models/engine";

export {
  asFields,
  type Fields,
  malformed,
  optionalList,
  optionalText,
  requireText,
} from "#sandbox/kernel";

export const missing = (kind: string, id = ""): HttpError =>
  new HttpError(404, `There is no ${kind} ${id}`, { errorCode: "NOT_FOUND" });

export const conflict = (message: string): HttpError =>
  new HttpError(409, message, { errorCode: "CONFLICT" });

export const bodyFields = async (call: Call): Promise<Fields> => asFields(await call.body(), "The body");

/** Runs `action`, and answers a `Problem` from the engine as a client error. */
export function attempt<Result>(action: () => Result): Result {
  try {
    return action();
  } catch (error) {
    // Anything but a Problem is rethrown unchanged. A promise returned by the action isn't awaited
    // here, so its rejection passes this catch by.
    throw error instanceof Problem ? malformed(error.message) : error;
  }
}

export const readVariables = (given: unknown): Variable[] =>
  optionalList({ variables: given }, "variables").map((entry) => {
    const fields = asFields(entry, "A variable");
    return readVariable(requireText(fields, "name"), fields);
  });

export function readVariable(name: string, { type, value, encryption }: Fields): Variable {
  if (type && !variableTypes.includes(type as VariableType)) {
    throw malformed(`The variable ${name} has the unknown type ${type}`);
  }
  // An empty type counts as none given, so toVariable gets undefined for it.
  const variable = attempt(() => toVariable(name, value, (type || undefined) as VariableType | undefined));
  // Only a strict true marks the variable as encrypted; 1 or "true" leaves it as it was built.
  return encryption === true ? { ...variable, encryption: true } : variable;
}
