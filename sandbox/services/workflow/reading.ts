import {
  asFields,
  type Call,
  type Fields,
  malformed,
  optionalList,
  Refusal,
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

export const missing = (kind: string, id = ""): Refusal =>
  new Refusal(404, `There is no ${kind} ${id}`, { errorCode: "NOT_FOUND" });

export const conflict = (message: string): Refusal => new Refusal(409, message, { errorCode: "CONFLICT" });

export const bodyFields = async (call: Call): Promise<Fields> => asFields(await call.body(), "The body");

/** Does something with what a caller has sent. What the engine says against it is the caller's to mend. */
export function attempt<Result>(action: () => Result): Result {
  try {
    return action();
  } catch (error) {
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
  const variable = attempt(() => toVariable(name, value, (type || undefined) as VariableType | undefined));
  return encryption === true ? { ...variable, encryption: true } : variable;
}
