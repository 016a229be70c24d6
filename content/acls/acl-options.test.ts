import { expect, test } from "vitest";
import { optionsQuery } from "./acl-options.ts";

test.each([
  ["file", { recursive: true, force: true, async: true }, ""],
  ["folder", { recursive: false, force: true, async: true }, "?recursive=false&force=true"],
  ["folder", { recursive: true, force: false, async: false }, "?recursive=true&force=false"],
  ["folder", { recursive: true, force: false, async: true }, "?recursive=true&force=false&async=true"],
])("a %s with %j asks for %j", (category, options, query) => {
  expect(optionsQuery(category, options)).toBe(query);
});
