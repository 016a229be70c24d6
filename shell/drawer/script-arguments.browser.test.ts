import { expect, test } from "vitest";
import type { ApiCallRecord } from "#shell/net";
import { readParameters, type ScriptParameter, toArguments } from "./script-arguments.ts";

const typed = (...entries: [ScriptParameter["paramType"], string][]) =>
  entries.map(([paramType, value]) => ({ name: "", paramType, value }));

test.each([
  [typed(["text", ""], ["text", "x"]), ["x"]],
  [typed(["numeric", "12a"], ["numeric", "1.5"], ["numeric", ""]), [0, 1.5, 0]],
  [typed(["boolean", "true"], ["boolean", "yes"]), [true, false]],
  [typed(["json", '{"a": [1]}']), [{ a: [1] }]],
])("turns the fields %j into the arguments %j", (parameters, args) => {
  expect(toArguments(parameters)).toEqual(args);
});

test("a JSON argument that was missing can be sent again", () => {
  const record = { service: "viewer", url: "compare", data: [{}, null, "text"] };
  const parameters = readParameters(record as unknown as ApiCallRecord);
  expect(toArguments(parameters)).toEqual([{}, null, "text"]);
});

test("names and types recorded arguments after the catalogue, else after their values", () => {
  const record = { service: "capture", url: "activateCell", data: ["total", 2, true, { a: 1 }] };
  expect(readParameters(record as unknown as ApiCallRecord)).toEqual([
    { name: "column", paramType: "text", value: "total" },
    { name: "row", paramType: "numeric", value: "2" },
    { name: "unknown", paramType: "boolean", value: "true" },
    { name: "unknown", paramType: "json", value: '{\n  "a": 1\n}' },
  ]);
});
