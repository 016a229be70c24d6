/** The conditions, functions and system values of constraints: what each accepts, gives and lets follow. */
import { ComponentType, QV_EXPRESSION_KEYS as Key } from "#forms/definition";

/** Apart from the last two, the texts are the data types of schemas and of the FEEL converter. */
export const ExpressionDataType = {
  STRING: "string",
  NUMBER: "number",
  INTEGER: "integer",
  BIGINT: "bigint",
  NUMERIC: "numeric",
  DECIMAL: "decimal",
  CURRENCY: "currency",
  BOOLEAN: "boolean",
  DATE: "date",
  DATETIME: "datetime",
  ARRAY: "array",
  /** As an output: the type that flows in. */
  INHERIT: "inherit",
} as const;

export type ExpressionDataType = (typeof ExpressionDataType)[keyof typeof ExpressionDataType];

export interface ExpressionConfig {
  type: ComponentType;
  /** `ARRAY` makes the next slot a list of constants. */
  outputDataType: ExpressionDataType;
  applicableDataTypes: readonly ExpressionDataType[];
  /** The next slot takes a typed constant. */
  allowUserInput: boolean;
  /** The kinds that may follow; absent for any. */
  supportedComponentTypes?: readonly ComponentType[];
  forceIncludeKeys?: readonly string[];
  forceExcludeKeys?: readonly string[];
  /** The entries that a list has to have; absent for any. */
  arrayItemDataType?: readonly ExpressionDataType[];
}

const {
  STRING,
  NUMBER,
  INTEGER,
  BIGINT,
  NUMERIC,
  DECIMAL,
  CURRENCY,
  BOOLEAN,
  DATE,
  DATETIME,
  ARRAY,
  INHERIT,
} = ExpressionDataType;
const { CONDITION, CONSTANT, FUNCTION, PROPERTY, SYSTEM } = ComponentType;

export const FALLBACK_DATA_TYPE = STRING;

/** The conditions that may still be chosen once a chain holds one. Each makes it test against a list. */
export const followUpConditionKeys: readonly string[] = [Key.ANY_OF, Key.ALL_OF, Key.NONE_OF, Key.ONE_OF];

const wholeNumbers = [INTEGER, BIGINT, NUMERIC];
const numbers = [...wholeNumbers, NUMBER, DECIMAL, CURRENCY];
const dates = [DATE, DATETIME];
const values = [STRING, ...numbers, ...dates];
const textTransforms = [Key.TRIM, Key.TO_LOWER_CASE, Key.TO_UPPER_CASE];
const arithmetic = [Key.ADD, Key.SUBTRACT, Key.MULTIPLY_BY, Key.DIVIDE_BY];
const textOperands = [Key.IGNORE_CASE, ...followUpConditionKeys];

type Types = readonly ExpressionDataType[];

/** Takes an operand. */
const binary = (
  type: ComponentType,
  applicableDataTypes: Types,
  more?: Partial<ExpressionConfig>,
): ExpressionConfig => ({
  type,
  outputDataType: INHERIT,
  applicableDataTypes,
  allowUserInput: true,
  supportedComponentTypes: type === CONDITION ? [CONSTANT, PROPERTY, SYSTEM] : [CONSTANT, PROPERTY],
  ...more,
});

/** Ends the chain, or in the case of a system value its operand. */
const nullary = (
  type: ComponentType,
  outputDataType: ExpressionDataType,
  applicableDataTypes: Types,
): ExpressionConfig => ({
  type,
  outputDataType,
  applicableDataTypes,
  allowUserInput: false,
});

/** Changes the value so far. Before a condition, one has to follow, or one of `forceIncludeKeys`. */
const transform = (
  applicableDataTypes: Types,
  forceIncludeKeys: string[],
  more?: Partial<ExpressionConfig>,
): ExpressionConfig => ({
  ...nullary(FUNCTION, INHERIT, applicableDataTypes),
  supportedComponentTypes: [CONDITION],
  forceIncludeKeys,
  forceExcludeKeys: followUpConditionKeys,
  ...more,
});

