// biome-ignore-all lint/suspicious/noTemplateCurlyInString: placeholders of form variables
import { expect, test } from "vitest";
import { ROW_ID } from "#forms/protocol";
import type { JsonSchema } from "../schema.ts";
import { notAnOption } from "./messages.ts";
import { createFormsValidator, type ValidationProblem } from "./validator.ts";

/**
 * Joins pointer and message, as in "/v no". Keyword, params and schema id aren't compared.
 */
const lines = (problems: ValidationProblem[]) => problems.map((p) => `${p.propertyPath} ${p.message}`);
const feel = (expression: string, message?: string) => ({ type: "feel", expression, message });
/**
 * The shared message makes a failing constraint read "no", whatever its expression.
 */
const constrained = (expression: string) => ({
  qvExpressions: { constraints: { a: feel(expression) }, message: "no" },
});
const notAllowed = "must be equal to one of the allowed values";
/**
 * Both fail for 1. For 6 only the second does, since 6 > 5 holds and 6 > 6 doesn't, so joining
 * them with "OR" accepts 6.
 */
const twoFailing = { a: feel("? > 5"), b: feel("> 6") };

/** The browser's own search would take years to find that a pattern of nested repetitions doesn't fit. */
const endless = `${"a".repeat(39)}!`;

// Each row holds the schema of property `v`, its value and the expected lines; an empty list means
// that the value is accepted. Limits can come from the data below: `qvMinItems` reads `three`, so
// one entry is fewer than 3. The large maximum is text because 9007199254740993 can't be told from
// its neighbor as a number. In the first date expression, one day after 2024-01-01 isn't later
// than 2024-01-02, and -(2 ** 2) - 1 is -5, so both halves are false and the constraint fails.
test.each<[JsonSchema, unknown, string[]]>([
  [{ qvMaxItems: 1 }, [1, 2], ["/v must NOT have more than 1 item"]],
  [{ qvMinItems: { propertyPath: "three", default: 0 } }, [1], ["/v must NOT have fewer than 3 items"]],
  [{ type: "number", qvMaxLength: 3 }, 1234.5, ["/v must NOT have more than 3 digits"]],
  [{ type: "number", qvMaxLength: 3 }, "abcd", ["/v must be a number"]],
  [{ qvMinLength: 1, items: { type: "string" } }, ["a", ""], ["/v/1 must NOT be shorter than 1 character"]],
  [{ type: "string", qvMinLength: 1, qvEnum: ["a"] }, null, []],
  [
    { qvMaximum: "9007199254740992" },
    "9007199254740993",
    ["/v must be less than or equal to 9007199254740992"],
  ],
  [{ qvMinimum: { propertyPath: "none", default: 2 } }, [2, 1], ["/v/1 must be greater than or equal to 2"]],
  [
    { qvFormat: { dataType: "decimal", precision: 4, scale: 2 } },
    "12.345",
    ["/v must NOT have more than 4 digits", "/v must NOT have more than 2 digits after the decimal point"],
  ],
  [{ qvFormat: { dataType: "bigint" } }, "1e9", ["/v must be a whole number"]],
  [
    { qvFormat: { dataType: "date" } },
    ["2024-02-29T00:00:00.000Z", "2024-02-31"],
    ["/v/1 must be a valid date"],
  ],
  [{ qvOptions: [{ value: 1, text: "One" }] }, [1, "1"], [`/v/1 ${notAnOption}`]],
  [{ qvOptions: { propertyPath: "csv" } }, [1, "b", "c"], [`/v/2 ${notAnOption}`]],
  [{ qvEnum: ["a"], qvFormat: { presentationType: "combobox" } }, "b", []],
  [{ const: true }, false, ["/v must be checked"]],
  [{ anyOf: [{ const: "a" }, { qvMinLength: 2 }] }, "b", ["/v is not valid"]],
  [
    { minimum: "5", exclusiveMinimum: true, enum: [], pattern: null, maximum: 1 },
    2,
    ["/v must be less than or equal to 1"],
  ],
  [{ enum: ["a"] }, null, []],
  [
    constrained('date(?) + duration("P1D") > date("2024-01-02") or -(2 ** 2) - 1 != -5'),
    "2024-01-01",
    ["/v no"],
  ],
  [{ pattern: "^a\\-b$" }, "a-b", []],
  [{ pattern: "^(a+)+$" }, endless, ["/v does not have the expected format"]],
  [constrained('matches(?, "^(a+)+$", "i")'), endless, ["/v no"]],
  [constrained('count(split(replace(?, "(a+)+!", "$0,"), ",")) = 3'), endless, ["/v no"]],
  [constrained('count(for i in 1..3, c in "a".."b" return i) > 6'), 1, ["/v no"]],
  [constrained("count(for i in 1..2.5 return i) < 0"), 1, []],
  [constrained("every i in 1..99999, j in 1..99999 satisfies count([i, j][item = i]) > 2"), 1, []],
  [{ pattern: "(", $ref: "unknown", format: "unknown" }, "a", []],
  [{ $ref: "#/properties/v", qvMaxLength: 1 }, "ab", ["/v must NOT be longer than 1 character"]],
  [
    { qvUniqueItemProperties: ["a/b"] },
    ["Alpha", "alpha ", "Beta", " ", "", "ALPHA"].map((text) => ({ "a/b": text })),
    ["/v/0/a~1b is duplicated", "/v/1/a~1b is duplicated", "/v/5/a~1b is duplicated"],
  ],
  [
    { qvPropertyReferences: [{ from: { property: "to", itemProperty: "id" }, to: { property: "three" } }] },
    [{ to: [3, { id: 4 }] }, {}],
    [`/v/0/to/1/id ${notAllowed}`],
  ],
  [{ qvCheckVariables: true }, "${a}${n}${a}", ["/v contains 2 variables that do not exist (a, a)"]],
  [{ qvCheckVariables: true }, "${toString}", ["/v contains a variable that does not exist (toString)"]],
  [
    { type: "integer", qvResolveVariables: true, qvMaximum: 6 },
    "${n}",
    ["/v must be less than or equal to 6"],
  ],
  [{ qvResolveVariables: { pad: 3 }, const: "No. 007" }, "No. ${n}", []],
  [
    { qvExpressions: { constraints: twoFailing } },
    1,
    ['/v must match expression "? > 5"', '/v must match expression "> 6"'],
  ],
  [
    {
      qvExpressions: {
        constraints: { ...twoFailing, c: feel("2", '"not " + string(?)') },
        message: "shared",
      },
    },
    1,
    ["/v shared", "/v not 1"],
  ],
  [{ qvExpressions: { constraints: twoFailing, conjunctiveOperator: "OR" } }, 6, []],
  [constrained("? >>> ("), 1, []],
  [constrained("? > data.none"), 1, []],
  [constrained("? + 5"), 1, []],
  [constrained("? > parent.three"), 1, ["/v no"]],
  [constrained("? > data.first name"), 1, ["/v no"]],
  [constrained("? mod 2 = 0"), 4, []],
  [constrained("? mod 2 = 0"), 3, ["/v no"]],
  [constrained('date(?) > date(2024, 1, 1) or number("1,5", ".", ",") = 2'), "2023-01-01", ["/v no"]],
])("%j on %j", (property, v, expected) => {
  const validator = createFormsValidator({ properties: { v: property } });
  // Each call builds new data, because `qvResolveVariables` writes into it. After the first
  // validation "${n}" has become 7, and the second would no longer see a placeholder.
  const data = () => ({ v, three: 3, csv: "1, b", "first name": 2 });
  // Only `n` is known, so "${a}${n}${a}" has two unknown placeholders, and "No. ${n}" padded to 3
  // digits becomes "No. 007".
  const context = { qvVariables: { n: 7 } };
  expect(lines(validator.validate(data(), context))).toEqual(expected);
  // Checking `v` alone must give the same problems in the same order as checking the whole form.
  expect(lines(validator.validateProperty(data(), "v", context))).toEqual(expected);
});

