import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { readVariable } from "./variable.ts";

test.each<[sent: object, type: string, value: unknown]>([
  [{ value: 720.5 }, "double", 720.5],
  [{ value: true }, "boolean", true],
  [{ value: ["hail"] }, "json", ["hail"]],
  [{}, "string", null],
  [
    { type: "json", value: '{"id":9223372036854775807}' },
    "json",
    { id: new ExactNumber("9223372036854775807") },
  ],
  [{ type: "json", value: "hail" }, "json", "hail"],
  [{ type: "string", value: "[1]" }, "string", "[1]"],
])("a variable that comes as %j is a %s", (sent, type, value) => {
  expect(readVariable({ name: "x", ...sent })).toMatchObject({ type, value });
});
