import { expect, test } from "vitest";
import { stripTags } from "./strip-tags.ts";

test.each([
  ["x<br>y", "xy"],
  ["a<b>c", "ac"],
  ["a<>b", "a<>b"],
  ["1 < 2", "1 < 2"],
  // biome-ignore lint/suspicious/noTemplateCurlyInString: an expression of the engine
  ["${a<b && c>d}<i>!</i>", "${a<b && c>d}!"],
])("%s becomes %s", (text, expected) => expect(stripTags(text)).toBe(expected));
