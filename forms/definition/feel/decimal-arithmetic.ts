/** FEEL calculates in decimals, but the library does so in doubles, where 0.1 + 0.2 isn't 0.3. */
import Decimal from "decimal.js";
import { evaluate, FeelFunction } from "feelin";
import { readDecimal } from "#base/culture";
import type { JsonRecord } from "#base/json";
import { rewriteExpression } from "./rewriting.ts";

const ExactDecimal = Decimal.clone({ precision: 100, modulo: Decimal.ROUND_FLOOR });

const operations: Record<string, "plus" | "minus" | "times" | "dividedBy"> = {
  "+": "plus",
  "-": "minus",
  "*": "times",
  "/": "dividedBy",
};

/** Parameter names are given, because the library would read them from the minified source. */
export const decimalFunctions = {
  modulo: binaryFunction(["dividend", "divisor"], (a, b) => a.mod(b)),
  /** -1, 0 or 1, also for numbers with more digits than a double holds. */
  compare: binaryFunction(["a", "b"], (a, b) => new Decimal(a.comparedTo(b))),
  sum: listFunction("sum", (numbers) => ExactDecimal.sum(...numbers)),
  mean: listFunction("mean", (numbers) => ExactDecimal.sum(...numbers).dividedBy(numbers.length)),
  product: listFunction("product", (numbers) => numbers.reduce((a, b) => a.times(b))),
  calculate: new FeelFunction(calculate, ["a", "operator", "b"]),
};

/** The expression with a call of `calculate` in the place of each arithmetic operator. */
export const withDecimalArithmetic = (expression: string, context: JsonRecord): string =>
  rewriteExpression(expression, context, (node, text) => {
    if (node.name === "ArithOp" && node.prevSibling) return `, "${text}", `;
    return node.getChild("ArithOp")?.prevSibling ? `calculate(${text})` : text;
  });

export function callBuiltIn(name: string, args: unknown[]): unknown {
  return evaluate(`${name}(${args.map((_, index) => `args[${index + 1}]`).join(", ")})`, { args }).value;
}

/** Texts, dates and powers are left to the library. */
function calculate(a: unknown, operator: string, b: unknown): unknown {
  const operation = operations[operator];
  if (operation && typeof a === "number" && typeof b === "number")
    return toFeelNumber(new ExactDecimal(a)[operation](b));
  return evaluate(`a ${operator} b`, { a, b }).value;
}

/** Also reads numbers that are stored as text. */
function binaryFunction(parameterNames: string[], apply: (a: Decimal, b: Decimal) => Decimal): FeelFunction {
  return new FeelFunction((...args: unknown[]) => {
    const [a, b] = args.map(readDecimal);
    return a && b ? toFeelNumber(apply(new ExactDecimal(a), b)) : null;
  }, parameterNames);
}

/** A repeater's empty entries don't count. */
function listFunction(name: string, apply: (numbers: Decimal[]) => Decimal): FeelFunction {
  return new FeelFunction(
    (...args: unknown[]) => {
      const entries = args.flat().filter((entry) => entry !== null);
      const numbers = entries.filter((entry) => typeof entry === "number");
      if (numbers.length === 0 || numbers.length < entries.length) return callBuiltIn(name, args);
      return toFeelNumber(apply(numbers.map((number) => new ExactDecimal(number))));
    },
    ["...list"],
  );
}

/** Adding 0 turns -0 into 0. */
const toFeelNumber = (decimal: Decimal): number | null =>
  decimal.isFinite() ? decimal.toNumber() + 0 : null;
