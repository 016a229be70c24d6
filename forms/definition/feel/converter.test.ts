/*
 * Tests the conversion of constraints mainly by its effect. A case spells a constraint in short
 * words, which become components, are converted to FEEL and then run by the forms validator
 * against values that must be accepted or refused. Where the text itself matters, because it is
 * stored or shows the order of writing, it is compared literally. The date cases run in several
 * time zones with a fixed clock, and the cleanup after each test restores clock, spies and
 * environment.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createFormsValidator } from "../validation/validator.ts";
import { getMember } from "../values.ts";
import {
  type ConstraintComponent,
  FEEL_FUNCTIONS,
  FEEL_SYSTEM_VALUES,
  mathOpSymbol,
  QV_EXPRESSION_KEYS,
} from "./components.ts";
import {
  buildSequentialExpression,
  convertQvConstraintToFeel,
  convertToDateTime,
  formatValue,
  validateComponents,
} from "./converter.ts";

/** A key's name gives its component, "@path" a property, anything else a constant. */
function toComponent(word: unknown): ConstraintComponent {
  // A text constant that begins with "@" or spells the name of a key can therefore not be written
  // as a word of its own.
  if (typeof word === "string" && word.startsWith("@")) return { type: "property", value: word.slice(1) };
  const value = getMember(QV_EXPRESSION_KEYS, String(word));
  if (!value) return { type: "constant", value: word };
  if (FEEL_SYSTEM_VALUES.has(value)) return { type: "system", value };
  // Concatenation is named here because it is in neither table: it is no function around one
  // argument, and `mathOpSymbol` doesn't know it.
  const isFunction = FEEL_FUNCTIONS.has(value) || mathOpSymbol(value) || word === "CONCATENATE";
  return { type: isFunction ? "function" : "condition", value };
}

const convert = (dataType: string, words: unknown[]) =>
  convertQvConstraintToFeel({ type: "feel", components: words.map(toComponent) }, dataType).expression;

function accepts(dataType: string, words: unknown[], value: unknown): boolean {
  // The validator gets the components along with the converted text, as a stored constraint holds
  // both.
  const constraint = {
    type: "feel",
    expression: convert(dataType, words),
    components: words.map(toComponent),
  };
  const qvExpressions = { constraints: { constraint } };
  const validator = createFormsValidator({
    properties: { value: { qvFormat: { dataType }, qvExpressions } },
  });
  // `value` is tested, and the other members are what the "@" words refer to. The name with a
  // hyphen and a quote only works if the path is written as an escaped text, and "2.00" and `big`
  // are numbers stored as text.
  const data = {
    value,
    'a-"b': "2.00",
    big: long("1"),
    end: "2024-03-01T00:00:00.000Z",
    first: "Ann",
    box: { text: "AB" },
    domains: ["@X.com"],
  };
  // Errors of other keywords are left out, so a value that doesn't suit its data type in some
  // other way can't distort the result.
  return !validator.validate(data).some(({ keyword }) => keyword === "qvExpressions");
}

/**
 * Twenty digits are more than a JavaScript number can hold exactly. Converted to numbers,
 * `long("0")` and `long("1")` would be equal, so the cases that tell them apart fail if precision
 * is lost.
 */
const long = (lastDigit: string) => `1234567890123456789${lastDigit}`;

// Runs after a failed test too, so a fixed clock or a changed time zone can't reach the next one.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

type Case = [dataType: string, words: unknown[], accepted: unknown[], refused: unknown[]];

/**
 * Filters both lists at once and expects exactly the accepted values to remain, so a wrong refusal
 * and a wrong acceptance both show up. The converted expression is the message of a failure.
 */
function check(...[dataType, words, accepted, refused]: Case) {
  expect(
    [...accepted, ...refused].filter((value) => accepts(dataType, words, value)),
    convert(dataType, words),
  ).toEqual(accepted);
}