test("one property gets the problems that the whole form has for it, in every row", () => {
  // The row refers to itself by `$id` for its `parts`, so rows nest. `valueAt("orders.least")` has
  // to find the value in the same row: 2 >= 1 holds in the first, 2 >= 2.5 fails in the second.
  const row: JsonSchema = {
    $id: "Row of orders",
    required: ["code"],
    additionalProperties: false,
    properties: {
      code: { type: "string" },
      "2fa": { qvEnum: [] },
      least: { $ref: "#/$defs/count" },
      count: constrained('? >= valueAt("orders.least")'),
      parts: { type: "array", items: { $ref: "Row of orders" } },
    },
    $defs: { count: { type: "integer" } },
  };
  const schema: JsonSchema = {
    required: ["age", "name", "title", "tags", "receipts", "orders"],
    properties: {
      age: { type: "integer" },
      tags: { type: "array", qvFormat: { presentationType: "multiselect" } },
      receipts: { type: "array", items: { type: "object" } },
      title: { type: "string", qvMinLength: 1 },
      orders: { type: "array", items: { $ref: row.$id }, qvUniqueItemProperties: ["code"] },
    },
    qvExternalReferences: [{ propertyPath: "orders.2fa", target: { dictionaryId: "d" } }],
  };
  // The first row's id isn't among the declared properties, which `additionalProperties: false`
  // would report if the validator didn't drop that error. The codes "A" and "a" count as
  // duplicates, and a `code` of null counts as missing.
  const orders = [
    { [ROW_ID]: "r1", code: "A", least: 1, count: 2, "2fa": "any" },
    { code: "a", least: 2.5, count: 2, parts: [{ code: null }] },
  ];
  const data = { age: "", title: "", tags: [], receipts: [], orders };
  // Keys are dotted paths without row numbers, so "orders.code" covers the column in both rows.
  // What counts as missing depends on the schema: the empty text is missing for the integer `age`,
  // whose type error is then dropped, but for the text `title` it is only too short. The empty
  // `tags` and `receipts` are missing too.
  const expected = {
    age: ["/age is required"],
    tags: ["/tags is required"],
    receipts: ["/receipts is required"],
    name: ["/name is required"],
    title: ["/title must NOT be shorter than 1 character"],
    "orders.code": ["/orders/0/code is duplicated", "/orders/1/code is duplicated"],
    "orders.least": ["/orders/1/least must be a whole number"],
    "orders.count": ["/orders/1/count no"],
    "orders.parts.code": ["/orders/1/parts/0/code is required"],
  };
  const validator = createFormsValidator(schema, [row]);
  // The order in the whole form differs from that of this list, so both are sorted. Equality also
  // shows that nothing else is reported, such as a problem with "2fa".
  expect(lines(validator.validate(data)).sort()).toEqual(Object.values(expected).flat().sort());
  // Here the order isn't evened out: each path must give just its own problems, as listed.
  for (const [path, problems] of Object.entries(expected))
    expect(lines(validator.validateProperty(data, path))).toEqual(problems);
});

