import { describe, expect, test } from "vitest";
import { colorJsonLine } from "./json-colors.ts";
import { findJsonError } from "./json-error.ts";
import { changedLines } from "./line-changes.ts";

describe("finding the fault in a JSON text", () => {
  test.each([
    ['{"a": 1 "b": 2}', "1", "A comma is missing"],
    ['{"a": 1,}', ",", 'Remove the comma before "}"'],
    ["{a: 1}", "a", "Names need double quotes"],
    ['{"a": yes}', "yes", "Strings need double quotes"],
    ['{"a" 1}', '"', "A colon is missing"],
    ['{"a": 01}', "01", "Strings need double quotes"],
    ['["a]', '"a]', "The closing quote is missing"],
    ['["a\\x"]', '"a\\x"', "The string has a character that must be escaped"],
    ['{"a": [1, 2}', "}", 'Close the "[" first'],
    ['{"a": [1, 2]', "]", '"}" is missing'],
    ["{} 1", "1", "Only one value is allowed here"],
    ["", "", "A value is missing"],
  ])("%s", (text, part, message) => {
    const error = findJsonError(text);
    expect(error?.message).toBe(message);
    expect(text.slice(error?.start, error?.end)).toBe(part);
  });

  test("agrees with the parser about every text with one character less or one more", () => {
    const text = '{"a":[1,-2.5e3,"x\\n\\u00e9"],"b":{"c":null,"d":true},"e":{},"f":[]}';
    for (let index = 0; index <= text.length; index++)
      for (const extra of ["", ...'",:{}[]1e.-tn\\ \n\u00a0'])
        for (const changed of [text.slice(0, index) + extra + text.slice(index + (extra ? 0 : 1))]) {
          let parses = true;
          try {
            JSON.parse(changed);
          } catch {
            parses = false;
          }
          expect(findJsonError(changed) === null, changed).toBe(parses);
        }
  });
});

test("colours a line without its neighbours", () => {
  const kinds = colorJsonLine('  "a": "x: \\" 1", "n": -1.5e3, true nul null}').map(({ text, kind }) => [
    text,
    kind,
  ]);
  expect(kinds.filter(([, kind]) => kind !== "plain")).toEqual([
    ['"a"', "key"],
    [":", "mark"],
    ['"x: \\" 1"', "string"],
    [",", "mark"],
    ['"n"', "key"],
    [":", "mark"],
    ["-1.5e3", "number"],
    [",", "mark"],
    ["true", "boolean"],
    ["null", "null"],
    ["}", "mark"],
  ]);
});

test.each([
  ["a value", ["{", '"a": 1,', '"b": 2', "}"], ["{", '"a": 5,', '"b": 2', "}"], { 1: "was 1" }],
  ["a name", ['"a": 1,'], ['"b": 1,'], { 0: 'was "a": 1' }],
  ["a new line", ["{", "x", "}"], ["{", "x", "y", "}"], { 2: "new" }],
  ["lines taken out", ["{", "x", "y", "z", "}"], ["{", "z", "}"], { 1: "removed 2 lines" }],
  ["two places", ["a", "b", "c", "d"], ["A", "b", "c", "D"], { 0: "was a", 3: "was d" }],
  ["nothing", ["a"], ["a"], {}],
])("notes what edited lines were: %s", (_, before, after, notes) => {
  expect(Object.fromEntries(changedLines(before, after))).toEqual(notes);
});
