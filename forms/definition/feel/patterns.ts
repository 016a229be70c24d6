/** The shapes of constraints that have FEEL of their own. Each writer returns nothing for another shape. */
import { readDecimal, textNumberDataTypes, wholeNumberDataTypes } from "#base/culture";
import { type Clause, soleOperand, writeOperands } from "./clause.ts";
import {
  byKey,
  ComponentType,
  FEEL_OPERATORS,
  FEEL_SYSTEM_VALUES,
  QV_EXPRESSION_KEYS as Key,
  operatorOf,
  textTests,
} from "./components.ts";
import {
  buildPropertyRef,
  convertToDateTime,
  type DateMode,
  formatPropertyRef,
  formatValue,
  NUMERIC_DATA_TYPES,
} from "./literals.ts";

/** Tried in this order. */
export const PATTERN_HANDLERS: readonly ((clause: Clause) => string | undefined)[] = [
  handleValidationOperation,
  handleComplexConcatenationOperation,
  handleSetOperation,
  handleSystemValueCondition,
  handleDateCondition,
  handleDateConditionWithProperty,
  handleSimpleCondition,
];

/**
 * These tests make a clause a date clause whatever its data type says, so a property of type
 * "string" is also read with `date and time` when it is tested with one of them.
 */
const dateConditions: readonly unknown[] = [
  Key.IS_AFTER,
  Key.IS_BEFORE,
  Key.IS_AFTER_OR_EQUAL_TO,
  Key.IS_BEFORE_OR_EQUAL_TO,
];

/** By comparison operator: how a whole day or year is compared. */
const periodComparisons = byKey<[operator: string, mode: DateMode]>({
  ">": [">=", "after"],
  "<": ["<=", "before"],
  ">=": [">=", "start"],
  "<=": ["<=", "end"],
});

/**
 * A negative text test is written as `not(...)` around its positive one, and `handleSetOperation`
 * also uses the pairs to turn "any of" into "none of". Each positive test must be one of
 * `textTests`; otherwise `applyStringOp` would write "undefined" inside the `not`.
 */
const negatedTests = byKey({
  [Key.DOES_NOT_START_WITH]: Key.STARTS_WITH,
  [Key.DOES_NOT_END_WITH]: Key.ENDS_WITH,
});
const memberships = byKey({ [Key.IN]: Key.ANY_OF, [Key.NOT_IN]: Key.NONE_OF });

/**
 * Pasted between quotes without `formatValue`, so a double quote in either pattern would end the
 * FEEL text early.
 */
const emailPattern = String.raw`^[a-zA-Z0-9._%+\-]+@[a-zA-Z0-9.\-]+\.[a-zA-Z]{2,}$`;
const urlPattern = String.raw`^https?://[a-zA-Z0-9\-\.]+\.[a-zA-Z]{2,}(/[^\s]*)?$`;

/** The number of digits that a double always holds. */
const exactDigits = 15;

/**
 * Decides by the test alone and ignores operands. A numeric subject needs no comparison with "":
 * for numbers stored as text it is `number(...)`, which gives null for what can't be read.
 */
function handleValidationOperation(clause: Clause): string | undefined {
  const { subject, dataType } = clause;
  const isNumeric = NUMERIC_DATA_TYPES.has(dataType);
  switch (clause.test) {
    case Key.IS_EMPTY:
      if (dataType === "array") return `${subject} = null or count(${subject}) = 0`;
      return isNumeric ? `${subject} = null` : `${subject} = null or ${subject} = ""`;
    case Key.IS_NOT_EMPTY:
      if (dataType === "array") return `${subject} != null and count(${subject}) > 0`;
      return isNumeric ? `${subject} != null` : `${subject} != null and ${subject} != ""`;
    case Key.IS_EVEN:
      // The evaluator's `modulo` rounds the quotient down, so -3 gives 1 and counts as odd. 2.5
      // gives 0.5 and is neither even nor odd.
      return `modulo(${unconverted(subject)}, 2) = 0`;
    case Key.IS_ODD:
      return `modulo(${unconverted(subject)}, 2) = 1`;
    case Key.HAS_DUPLICATES:
      return `count(${subject}) != count(distinct values(${subject}))`;
    case Key.HAS_NO_DUPLICATES:
      return `count(${subject}) = count(distinct values(${subject}))`;
    case Key.IS_EMAIL:
      return `matches(${subject}, "${emailPattern}")`;
    case Key.IS_URL:
      return `matches(${subject}, "${urlPattern}")`;
    default:
      return undefined;
  }
}