test("checking one property reads no other than its constraints name", () => {
  // The constraint of `a` fails because 1 > 2 is false. That of `c` would fail as well, but must
  // not be evaluated.
  const properties = { a: constrained('? > get value(data, "b")'), b: {}, c: constrained("? > 1") };
  const read: PropertyKey[] = [];
  // `push` returns the new length, which is at least 1, so `&&` goes on to the real value. Only
  // reads of values are recorded, not tests for whether a member exists.
  const data = new Proxy(
    { a: 1, b: 2, c: 0 },
    { get: (target, name) => read.push(name) && Reflect.get(target, name) },
  );
  expect(lines(createFormsValidator({ properties }).validateProperty(data, "a"))).toEqual(["/a no"]);
  expect(read).not.toContain("c");
});

// The first two lead back directly, by `$id` and by "#"; those that name "other" do so through a
// second schema. In the `oneOf` row the repeated reference passes without being applied again and
// `false` fails, so exactly one alternative fits.
test.each<JsonSchema>([
  { allOf: [{ $ref: "form" }] },
  { allOf: [{ $ref: "#" }] },
  { anyOf: [{ $ref: "other" }] },
  { oneOf: [{ $ref: "form" }, false as never] },
  { $ref: "other" },
])("a schema that leads back to itself by %j checks each value once", (own) => {
  // `inner` refers to the same schema for a deeper value. That isn't a loop, so its `code` must
  // still be checked.
  const schema = { $id: "form", properties: { code: { qvMinLength: 2 }, inner: { $ref: "form" } }, ...own };
  const validator = createFormsValidator(schema, [{ $id: "other", allOf: [{ $ref: "form" }] }]);
  const tooShort = "must NOT be shorter than 2 characters";
  const data = { code: "a", inner: { code: "b" } };
  expect(lines(validator.validate(data))).toEqual([`/code ${tooShort}`, `/inner/code ${tooShort}`]);
});
