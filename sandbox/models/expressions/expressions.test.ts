/*
 * Tests expressions through `resolve` and `holds`, with one fixed set of variables. One table
 * pairs expressions with their values, another pairs faulty ones with the error expected, and the
 * last test covers text around expressions and conditions.
 */
import { expect, test } from "vitest";
import { Helper, holds, resolve } from "./index.ts";

/**
 * `count` is a text so that the cases exercise conversion to a number. `none` exists with the
 * value null, whereas `missing` is deliberately absent.
 */
const values: Record<string, unknown> = {
  amount: 4862.4,
  count: "3",
  name: "O'Brien",
  policy: { holder: { name: "T. Brandt" }, codes: ["FR-02", "FR-07"] },
  $OUTCOME: { accept: 2 },
  nrOfInstances: 3,
  none: null,
  execution: new Helper({ getVariable: (name) => values[String(name)] ?? null }),
};
/**
 * Own keys only, since an inherited name would otherwise pass for a variable.
 */
const names = (name: string) => (Object.hasOwn(values, name) ? values[name] : undefined);
/**
 * The escaped `$` stays literal: `1 + 2` is resolved as `${1 + 2}`.
 */
const given = (expression: string) => resolve(`\${${expression}}`, names);

test.each([
  ["amount > 1000 && !(count == 4)", true],
  ["amount gt 1000 and not (count eq 4) or missing", true],
  ["1 + 2 * 3 - -1", 8],
  ["none + 27.64 - none", 27.64],
  ["!none && !(none || policy.unknown)", true],
  ["none > 1000 || none <= 1000 || policy.unknown < 1", false],
  ["count * 2 == 6 ? 'yes' : 'no'", "yes"],
  ["name == 'O\\'Brien'", true],
  ["policy.holder['name'] + ', ' + policy.codes[1]", "T. Brandt, FR-07"],
  ["policy.codes.contains('FR-02') && policy.codes.size() == 2", true],
  ["($OUTCOME.accept/nrOfInstances)*100 >=60", true],
  ["(57/100)*100 >=57 && (29/50)*100 >=58 && 0.1 + 0.2 == 0.3", true],
  ["empty missing && empty none && !empty policy", true],
  ["execution.getVariable('amount')", 4862.4],
  ["policy.unknown", null],
])("%s", (expression, value) => {
  // A lone expression keeps the type of its value, so 8 must come back as a number, not as text.
  expect(given(expression)).toEqual(value);
});

test.each([
  ["amuont > 1000", "There is no variable amuont"],
  ["amount >", "The end stands where a name belongs"],
  ["amount # 2", '"# 2" is not understood'],
  ["policy.constructor('return process')", "has no function constructor"],
  ["name.__proto__", "has no __proto__"],
  ["none.x", "There is no value to read x from"],
  ["amount && true", "neither true nor false"],
  [`${"(".repeat(200)}1`, "nested too deeply"],
])("%s is refused", (expression, message) => {
  // `toThrow` looks for a part of the message, so the table needs no full texts.
  expect(() => given(expression)).toThrow(message);
});

test("a text is filled in, and a condition must be an expression", () => {
  expect(resolve(`Claim \${name}: \${policy.codes} for \${amount}`, names)).toBe(
    `Claim O'Brien: ["FR-02","FR-07"] for 4862.4`,
  );
  expect(() => resolve(`\${name}, \${count == '3 ? "all" : "some"} is paid`, names)).toThrow("isn't closed");
  expect(holds(`\${amount > 1}`, names)).toBe(true);
  // A condition that is null as a whole is refused, although null counts as false inside an
  // expression.
  expect(() => holds(`\${none}`, names)).toThrow("neither true nor false");
  expect(() => holds("amount > 1", names)).toThrow(`Write it as \${amount > 1}`);
});