/** The text ends with one property, followed by an item of another. */
function handleComplexConcatenationOperation({
  subject,
  test,
  quantifier,
  operands,
}: Clause): string | undefined {
  // The order counts: the first property is the beginning, the second the list. With "Ab" and
  // ["X", "Y"], the text must end with "abx" or "aby". This has to run before
  // `handleSetOperation`, which would take the same clause by its quantifier.
  const properties = operands.filter(({ type }) => type === ComponentType.PROPERTY);
  if (test !== Key.ENDS_WITH || quantifier !== Key.ANY_OF || properties.length !== 2) return undefined;
  const [prefix, list] = properties.map(({ value }) => buildPropertyRef(String(value)));
  return `some a in ${list} satisfies ends with(${subject}, lower case(${prefix}) + lower case(a))`;
}

/** A test, by default equality, against each item of a list. A single constant is a list of one. */
function handleSetOperation(clause: Clause): string | undefined {
  const { subject, dataType, ignoresCase } = clause;
  // "In" and "not in" bring their own quantifier, which overrides that of the clause, and their
  // item test is equality.
  const membership = memberships.get(clause.test);
  const quantifier = membership ?? clause.quantifier;
  const test = membership || clause.test === undefined ? Key.IS_EQUAL_TO : clause.test;
  const constant = soleOperand(clause, ComponentType.CONSTANT);
  const isExact = needsExactComparison(clause);
  // For an exact comparison the items are written as for a text property, so a long number stored
  // as text stays in quotes and reaches `compare` with all its digits.
  const list = constant
    ? formatValue([constant.value].flat(), isExact ? "string" : dataType)
    : writeOperands(clause);
  if (quantifier === undefined || list === undefined) return undefined;

  // Plain equality needs no item test. Case, long numbers and dates do, because `in` and `=` would
  // compare the raw values.
  if (test === Key.IS_EQUAL_TO && !ignoresCase && !isExact && !isDate(clause)) {
    if (clause.test === Key.IN) return `${subject} in ${list}`;
    if (clause.test === Key.NOT_IN) return `not(${subject} in ${list})`;
    return buildSimpleSetOpExpression(quantifier, list, subject);
  }
  // "Does not start with any of" means that it starts with none.
  const positiveTest = quantifier === Key.ANY_OF ? negatedTests.get(test) : undefined;
  // Read literally, "does not start with any of A, B" would accept "Apple", which doesn't start
  // with B. It becomes `not(some a in ["A", "B"] satisfies starts with(?, a))`. Under "all of" the
  // negative test is already right for each item and stays.
  const itemTest = writeTest({ ...clause, test: positiveTest ?? test }, "a");
  return itemTest && buildSetOpExpression(positiveTest ? Key.NONE_OF : quantifier, list, itemTest);
}

function handleSystemValueCondition(clause: Clause): string | undefined {
  const key = soleOperand(clause, ComponentType.SYSTEM)?.value;
  const system = FEEL_SYSTEM_VALUES.get(key);
  const operator = getComparison(clause.test);
  if (!system || !operator || clause.ignoresCase) return undefined;
  // The evaluator's `date` cuts a date-time to the day that the user sees, so any time on that day
  // equals the current date. `Key.NOW` compares instants instead.
  if (key === Key.CURRENT_DATE) return `date(${clause.subject}) ${operator} ${system}`;
  if (key === Key.NOW) return `date and time(${clause.subject}) ${operator} ${system}`;
  const number = NUMERIC_DATA_TYPES.has(clause.dataType)
    ? clause.subject
    : formatPropertyRef(clause.subject, "numeric");
  return `${number} ${operator} ${system}`;
}

/** "After" and "before" exclude the whole of a day or a year; with "or equal to" they include it. */
function handleDateCondition(clause: Clause): string | undefined {
  const constant = soleOperand(clause, ComponentType.CONSTANT)?.value;
  const comparison = getComparison(clause.test);
  if (!constant || !comparison || !isDate(clause)) return undefined;
  const text = constant instanceof Date ? constant.toISOString() : String(constant);
  // After 2024-05-01 becomes `>=` 2024-05-02T00:00:00Z, and before 2024 becomes `<=`
  // 2023-12-31T23:59:59Z. Equality has no entry in `periodComparisons` and means midnight UTC. A
  // text with a time is compared as it is, and so is a Date object, since its ISO text contains a
  // T.
  const [operator, mode] = (!text.includes("T") && periodComparisons.get(comparison)) || [
    comparison,
    "exact",
  ];
  return `date and time(${clause.subject}) ${operator} date and time(${formatValue(convertToDateTime(text, mode))})`;
}

function handleDateConditionWithProperty(clause: Clause): string | undefined {
  const property = soleOperand(clause, ComponentType.PROPERTY);
  return property && isDate(clause) ? writeTest(clause, buildPropertyRef(String(property.value))) : undefined;
}