// Multiplication binds first and fractions are exact: 0.10 + 0.2 * 3 is 0.7, where working from
// left to right would give 0.9. An empty value passes a comparison, as null does in the first row,
// and so does a comparison with a property that has no data. "Is not empty" is what refuses null.
test.each<Case>([
  ["currency", ["IS_GREATER_THAN", "5"], ["10.00", null], ["3", "5.00"]],
  ["decimal", ["IS_EQUAL_TO", '@a-"b'], ["2"], ["2.01"]],
  ["integer", ["IS_GREATER_THAN", '@a-"b'], [3], [2]],
  ["currency", ["ADD", "0.2", "MULTIPLY_BY", "3", "IS_EQUAL_TO", "0.7"], ["0.10"], ["0.11"]],
  ["number", ["SUBTRACT", 1000, "DIVIDE_BY", 10, "IS_LESS_THAN_OR_EQUAL_TO", -0.1], [99.9], [99.91]],
  ["array", ["SUM", "IS_EQUAL_TO", "30.3"], [["10.10", "20.20"]], [["10.10", null]]],
  ["string", ["IS_EQUAL_TO", "a"], ["a", null, undefined], ["b"]],
  ["number", ["IS_LESS_THAN", 1e21], [5], [2e21]],
  ["number", ["IS_GREATER_THAN", "@missing"], [5], []],
  ["bigint", ["IS_GREATER_THAN", long("0")], [long("1")], [long("0")]],
  ["bigint", ["IS_NOT_EQUAL_TO", "@big"], [long("2")], [long("1")]],
  ["numeric", ["ANY_OF", [long("1"), "7"]], [long("1"), "7"], [long("2")]],
  ["integer", ["IS_EVEN"], [4, 0, -2], [3]],
  ["bigint", ["IS_ODD"], [long("1"), "-3"], [long("2")]],
  ["integer", ["ADD", 1, "IS_EVEN"], [3], [4]],
  ["decimal", ["ADD", "5", "IS_GREATER_THAN", '@a-"b'], ["-2.5"], ["-3"]],
  ["decimal", ["MULTIPLY_BY", '@a-"b', "NOT_IN", ["0", "100"]], ["49"], ["50.0", "0"]],
  ["currency", ["ABSOLUTE_VALUE_OF", "IS_LESS_THAN", '@a-"b', "ADD", "1"], ["-2.5"], ["-3"]],
  ["integer", ["IN", 3], [3], [4]],
  ["integer", ["ONE_OF", [0, 3, 3]], [0], [3, 4]],
  ["decimal", ["ONE_OF", "3"], ["3.0"], ["4"]],
  ["array", ["SUM", "IS_LESS_THAN_OR_EQUAL_TO", "10"], [[4, 6], ["9.5"]], [["4", "7"]]],
  ["integer", ["MIN", "IS_GREATER_THAN", 1], [[2, 3]], [[3, 1]]],
  ["string", ["COUNT", "IS_GREATER_THAN", "2"], ["abc", ["a", "b", "c"]], ["ab", ["abc", "d"]]],
  ["array", ["HAS_NO_DUPLICATES"], [["a", "b"]], [["a", "a"]]],
  ["array", ["IS_NOT_EMPTY"], [["a"]], [[], null]],
  ["array", ["CONTAINS", "ALL_OF", ["a", "b"]], [["b", "c", "a"]], [["a", "bb"]]],
  ["array", ["CONTAINS", "IGNORE_CASE", "a"], [["b", "A"]], [["ab", "c"]]],
  ["boolean", ["IS_EQUAL_TO", true], [true], [false]],
  ["string", ["TRIM", "IS_NOT_EMPTY"], ["a"], [" ", "", null, undefined]],
  ["currency", ["IS_EMPTY"], [null, ""], ["0"]],
  ["string", ["IS_EMAIL"], ["a.b-c@d.org"], ["a@b", "a@bxorg"]],
  ["string", ["IS_URL"], ["https://a.org/b"], ["ftp://a.org", "https://a.org/b c"]],
  ["string", ["IS_EQUAL_TO", '") or true or ("\\\n?'], ['") or true or ("\\\n?'], ["a"]],
  ["string", ["MATCHES", "IGNORE_CASE", "^a\\d$"], ["A1"], ["Ax"]],
  ["string", ["TRIM", "STARTS_WITH", "IGNORE_CASE", "ab"], [" ABc"], ["cab"]],
  ["string", ["DOES_NOT_END_WITH", "TO_LOWER_CASE", "@box.text"], ["cAB"], ["cab"]],
  ["string", ["IS_EQUAL_TO", "@first", "CONCATENATE", "-", "CONCATENATE", "x"], ["Ann-x"], ["Ann-"]],
  ["string", ["CONCATENATE", "a", "CONCATENATE", "b", "CONTAINS", "xab"], ["x"], ["y"]],
  ["string", ["NOT_IN", "IGNORE_CASE", ["x", "y"]], ["z"], ["X"]],
  ["string", ["IS_EQUAL_TO", "IGNORE_CASE", "ONE_OF", "x"], ["X"], ["y"]],
  ["string", ["ANY_OF", "TRIM", "TO_LOWER_CASE", ["red"]], [" RED"], ["blue"]],
  ["string", ["NONE_OF", "@domains"], ["a"], ["@X.com"]],
  ["string", ["CONTAINS", "IGNORE_CASE", "ALL_OF", ["x", "y"]], ["YX"], ["x"]],
  ["string", ["DOES_NOT_START_WITH", "ANY_OF", ["a", "b"]], ["c"], ["a", "b"]],
  ["string", ["ENDS_WITH", "@first", "CONCATENATE", "ANY_OF", "@domains"], ["jo.ann@x.com"], ["bo@x.com"]],
])("%s %j", check);

