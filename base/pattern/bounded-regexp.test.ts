import { expect, test } from "vitest";
import { BoundedRegExp } from "./index.ts";

/** Whole numbers below `limit`. */
function randomNumbers(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * limit);
  };
}

test("random patterns match what they match in the browser's own search", () => {
  const below = randomNumbers(Number(process.env.SEED ?? 1));
  const pick = (words: string) => words.split(" ")[below(words.split(" ").length)] ?? "";
  const pattern = (depth: number): string => {
    const part = () => pattern(depth - 1);
    const kind = depth > 0 ? below(8) : 0;
    if (kind < 2) return pick("a b . \\w \\d [ab] [^a] \\s - 😀 \\b \\B ^ $ é B");
    if (kind < 4) return part() + part();
    if (kind === 4) return `(${part()}|${part()})`;
    if (kind === 5) return `(?${pick("= ! <= <!")}${part()})`;
    if (kind === 6 && below(3) === 0) return `(${part()})\\1`;
    return `(?:${part()})${pick("* + ? {2} {1,3} {0,2} {2,} *? +? ??")}`;
  };
  for (let count = 0; count < 3000; count++) {
    const [source, flags] = [pattern(4), pick("u i iu m su")];
    let native: RegExp;
    try {
      native = new RegExp(source, flags);
    } catch {
      continue;
    }
    const text = Array.from({ length: below(9) }, () => pick("a b a b 1 - \n B é 😀")).join("");
    const found = new BoundedRegExp(source, flags).test(text);
    expect(found, `${native} in ${JSON.stringify(text)}`).toBe(native.test(text));
  }
});

test.each(["^(a+)+$", "^(a|a)*$", "^(?=(a|aa)+$)a", "^(.*a){25}$", "^(a+)+\\1$", "^(?:a?){40}a{40}$"])(
  "%s ends, where others would take years",
  (source) => expect(new BoundedRegExp(source, "u").test(`${"a".repeat(39)}!`)).toBe(false),
);

test("what can't be done in time is refused", () => {
  const refuses = (source: string, length: number) =>
    expect(() => "a".repeat(length).replace(new BoundedRegExp(source, "g"), ""));
  for (const source of ["((a{1,99}){1,99}){1,99}", "(?:){999999999}", `[${"a".repeat(99_999)}]`])
    refuses(source, 1).toThrow("too large");
  for (const source of ["(?:(?=.*y)a)+$", "(a*y)?", `^(?:${"(a)|".repeat(3000)}b)*$`, "(.*)\\1!"])
    refuses(source, 20_000).toThrow("too long");
});

test("groups, lists of matches and replacements work as ever", () => {
  const date = new BoundedRegExp("(?<year>\\d+)-(\\d+)(x)?", "g");
  const text = "on 2024-05 and 2025-06";
  expect(text.replace(date, "$2/$<year>$3")).toBe("on 05/2024 and 06/2025");
  expect([...text.matchAll(date)].map(({ index, groups }) => [index, groups?.year])).toEqual([
    [3, "2024"],
    [15, "2025"],
  ]);
  expect("a, b;c".split(new BoundedRegExp("[,;]\\s*"))).toEqual(["a", "b", "c"]);
});