/** A comparison or a text test; both sides may hold functions and arithmetic. Unfinished, it is left out. */
function handleSimpleCondition(clause: Clause): string | undefined {
  // With nothing to compare, the expression is the subject itself. Its number or null isn't false,
  // so `testConstraint` refuses nothing.
  if (clause.operands.length === 0 && NUMERIC_DATA_TYPES.has(clause.dataType)) return clause.subject;
  const isExact = needsExactComparison(clause);
  const operand = writeOperands(isExact ? { ...clause, dataType: "string" } : clause);
  // A quantifier that is still here belongs to a list that `handleSetOperation` couldn't write, so
  // the clause is left to `buildSequentialExpression`.
  return operand === undefined || clause.quantifier ? undefined : writeTest(clause, operand);
}

function writeTest(clause: Clause, operand: string): string | undefined {
  const { subject, test, ignoresCase } = clause;
  // Case is ignored by a flag, because upper-casing a pattern would change its meaning: `\d` would
  // become `\D`.
  if (test === Key.MATCHES) return `matches(${subject}, ${operand}${ignoresCase ? ', "i"' : ""})`;
  if (test === Key.CONTAINS && clause.dataType === "array") {
    // The variable is `b` because `operand` may be the `a` of an enclosing loop from
    // `buildSetOpExpression`.
    return ignoresCase
      ? `(some b in ${subject} satisfies upper case(b) = upper case(${operand}))`
      : `list contains(${subject}, ${operand})`;
  }
  const left = ignoresCase ? `upper case(${subject})` : subject;
  const right = ignoresCase ? `upper case(${operand})` : operand;
  const operator = getComparison(test);
  if (!operator) return applyStringOp(test, left, right);
  if (isDate(clause)) return `date and time(${subject}) ${operator} date and time(${operand})`;
  // `compare` gives -1, 0 or 1, so its result stands in the same relation to 0 as the subject to
  // the operand. 12345678901234567891 and 12345678901234567890 are the same double, but here the
  // first is greater.
  if (needsExactComparison(clause)) return `compare(${unconverted(subject)}, ${operand}) ${operator} 0`;
  return `${left} ${operator} ${right}`;
}

function applyStringOp(test: unknown, left: string, right: string): string | undefined {
  const positiveTest = negatedTests.get(test);
  if (positiveTest) return `not(${applyStringOp(positiveTest, left, right)})`;
  return textTests.includes(test) ? `${operatorOf(test)}(${left}, ${right})` : undefined;
}

function buildSimpleSetOpExpression(quantifier: unknown, list: string, left: string): string {
  // Counts matching entries, not different values: "a" fails against ["a", "a"], which gives 2.
  if (quantifier === Key.ONE_OF) return `count(${list}[item = ${left}]) = 1`;
  return buildSetOpExpression(quantifier, list, `${left} = a`);
}

/** In `itemTest`, `a` stands for the item. */
function buildSetOpExpression(quantifier: unknown, list: string, itemTest: string): string {
  // An undecided item test takes the `else` branch and counts as no match. "ABC" tested with
  // "starts with" against ["A", "AB"] adds up to 2 and fails.
  if (quantifier === Key.ONE_OF) return `sum(for a in ${list} return if ${itemTest} then 1 else 0) = 1`;
  const test = `${quantifier === Key.ALL_OF ? "every" : "some"} a in ${list} satisfies ${itemTest}`;
  return quantifier === Key.NONE_OF ? `not(${test})` : test;
}

function getComparison(test: unknown): string | undefined {
  // A text test must give nothing here, so that `writeTest` makes it a function call and doesn't
  // put an operator between the two sides.
  return textTests.includes(test) ? undefined : FEEL_OPERATORS.get(test);
}

function isDate({ dataType, test }: Clause): boolean {
  return dataType === "date" || dataType === "datetime" || dateConditions.includes(test);
}

/** FEEL's numbers are doubles here, which can't tell long numbers apart. */
function needsExactComparison(clause: Clause): boolean {
  if (!textNumberDataTypes.includes(clause.dataType)) return false;
  // The digits of another property aren't known while the expression is written, so whole-number
  // types are always compared exactly, unless a quantifier makes the property a list.
  if (soleOperand(clause, ComponentType.PROPERTY))
    return !clause.quantifier && wholeNumberDataTypes.includes(clause.dataType);
  const constants = [soleOperand(clause, ComponentType.CONSTANT)?.value].flat();
  // `precision(true)` also counts the zeros at the end of a whole number, so 1000000000000000 has
  // 16 digits and is compared exactly. One such constant switches the whole list.
  return constants.some((constant) => (readDecimal(constant)?.precision(true) ?? 0) > exactDigits);
}

/** The evaluator's `modulo` and `compare` read a stored text with all its digits. */
function unconverted(subject: string): string {
  // Only a subject that is a single call without inner parentheses is unwrapped: `number(?)`
  // becomes `?`, while `number(?) + 1` stays, since its sum needs numbers.
  return subject.replace(/^number\(([^()]*)\)$/, "$1");
}
