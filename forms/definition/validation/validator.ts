import type { ErrorObject } from "ajv";
import type { JsonRecord } from "#base/json";
import { ROW_ID } from "#forms/protocol";
import type { JsonSchema } from "../schema.ts";
import { getMember } from "../values.ts";
import { splitPointer, toPropertyPath, type ValidationContext } from "./data-context.ts";
import { getMessage } from "./messages.ts";
import { SchemaCompiler } from "./schema-compiler.ts";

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

/** Keep the validator while the schemas stay the same: it compiles each part once, on first use. */
export function createFormsValidator(
  schema: JsonSchema,
  additionalSchemas: Iterable<JsonSchema> = [],
): FormsValidator {
  const compiler = new SchemaCompiler([schema, ...additionalSchemas]);

  function run(data: unknown, path: string[], context?: ValidationContext): ValidationProblem[] {
    const check = compiler.compile(schema, path);
    const qvExternalReferences = context?.qvExternalReferences ?? schema.qvExternalReferences;
    check.call({ ...context, qvExternalReferences }, data);
    const problems = withoutNoise(check.errors ?? [], data).map(toProblem);
    // A schema can apply to one value in several ways.
    return [...new Map(problems.map((problem) => [JSON.stringify(problem), problem])).values()];
  }

  return {
    validate: (data, context) => run(data, [], context),
    validateProperty: (data, propertyPath, context) =>
      run(data, propertyPath.split("."), context).filter((problem) =>
        `${toPropertyPath(problem.propertyPath, data)}.`.startsWith(`${propertyPath}.`),
      ),
  };
}

/** Drops errors that only repeat another one, those about row ids, and those that object to an emptied field. */
function withoutNoise(errors: ErrorObject[], data: unknown): ErrorObject[] {
  const missing = new Set(
    errors.filter(({ keyword }) => keyword === "required").map((error) => error.instancePath),
  );
  const alternatives = errors.filter(({ keyword }) => keyword === "anyOf" || keyword === "oneOf");
  const isOfOneAlternative = ({ instancePath, schemaPath }: ErrorObject) =>
    alternatives.some(
      (all) => all.instancePath === instancePath && schemaPath.startsWith(`${all.schemaPath}/`),
    );
  const isEmptied = (pointer: string) =>
    missing.has(pointer) || splitPointer(pointer).reduce(getMember, data) === null;
  return errors
    .filter((error) => !isOfOneAlternative(error))
    .filter(
      ({ keyword, instancePath, params }) =>
        keyword !== "if" &&
        params.additionalProperty !== ROW_ID &&
        !(valueKeywords.has(keyword) && isEmptied(instancePath)),
    );
}

function toProblem(error: ErrorObject & { schemaId?: string }): ValidationProblem {
  const { instancePath, keyword, params, schemaId } = error;
  return { propertyPath: instancePath, message: getMessage(error), keyword, params, schemaId };
}
