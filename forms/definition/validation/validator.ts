import type { JsonRecord } from "#base/json";
import { ROW_ID } from "#forms/protocol";
import type { JsonSchema } from "../schema.ts";
import { getMember } from "../values.ts";
import { type SchemaError, splitPointer, toPropertyPath, type ValidationContext } from "./data-context.ts";
import { getMessage } from "./messages.ts";
import { SchemaInterpreter } from "./schema-interpreter.ts";

export type ValidationProblem = {
  /** The JSON pointer of the offending value, as in "/orders/2/code". */
  propertyPath: string;
  /** Follows the control's label; a constraint's custom message where it has one. */
  message: string;
  keyword: string;
  params: JsonRecord;
  schemaId?: string;
};

export interface FormsValidator {
  validate(data: unknown, context?: ValidationContext): ValidationProblem[];
  /**
   * The problems at and below a dotted property path, in all rows for a grid column. `data` is the whole
   * model, but the cost doesn't grow with its other properties.
   */
  validateProperty(data: unknown, propertyPath: string, context?: ValidationContext): ValidationProblem[];
}

/** Standard keywords that say what a value must be like. Whether there has to be one is for `required` to say. */
const valueKeywords = new Set(["type", "const", "enum", "pattern", "anyOf", "oneOf"]);

/** Good as long as the schemas stay the same. */
export function createFormsValidator(
  schema: JsonSchema,
  additionalSchemas: Iterable<JsonSchema> = [],
): FormsValidator {
  const interpreter = new SchemaInterpreter([schema, ...additionalSchemas]);

  function run(data: unknown, path: string[], context?: ValidationContext): ValidationProblem[] {
    const qvExternalReferences = context?.qvExternalReferences ?? schema.qvExternalReferences;
    const errors = interpreter.check(schema, data, path, { ...context, qvExternalReferences });
    const problems = withoutNoise(errors, data).map(toProblem);
    // A schema can apply to one value in several ways.
    const keyOf = (problem: ValidationProblem) => JSON.stringify({ ...problem, schemaId: undefined });
    return [...new Map(problems.map((problem) => [keyOf(problem), problem])).values()];
  }

  return {
    validate: (data, context) => run(data, [], context),
    validateProperty: (data, propertyPath, context) =>
      run(data, propertyPath.split("."), context).filter((problem) =>
        `${toPropertyPath(problem.propertyPath, data)}.`.startsWith(`${propertyPath}.`),
      ),
  };
}

/** Drops errors about row ids, and those that object to an emptied field. */
function withoutNoise(errors: SchemaError[], data: unknown): SchemaError[] {
  const missing = new Set(
    errors.filter(({ keyword }) => keyword === "required").map((error) => error.instancePath),
  );
  const isEmptied = (pointer: string) =>
    missing.has(pointer) || splitPointer(pointer).reduce(getMember, data) === null;
  return errors.filter(
    ({ keyword, instancePath, params }) =>
      params.additionalProperty !== ROW_ID && !(valueKeywords.has(keyword) && isEmptied(instancePath)),
  );
}

function toProblem(error: SchemaError): ValidationProblem {
  const { instancePath, keyword, params, schemaId } = error;
  return { propertyPath: instancePath, message: getMessage(error), keyword, params, schemaId };
}