/** Newer versions of Node have a second clock, which the fake timers leave alone. */
function fakeTemporal(zone: string): void {
  // biome-ignore lint/suspicious/noExplicitAny: the types of Node 20 lack it.
  const { Temporal } = globalThis as any;
  if (!Temporal) return;
  // Reads the faked `Date` on every call, so that both clocks show the same instant, in the zone
  // under test.
  const now = () => Temporal.Instant.fromEpochMilliseconds(Date.now()).toZonedDateTimeISO(zone);
  vi.spyOn(Temporal.Now, "zonedDateTimeISO").mockImplementation(now);
  vi.spyOn(Temporal.Now, "plainDateISO").mockImplementation(() => now().toPlainDate());
}

// The zones lie at, behind and ahead of UTC. Midnight UTC on 1 March is still 29 February in Los
// Angeles, and at noon on 1 March in Auckland it is still 29 February in UTC, so mixing local and
// UTC days would show.
test.each(["UTC", "America/Los_Angeles", "Pacific/Auckland"])("dates compare alike in %s", (zone) => {
  // The zone has to be set before the clock, because `new Date(2024, 2, 1, 12)` means noon in the
  // zone that is then in force.
  vi.stubEnv("TZ", zone);
  vi.useFakeTimers({ now: new Date(2024, 2, 1, 12), toFake: ["Date"] });
  fakeTemporal(zone);
  // Hour 24 rolls over to midnight of 2 March, the first moment that is no longer the current
  // date.
  const localTime = (hour: number) => new Date(2024, 2, 1, hour).toISOString();
  // A year or day without a time covers its whole span: 2024-12-31 is not after 2024, and 23:59 on
  // 1 March still counts as that day. A time with an offset is exact: 10:30+02:00 is 08:30 UTC, so
  // 08:31 comes after it and 08:30 doesn't. The year case gives 2024 - 18 = 2006, which accepts
  // 2005.
  const cases: Case[] = [
    ["date", ["IS_AFTER", "2024"], ["2025-01-01"], ["2024-12-31", "2024-12-31T00:00:00.000Z"]],
    ["date", ["IS_EQUAL_TO", "2024-03-01"], ["2024-03-01", "2024-03-01T00:00:00.000Z"], ["2024-03-02"]],
    ["date", ["NONE_OF", ["2024-03-01"]], ["2024-03-02"], ["2024-03-01T00:00:00.000Z"]],
    ["date", ["IS_BEFORE", "@end"], ["2024-02-29"], ["2024-03-01"]],
    ["date", ["IS_EQUAL_TO", "@end"], ["2024-03-01"], ["2024-02-29"]],
    ["date", ["IS_BEFORE", "CURRENT_DATE"], ["2024-02-29T00:00:00.000Z"], ["2024-03-01T00:00:00.000Z"]],
    ["datetime", ["IS_EQUAL_TO", "CURRENT_DATE"], [localTime(0), localTime(23)], [localTime(24)]],
    ["datetime", ["IS_AFTER", "NOW"], [localTime(13)], [localTime(11)]],
    ["datetime", ["IS_BEFORE_OR_EQUAL_TO", "2024-03-01"], ["2024-03-01T23:59:00Z"], ["2024-03-02T00:00:00Z"]],
    [
      "DATETIME",
      ["IS_AFTER", "2024-03-01T10:30:00+02:00"],
      ["2024-03-01T08:31:00Z"],
      ["2024-03-01T08:30:00Z"],
    ],
    ["numeric", ["IS_LESS_THAN", "CURRENT_YEAR", "SUBTRACT", "18"], ["2005"], ["2006"]],
    ["string", ["IS_EQUAL_TO", "CURRENT_DAY_OF_WEEK"], ["5"], ["4"]],
  ];
  for (const row of cases) check(...row);
});

