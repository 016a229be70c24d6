/** Reads the components of a constraint as a sentence: what is tested, how, and against what. */
import {
  ComponentType,
  type ConstraintComponent,
  FEEL_FUNCTIONS,
  QV_EXPRESSION_KEYS as Key,
  mathOpSymbol,
} from "./components.ts";
import { formatOperand, formatPropertyRef, NUMERIC_DATA_TYPES } from "./literals.ts";
import { buildSequentialExpression } from "./sequential-writer.ts";

export interface Clause {
  /** The tested value with the functions that stand before the conditions. */
  subject: string;
  /** The data type of `subject`. */
  dataType: string;
  /** The condition that is no set condition. */
  test?: unknown;
  /** The set condition. */
  quantifier?: unknown;
  ignoresCase: boolean;
  /** What follows the conditions. */
  operands: ConstraintComponent[];
}

const setConditions: readonly unknown[] = [Key.ANY_OF, Key.ALL_OF, Key.NONE_OF, Key.ONE_OF];
const textFunctions: readonly unknown[] = [Key.TRIM, Key.TO_LOWER_CASE, Key.TO_UPPER_CASE];
const listFunctions: readonly unknown[] = [Key.MIN, Key.MAX, Key.SUM, Key.MEAN, Key.PRODUCT];

/** Nothing unless there is a test, a set condition, or one of each. */
export function readClause(
  all: readonly ConstraintComponent[],
  valueRef: string,
  dataType: string,
): Clause | undefined {
  const components = all.filter((component) => !isIgnoreCase(component));
  const conditions = components.filter(isCondition).map(({ value }) => value);
  const quantifiers = conditions.filter((key) => setConditions.includes(key));
  const tests = conditions.filter((key) => !setConditions.includes(key));
  if (conditions.length === 0 || quantifiers.length > 1 || tests.length > 1) return undefined;

  const start = components.findIndex(isCondition);
  const rest = components.slice(start).filter((component) => !isCondition(component));
  // A list can't be trimmed or change its case, so beside a set condition those functions mean the subject.
  const moved =
    quantifiers.length > 0 ? rest.filter((component) => isFunctionOf(textFunctions, component)) : [];
  return {
    ...writeSubject([...components.slice(0, start), ...moved], valueRef, dataType),
    test: tests[0],
    quantifier: quantifiers[0],
    ignoresCase: components.length < all.length,
    operands: rest.filter((component) => !moved.includes(component)),
  };
}

/** The operands as one FEEL value. Functions before the first value are written around it. */
export function writeOperands(clause: Clause): string | undefined {
  const { operands } = clause;
  // A list may hold numbers that are stored as text, and so may the property that is calculated with.
  const isCalculated = clause.dataType === "array" && operands.some(({ value }) => mathOpSymbol(value));
  const dataType = isCalculated ? "decimal" : clause.dataType;
  const start = operands.findIndex(({ type }) => type !== ComponentType.FUNCTION);
  const first = formatOperand(operands[start], dataType);
  if (first === undefined || operands.slice(0, start).some(({ value }) => !FEEL_FUNCTIONS.has(value)))
    return undefined;
  return buildSequentialExpression(operands.toSpliced(start, 1), first, dataType).expression;
}

/** The operand, when it is one component of that kind. */
export function soleOperand({ operands }: Clause, type: ComponentType): ConstraintComponent | undefined {
  return operands.length === 1 && operands[0]?.type === type ? operands[0] : undefined;
}

function writeSubject(steps: ConstraintComponent[], valueRef: string, dataType: string) {
  const write = (rest: ConstraintComponent[], start: string, type: string) => ({
    subject: buildSequentialExpression(rest, start, type).expression,
    dataType: type,
  });
  const count = steps.findIndex((step) => isFunctionOf([Key.COUNT], step));
  if (count >= 0) {
    const { subject } = write(steps.slice(0, count), valueRef, dataType);
    // A repeating text property has the same data type as a single text.
    const length = `(if ${subject} instance of string then string length(${subject}) else count(${subject}))`;
    return write(steps.slice(count + 1), dataType === "string" ? length : `count(${subject})`, "integer");
  }
  // The entries of a list whose type isn't known may be numbers stored as text.
  const isAggregate =
    !NUMERIC_DATA_TYPES.has(dataType) && steps.some((step) => isFunctionOf(listFunctions, step));
  const type = isAggregate && !dataType.startsWith("date") ? "decimal" : dataType;
  return write(steps, formatPropertyRef(valueRef, type), type);
}

const isCondition = ({ type }: ConstraintComponent) => type === ComponentType.CONDITION;

const isFunctionOf = (keys: readonly unknown[], { type, value }: ConstraintComponent) =>
  type === ComponentType.FUNCTION && keys.includes(value);

const isIgnoreCase = (component: ConstraintComponent) =>
  isFunctionOf([Key.IGNORE_CASE], component) ||
  (isCondition(component) && component.value === Key.IGNORE_CASE);
