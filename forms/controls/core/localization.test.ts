/*
 * Holds each translated string file to the English one: both are reduced to sorted lines of key
 * and placeholders, and the two lists must be equal.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import type { StringGroups } from "#base/strings";

/** Each key of a string file, with the placeholders of its text. */
function readKeys(locale: string): string[] {
  const groups: StringGroups = JSON.parse(readFileSync(`locales/ui-runtime.${locale}.json`, "utf8"));
  const entries = Object.entries(groups).flatMap(([group, texts]) =>
    Object.entries(texts).map(
      ([key, text]) => `${group}.${key} ${text.match(/\{\w+\}|\$\$/g)?.sort() ?? ""}`,
    ),
  );
  // Sorted, so that a file may list its keys in another order.
  return entries.sort();
}

test.each("cs da de es fi fr it ja ko nb nl pl pt sv tr".split(" "))(
  "the %s strings have the English keys and placeholders",
  (locale) => {
    expect(readKeys(locale)).toEqual(readKeys("en"));
  },
);
