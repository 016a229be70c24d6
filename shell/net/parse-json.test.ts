import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { parseJson } from "./parse-json.ts";

const long = "x".repeat(1_200_000);
const items = Array.from({ length: 60_000 }, (_, id) => ({ id, name: `a "b" \\ ${id}`, tags: ["[", "{,"] }));

test.each([
  ["a short text", { a: [1, { b: null }] }],
  ["a long list in an object", { total: 2, _embedded: { collection: items }, after: true }],
  ["values longer than a piece", [long, { [long]: 1, [`"${long}`]: long }, items, []]],
  ["a member named like a prototype", JSON.parse(`{"__proto__": {"a": 1}, "long": "${long}"}`)],
])("reads %s as JSON.parse does", async (_, value) => {
  expect(JSON.stringify(await parseJson(JSON.stringify(value)))).toBe(JSON.stringify(value));
  expect(JSON.stringify(await parseJson(JSON.stringify(value, null, 2)))).toBe(JSON.stringify(value));
});

/** Ends within a JSON text that another one holds. */
const cutText = `[12345678901234567890,"${'\\"'.repeat(200_000)}`;

test.each([
  `["${long}",]`,
  `["${long}"`,
  `["${long}"] x`,
  `{"a" "${long}"}`,
  `"${long}`,
  `<p>${long}</p>`,
  cutText,
])("refuses what is no JSON", async (text) => {
  await expect(parseJson(text)).rejects.toThrow(SyntaxError);
});

test("a number that JavaScript can't hold keeps all its digits, as a text or an exact number", async () => {
  const numbers =
    '{"id":9223372036854775807,"cents":[-1234567890123456.25,4862.400000000000],"x":1.5e300,"y":0.30000000000000004}';
  const kept = {
    id: "9223372036854775807",
    cents: ["-1234567890123456.25", 4862.4],
    x: 1.5e300,
    y: 0.30000000000000004,
  };
  expect(await parseJson(numbers)).toEqual(kept);
  const exact = {
    ...kept,
    id: new ExactNumber("9223372036854775807"),
    cents: [new ExactNumber("-1234567890123456.25"), 4862.4],
  };
  expect(await parseJson(numbers, true)).toEqual(exact);
  expect(await parseJson(`["${long}",${numbers}]`, true)).toEqual([long, exact]);
  expect(await parseJson(`[${numbers},"1, 9223372036854775807 \\" ${long}"]`)).toEqual([
    kept,
    `1, 9223372036854775807 " ${long}`,
  ]);
});
