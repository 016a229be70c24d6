import { Decimal } from "decimal.js";
import type { EvaluationResult, parseExpression } from "feelin";
import { Problem } from "#sandbox/models/expressions";
import { stringPattern } from "./cells.ts";

/** Values by name, with dates and durations as FEEL has them. */
export type Scope = Record<string, unknown>;

export type Feel = Awaited<ReturnType<typeof loadFeel>>;

/** The FEEL interpreter. What it can't evaluate is a `Problem`, where FEEL itself would give null. */
export async function loadFeel() {
  const feelin = await import("feelin");

  /** Stands in for the operators, which the interpreter computes in binary. */
  const decimalOperation = (left: unknown, operator: string, right: unknown): unknown => {
    const isJoined = operator === "+" && typeof left === "string" && typeof right === "string";
    const [a, b] = isJoined ? [left, right] : [numberIfAmount(left), numberIfAmount(right)];
    const method = decimalMethods[operator];
    if (/[*/]/.test(operator) && [a, b].some((each) => each instanceof feelin.FeelDuration)) {
      throw new Error("Durations can't be multiplied or divided here");
    }
    if (!method || typeof a !== "number" || typeof b !== "number") {
      return feelin.evaluate(`a ${operator} b`, { a, b }).value;
    }
    const result = new Decimal(a)[method](b).toNumber();
    return Number.isFinite(result) ? result : null;
  };

  const isEqual = (a: unknown, b: unknown): boolean =>
    a === b || (typeof a === "object" && feelin.evaluate("a = b", { a, b }).value === true);

  /** The interpreter's own versions find no dates, durations, lists or contexts. */
  const searches = {
    "list contains": (list: unknown, element: unknown) =>
      list === null ? null : [list].flat().some((item) => isEqual(item, element)),
    "index of": (list: unknown, match: unknown) =>
      list === null
        ? null
        : [list].flat().flatMap((item, index) => (isEqual(item, match) ? [index + 1] : [])),
  };

  const run = (
    text: string,
    scope: Scope,
    parse: typeof parseExpression,
    interpret: (source: string, scope: Scope) => EvaluationResult<unknown>,
  ): unknown => {
    try {
      const source = withoutExponents(text);
      const input = scope["?"];
      // Parsing takes most of the time, and most entries hold no operator.
      const isPlain = !/[-+*/]/.test(source) && typeof input !== "boolean";
      const corrected = isPlain ? source : correct(parse(source, scope, undefined).topNode, source, input);
      const { value, warnings } = interpret(corrected, { ...searches, ...scope, decimalOperation });
      const warning = warnings.find(({ type }) => !harmless.has(type));
      if (warning) throw new Error(warning.message);
      return value;
    } catch (error) {
      throw new Problem(`${text}: ${(error as Error).message}`);
    }
  };

  return {
    evaluate: (text: string, scope: Scope = {}): unknown =>
      withoutBinaryError(run(text, scope, feelin.parseExpression, feelin.evaluate)),

    matches: (tests: string, input: unknown, scope: Scope = {}): boolean =>
      run(tests, { ...scope, "?": input }, feelin.parseUnaryTests, feelin.unaryTest) === true &&
      !(input === null && isNegatedRange(tests)),

    /** @param names of variables, which may contain spaces and operators */
    checkSyntax(text: string, kind: "tests" | "expression", names: string[]): void {
      const parse = kind === "tests" ? feelin.parseUnaryTests : feelin.parseExpression;
      // Only a name of the scope may hold an apostrophe, and other tables give variables, too.
      const joined = (part: string) => part.replace(/(?<=\p{L})['’](?=\p{L})/gu, "_");
      const scope = Object.fromEntries(names.map((name) => [joined(name), null]));
      parse(joined(withoutExponents(text)), scope, undefined).iterate({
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

/** Forms give amounts as texts. */
export const numberIfAmount = (value: unknown): unknown =>
  typeof value === "string" && /^-?(0|[1-9]\d*)(\.\d+)?$/.test(value) ? Number(value) : value;

const decimalMethods: Record<string, "plus" | "minus" | "times" | "div" | "pow"> = {
  "+": "plus",
  "-": "minus",
  "*": "times",
  "/": "div",
  "**": "pow",
};

type SyntaxNode = ReturnType<typeof parseExpression>["topNode"];

/** The text of a node, rewritten where the interpreter would give a wrong result. */
function correct(node: SyntaxNode, source: string, input: unknown): string {
  const parts: string[] = [];
  let text = "";
  let end = node.from;
  for (let child = node.firstChild; child; child = child.nextSibling) {
    const part = correct(child, source, input);
    if (!child.type.isSkipped) parts.push(part);
    text += source.slice(end, child.from) + part;
    end = child.to;
  }
  text += source.slice(end, node.to);
  switch (node.name) {
    case "ArithmeticExpression":
      return parts.length === 3 ? `decimalOperation(${parts[0]}, "${parts[1]}", ${parts[2]})` : text;
    case "NumericLiteral":
      return text.replace(/\s/g, "");
    case "DateTimeLiteral":
      // A time without a zone would equal no time with one.
      return text.replace(/(T[\d:.]+)"/, '$1Z"');
    case "PositiveUnaryTest": {
      // A boolean variable would count as the test's result, instead of being compared with the input.
      const isVariable = /^(VariableName|PathExpression)$/.test(node.firstChild?.name ?? "");
      return isVariable && typeof input === "boolean" ? `? in (${text})` : text;
    }
    default:
      return text;
  }
}

/** Null is neither inside a range nor outside it. */
const isNegatedRange = (tests: string): boolean =>
  /^not\s*\(.*([<>]|\.\.)/s.test(tests.replace(new RegExp(stringPattern, "g"), ""));

const stringOrExponent = new RegExp(String.raw`${stringPattern}|\b\d+(?:\.\d+)?[eE][+-]?\d{1,3}\b`, "g");

/** The interpreter reads 1e3 as 1. */
const withoutExponents = (text: string): string =>
  text.replace(stringOrExponent, (found) => (found.startsWith('"') ? found : new Decimal(found).toFixed()));

/** Functions such as `sum` compute in binary. A run of zeros or nines before the last digits is their error. */
function withoutBinaryError(value: unknown): unknown {
  if (typeof value !== "number" || Number.isInteger(value)) return value;
  const rounded = Number(value.toPrecision(15));
  return rounded === Number(value.toPrecision(12)) ? rounded : value;
}
