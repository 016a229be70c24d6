import { expect, test } from "vitest";
import { stripTags } from "./strip-tags.ts";

test.each([
  ["x<br>y", "xy"],
  ["a<b>c", "ac"],
  ["a<>b", "a<>b"],
  ["Approve < 100 or > 500</p>", "Approve < 100 or > 500"],
  // biome-ignore-start lint/suspicious/noTemplateCurlyInString: expressions of the engine
  ["${a<b && c>d}<i>!</i>", "${a<b && c>d}!"],
  ["${f({'}':1}) < 2 && b > 3}<i>!</i>", "${f({'}':1}) < 2 && b > 3}!"],
  ["${a<b>c", "${ac"],
  // biome-ignore-end lint/suspicious/noTemplateCurlyInString: expressions of the engine
])("%s becomes %s", (text, expected) => expect(stripTags(text)).toBe(expected));
