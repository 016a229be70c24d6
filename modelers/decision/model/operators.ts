const BOOLEAN_OPERATORS = ["==", "!="];
const comparisons = [...BOOLEAN_OPERATORS, "<", ">", ">=", "<="];
const listOperators = ["IS IN", "IS NOT IN"];
const setOperators = ["ANY OF", "NONE OF", "ALL OF", "NOT ALL OF"];

const STRING_OPERATORS = [...BOOLEAN_OPERATORS, ...listOperators];
const NUMBER_OPERATORS = [...comparisons, ...listOperators];
const DATE_OPERATORS = NUMBER_OPERATORS;
const DURATION_OPERATORS = NUMBER_OPERATORS;
const COLLECTION_OPERATORS = [...setOperators, ...BOOLEAN_OPERATORS];
const JSON_OPERATORS: string[] = [];
const ALL_OPERATORS = [...comparisons, ...setOperators, ...listOperators];

const operatorsByType = new Map([
  ["string", STRING_OPERATORS],
  ["number", NUMBER_OPERATORS],
  ["date", DATE_OPERATORS],
  ["duration", DURATION_OPERATORS],
  ["boolean", BOOLEAN_OPERATORS],
  ["collection", COLLECTION_OPERATORS],
  ["json", JSON_OPERATORS],
]);

/** The operators of an input, in the order in which its cells list them. */
export const getOperatorsForColumnType = (type: string): readonly string[] =>
  operatorsByType.get(type) ?? ALL_OPERATORS;

/** Stored as the operator while the value is "-" or an expression. */
export const notApplicable = "-- NA --";

/** Stored tables may hold these. They are never replaced, and their values aren't checked. */
export const isLegacyOperator = (operator: string): boolean =>
  ["IN", "NOT IN", "ANY", "NOT ANY"].includes(operator);
