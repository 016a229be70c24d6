import { FilterError, refusal } from "./error.ts";
import type { Fields } from "./fields.ts";
import { type Condition, parse } from "./grammar.ts";
import { build, type Test } from "./predicate.ts";

export * from "./fields.ts";
export type { Condition } from "./grammar.ts";
export type { Test } from "./predicate.ts";
export { sort } from "./sorting.ts";

export interface Filter<T> {
  condition: Condition;
  test: Test<T>;
}

/** Reads a filter of the service's language. What is wrong with it is refused, with its place. */
export function readFilter<T>(expression: string, fields: Fields<T>): Filter<T> {
  try {
    const condition = parse(expression);
    return { condition, test: build(condition, fields) };
  } catch (error) {
    throw error instanceof FilterError ? refusal(expression, error) : error;
  }
}
export { comparisonKindOf, DATA_TYPES, type DataType } from "./data-type.ts";