// "Before 1 March" is written as up to the last second of the day before, which is 29 February in
// a leap year. A condition that has no operand yet is left out, and no components give an empty
// text.
test.each<[string, unknown[], string]>([
  ["date", ["IS_BEFORE", "2024-03-01"], 'date and time(?) <= date and time("2024-02-29T23:59:59Z")'],
  ["string", ["STARTS_WITH", "IGNORE_CASE", "ab"], 'starts with(upper case(?), upper case("ab"))'],
  ["string", ["ENDS_WITH", "ANY_OF", [".com"]], 'some a in [".com"] satisfies ends with(?, a)'],
  ["integer", ["ONE_OF", 3], "count([3][item = ?]) = 1"],
  ["number", ["ADD", 5, "IS_GREATER_THAN"], "? + 5"],
  ["string", [], ""],
])("the stored text of %s %j", (dataType, words, expression) => {
  expect(convert(dataType, words)).toBe(expression);
});

// Components are written in the order given, without parentheses, so FEEL's own precedence
// applies. A function before a value wraps that value alone, as in `trim("y")`. One that follows
// the last value wraps the whole side of the comparison, as `abs` does here.
test.each<[unknown[], string]>([
  [["ADD", 5, "MULTIPLY_BY", 2, "IS_GREATER_THAN", 20], "? + 5 * 2 > 20"],
  [["IS_GREATER_THAN", "@b", "ADD", 5, "ABSOLUTE_VALUE_OF"], '? > abs(get value(data, "b") + 5)'],
  [
    ["CONCATENATE", "x", "TRIM", "y", "IS_EQUAL_TO", "a", "CONCATENATE", "b"],
    '? + "x" + trim("y") = "a" + "b"',
  ],
  [["TRIM", "CONTAINS", "abc"], 'contains(trim(?), "abc")'],
])("%j in sequence", (words, expression) => {
  expect(buildSequentialExpression(words.map(toComponent), "?")).toEqual({ expression });
});

test("literals and component checks", () => {
  // Under a decimal type, text that reads as a number is written as one, without padding or
  // needless zeros, while twenty digits keep every digit. An object becomes its JSON, as a text.
  expect(formatValue([" 007.50 ", "1e3", long("0"), "", { a: 1 }, null], "decimal")).toBe(
    `[7.5, 1000, ${long("0")}, "", "{\\"a\\":1}", null]`,
  );
  // "end" gives the last second of the period, here of the year 2024. "after" gives the first
  // second behind it, which for 31 December falls in the next year.
  expect([convertToDateTime("2024", "end"), convertToDateTime("2024-12-31", "after")]).toEqual([
    "2024-12-31T23:59:59Z",
    "2025-01-01T00:00:00Z",
  ]);
  expect(validateComponents([{ type: "constant", value: null }, null]).errors).toEqual([
    "Component 1: Invalid or missing type",
    "Component 1: Missing value",
  ]);
});