const againstList = binary(CONDITION, values, { outputDataType: ARRAY, supportedComponentTypes: [CONSTANT] });

const rows = (keys: readonly string[], config: ExpressionConfig) => keys.map((key) => [key, config] as const);

const conditions = [
  ...rows([Key.IS_EQUAL_TO], binary(CONDITION, [...values, BOOLEAN], { forceIncludeKeys: textOperands })),
  ...rows(
    [Key.IS_NOT_EQUAL_TO],
    binary(CONDITION, [...values, BOOLEAN], { forceIncludeKeys: [Key.IGNORE_CASE] }),
  ),
  ...rows(
    [Key.IS_GREATER_THAN, Key.IS_GREATER_THAN_OR_EQUAL_TO, Key.IS_LESS_THAN, Key.IS_LESS_THAN_OR_EQUAL_TO],
    binary(CONDITION, numbers),
  ),
  ...rows(
    [Key.IS_AFTER, Key.IS_AFTER_OR_EQUAL_TO, Key.IS_BEFORE, Key.IS_BEFORE_OR_EQUAL_TO],
    binary(CONDITION, dates),
  ),
  ...rows(
    [Key.CONTAINS],
    binary(CONDITION, [STRING, ARRAY], { forceIncludeKeys: textOperands, arrayItemDataType: values }),
  ),
  ...rows(
    [Key.STARTS_WITH, Key.ENDS_WITH, Key.MATCHES],
    binary(CONDITION, [STRING], { forceIncludeKeys: textOperands }),
  ),
  ...rows(
    [Key.DOES_NOT_START_WITH, Key.DOES_NOT_END_WITH],
    binary(CONDITION, [STRING], { forceIncludeKeys: [Key.IGNORE_CASE, Key.ANY_OF] }),
  ),
  ...rows([Key.IN, Key.NOT_IN, ...followUpConditionKeys], againstList),
  ...rows([Key.IS_EMPTY, Key.IS_NOT_EMPTY], nullary(CONDITION, BOOLEAN, [...values, ARRAY])),
  ...rows([Key.IS_EVEN, Key.IS_ODD], nullary(CONDITION, BOOLEAN, wholeNumbers)),
  ...rows([Key.IS_EMAIL, Key.IS_URL], nullary(CONDITION, BOOLEAN, [STRING])),
  ...rows([Key.HAS_DUPLICATES, Key.HAS_NO_DUPLICATES], nullary(CONDITION, BOOLEAN, [ARRAY])),
];

const functions = [
  ...rows([Key.COUNT], transform([STRING, ARRAY], [], { outputDataType: INTEGER })),
  ...rows(
    [Key.MIN, Key.MAX, Key.SUM, Key.PRODUCT],
    transform([ARRAY], arithmetic, { arrayItemDataType: numbers }),
  ),
  ...rows(
    [Key.MEAN],
    transform([ARRAY], arithmetic, { outputDataType: DECIMAL, arrayItemDataType: numbers }),
  ),
  ...rows(arithmetic, binary(FUNCTION, numbers)),
  ...rows([Key.ABSOLUTE_VALUE_OF], transform(numbers, arithmetic)),
  ...rows(textTransforms, transform([STRING], textTransforms)),
  ...rows([Key.IGNORE_CASE], binary(FUNCTION, [STRING], { forceIncludeKeys: [Key.ANY_OF] })),
  ...rows([Key.CONCATENATE], binary(FUNCTION, [STRING])),
];

const systemValues = [
  ...rows([Key.CURRENT_DATE], nullary(SYSTEM, DATE, dates)),
  ...rows([Key.NOW], nullary(SYSTEM, DATETIME, [DATETIME])),
  ...rows(
    [Key.CURRENT_YEAR, Key.CURRENT_MONTH, Key.CURRENT_DAY, Key.CURRENT_DAY_OF_WEEK],
    nullary(SYSTEM, INTEGER, wholeNumbers),
  ),
];

/** By expression key. */
export const expressionTable: ReadonlyMap<string, ExpressionConfig> = new Map([
  ...conditions,
  ...functions,
  ...systemValues,
]);
