import { Decimal } from "decimal.js";
import type { EvaluationResult } from "feelin";
import { Problem } from "#sandbox/models/expressions";
import { stringPattern } from "./cells.ts";

/** Values by name, with dates and durations as FEEL has them. */
export type Scope = Record<string, unknown>;

export type Feel = Awaited<ReturnType<typeof loadFeel>>;

/** The FEEL interpreter. What it can't evaluate is a `Problem`, where FEEL itself would give null. */
export async function loadFeel() {
  const feelin = await import("feelin");
  return {
    evaluate: (text: string, scope: Scope = {}): unknown =>
      withoutBinaryError(run(text, (source) => feelin.evaluate(source, scope))),

    matches: (tests: string, input: unknown, scope: Scope = {}): boolean =>
      run(tests, (source) => feelin.unaryTest(source, { ...scope, "?": input })) === true,

    /** @param names of variables, which may contain spaces and operators */
    checkSyntax(text: string, kind: "tests" | "expression", names: string[]): void {
      const parse = kind === "tests" ? feelin.parseUnaryTests : feelin.parseExpression;
      const scope = Object.fromEntries(names.map((name) => [name, null]));
      parse(withoutExponents(text), scope, undefined).iterate({
        enter({ type }) {
          if (type.isError) throw new Problem(`${text} isn't valid FEEL`);
        },
      });
    },

    /** The variable type that holds a value, if that is a date. */
    dateType(value: unknown): "date" | "datetime" | undefined {
      if (value instanceof feelin.FeelDate) return "date";
      return value instanceof feelin.FeelDateTime ? "datetime" : undefined;
    },
  };
}

/** These warnings mean that optional data is absent, which a rule may test for. */
const harmless = new Set(["NO_CONTEXT_ENTRY_FOUND", "NO_PROPERTY_FOUND", "NOT_COMPARABLE", "INVALID_TYPE"]);

function run(text: string, interpret: (source: string) => EvaluationResult<unknown>): unknown {
  try {
    const { value, warnings } = interpret(withoutExponents(text));
    const warning = warnings.find(({ type }) => !harmless.has(type));
    if (warning) throw new Error(warning.message);
    return value;
  } catch (error) {
    throw new Problem(`${text}: ${(error as Error).message}`);
  }
}

const stringOrExponent = new RegExp(String.raw`${stringPattern}|\b\d+(?:\.\d+)?[eE][+-]?\d{1,3}\b`, "g");

/** The interpreter reads 1e3 as 1. */
const withoutExponents = (text: string): string =>
  text.replace(stringOrExponent, (found) => (found.startsWith('"') ? found : new Decimal(found).toFixed()));

/** The interpreter computes in binary, where 0.1 + 0.2 isn't 0.3. */
const withoutBinaryError = (value: unknown): unknown =>
  typeof value === "number" && !Number.isInteger(value) ? Number(value.toPrecision(15)) : value;
