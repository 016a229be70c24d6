/*
 * Runs the tokenizer with the real language definitions. Samples with known results check which
 * pattern wins in each language; two further tests check properties that must hold whatever the
 * patterns are: the tokens joined together give back the code, and a long word doesn't slow the
 * tokenizer down out of proportion.
 */
import { expect, test } from "vitest";
import { languageDefinitions } from "./languages.ts";
import { type LanguageDefinition, tokenize } from "./tokenizer.ts";

/**
 * The cast hides a missing language from the compiler; `tokenize` would then throw when it
 * destructures `undefined`, and the test would fail.
 */
const tokensOf = (language: string, code: string) =>
  tokenize(code, languageDefinitions.get(language) as LanguageDefinition);

test("a function in JavaScript", () => {
  const types = tokensOf("javascript", "function foo(a) { return a+1 }").map(({ type }) => type);
  expect(types.join(" ")).toBe(
    "keyword text function punctuation variable punctuation text punctuation text keyword text variable " +
      "operator number text punctuation",
  );
});

test.each([
  ["typescript", "type a === `x\\``", "keyword:type variable:a operator:== operator:= string:`x\\``"],
  [
    "python",
    'print(print) """a\n"b"""',
    'function:print punctuation:( variable:print punctuation:) string:"""a\n"b"""',
  ],
  ["go", "// a\nmotif int8 := 2i", "comment:// a type:int8 operator::= number:2i"],
  ["sql", "select SELECT count >= ORDER BY", "keyword:SELECT function:count operator:> operator:="],
  [
    "css",
    "a:hover { color: red; }",
    "selector:a:hover punctuation:{ property:color value:: red punctuation:; punctuation:}",
  ],
  ["json", "[-1e3, true]", "punctuation:[ number:-1e3 punctuation:, boolean:true punctuation:]"],
  ["markdown", "---\na # b\n**c**", "hr:--- heading:# b bold:**c**"],
  ["yml", "a-b: Yes no", "key:a-b operator:: boolean:Yes keyword:no"],
  ["bash", "ls --all $1", "command:ls parameter:--all variable:$1"],
  ["rust", "&'a &'b 'c'", "operator:& lifetime:'a operator:& lifetime:'b string:'c'"],
  ["html", '<a href="x">', 'tag:<a string:="x" punctuation:>'],
  ["matlab", "a .\\ b % c", "operator:.\\ comment:% c"],
])("%s: %j", (language, code, expected) => {
  const colored = tokensOf(language, code).filter(({ type }) => type !== "text");
  expect(colored.map(({ type, value }) => `${type}:${value}`).join(" ")).toBe(expected);
});

test("no language loses a character of unfinished code", () => {
  // Opens comments, strings and brackets that never close. The emoji consists of two UTF-16 units,
  // which may become two text tokens but must join up again.
  const code = "§ 😀 /* \"a\\ 'b `c #[ %q( <!-- {- 0x 1.e\r\n\t@$";
  for (const language of languageDefinitions.keys()) {
    expect(
      tokensOf(language, code)
        .map(({ value }) => value)
        .join(""),
    ).toBe(code);
  }
});

test.each(["css", "yaml"])("%s takes no quadratic time on a long word with hyphens", (language) => {
  // Time on the processor, which a busy machine doesn't lengthen.
  const start = process.cpuUsage().user;
  tokensOf(language, "a-".repeat(50_000));
  // `cpuUsage` counts microseconds, so the limit is three seconds. The word has 100,000
  // characters, each a token of its own; a name pattern without a bound would read on to the end
  // from each, about 5 billion steps.
  expect(process.cpuUsage().user - start).toBeLessThan(3e6);
});
