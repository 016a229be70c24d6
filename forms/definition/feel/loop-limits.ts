/** Anybody can have written a constraint, and its loops could hold up the page of everybody who fills in the form. */
import { evaluate, FeelFunction } from "feelin";
import type { JsonRecord } from "#base/json";
import { rewriteExpression, type SyntaxNode } from "./rewriting.ts";

/** Milliseconds that the loops of one constraint may take. */
const timeLimit = 1000;

const longestRange = 100_000;

/** Loops and filters. */
const loop = /\b(?:for|some|every)\b|[\w)\]?]\s*\[/;

/** The functions that `withLoopLimits` puts into an expression. The time begins now. */
export function loopFunctions(): JsonRecord {
  const end = Date.now() + timeLimit;
  const inTime = (value: unknown): unknown => {
    if (Date.now() > end) throw new Error("The expression takes too long.");
    return value;
  };
  const range = (from: unknown, to: unknown): unknown => {
    const length = typeof from === "number" && typeof to === "number" ? to - from : 0;
    // The library counts until it meets the end, which it can miss.
    if (Math.abs(length) > longestRange || length % 1 !== 0) throw new Error("The range can't be counted.");
    return inTime(evaluate("for i in from..to return i", { from, to }).value);
  };
  return {
    inTime: new FeelFunction(inTime, ["value"]),
    rangeInTime: new FeelFunction(range, ["from", "to"]),
  };
}

/** The expression with a look at the clock for each list that it goes through, and for each entry of a loop. */
export const withLoopLimits = (expression: string, context: JsonRecord): string =>
  loop.test(expression)
    ? rewriteExpression(expression, context, (node, text) => {
        if (node.name === ".." && node.parent?.name === "IterationContext") return ", ";
        if (node.name === "IterationContext")
          return `${node.getChild("..") ? "rangeInTime" : "inTime"}(${text})`;
        return isFiltered(node) || isRepeated(node) ? `inTime(${text})` : text;
      })
    : expression;

const isFiltered = ({ parent, prevSibling }: SyntaxNode): boolean =>
  parent?.name === "FilterExpression" && !prevSibling;

const isRepeated = ({ parent, nextSibling }: SyntaxNode): boolean =>
  /^(For|Quantified)Expression$/.test(parent?.name ?? "") && !nextSibling;
