/*
 * Defines, for each supported language, the regular expressions that the tokenizer tries at a
 * position, and builds the map through which callers look them up. Small helpers join the sources
 * of simple patterns into larger ones; flags get lost on the way, so a word list that ignores case
 * gets its flag on the finished expression. `likeC` supplies defaults that a language overrides or
 * extends. Since the tokenizer tries keywords first and then takes the longest match, patterns may
 * overlap, and their order decides only between equal lengths.
 */
import { keywords } from "./keywords.ts";
import type { LanguageDefinition } from "./tokenizer.ts";

/**
 * The order of the keys matters, because the tokenizer goes through the entries in turn. Spreading
 * over an existing key changes its pattern but not its place: Rust's own `function` still stands
 * where `likeC` put it, while `type`, a new key, lands between it and `punctuation`.
 */
type Patterns = LanguageDefinition["patterns"];

/** The first alternative that matches counts. */
const either = (...alternatives: RegExp[]) => new RegExp(alternatives.map(({ source }) => source).join("|"));
/**
 * Without the group, the first boundary would belong to the first alternative alone and the last
 * to the last. The closing boundary also makes the search go on: for Go's `int8`, the alternative
 * `int` fits but a word character follows, so `int8` is tried next. The names in a list can
 * therefore stand in any order, unlike operators.
 */
const wholeWord = (...alternatives: RegExp[]) => new RegExp(`\\b(?:${either(...alternatives).source})\\b`);
/**
 * The words go into the expression unescaped, with exactly one space between them. A second space
 * would add an empty alternative, which matches before the names after it are tried. Lists split
 * over two strings need the space at the end of the first, or `struct` and `class` would become
 * one name.
 */
const names = (list: string) => wholeWord(new RegExp(list.replaceAll(" ", "|")));
/** The listed operators, and then those of the pattern. */
const operators = (list: string, rest = /[-+*/%&|^<>!=]=?/) =>
  either(new RegExp(list.replace(/\S/g, "\\$&").replaceAll(" ", "|")), rest);

const cComment = /\/\/.*|\/\*[\s\S]*?\*\//;
const hashComment = /#.*/;
/**
 * A backslash takes the next character with it, so the quote in `"a\"b"` doesn't end the string.
 * The two alternatives never start with the same character, which keeps a failed match from
 * backtracking exponentially. Line breaks are allowed; an unclosed quote doesn't match.
 */
const doubleQuoted = /"(?:\\[\s\S]|[^"\\])*"/;
const singleQuoted = /'(?:\\[\s\S]|[^'\\])*'/;
const quoted = either(doubleQuoted, singleQuoted);
/**
 * Python lists it before the plain strings, since the first alternative counts: `"""a"""` would
 * otherwise begin with the empty string `""`.
 */
const tripleDoubleQuoted = /"""[\s\S]*?"""/;
const tripleSingleQuoted = /'''[\s\S]*?'''/;
const hex = /0[xX][\da-fA-F]+/;
const binaryOrOctal = /0[bB][01]+|0[oO][0-7]+/;
/**
 * The suffix is a piece of expression and brings its own `?`: with `i?`, both `2` and `2i` match.
 * A point needs a digit after it, so Ruby's `1..5` gives `1`, `..` and `5`. The sign is left to
 * the operators.
 */
const decimal = (suffix = "") => new RegExp(`\\d+(?:\\.\\d+)?(?:[eE][+-]?\\d+)?${suffix}`);
/**
 * Not meant for `wholeWord`: in `[-1e3` there is no word boundary between the bracket and the
 * minus, so a leading `\b` would refuse the number.
 */
const signedDecimal = (suffix = "") => new RegExp(`-?${decimal(suffix).source}`);
/**
 * Has a boundary only at its end, because a space followed by a point is none. At two characters,
 * `.5` beats the punctuation `.`.
 */
const leadingPoint = (suffix: string) => new RegExp(`\\.\\d+(?:[eE][+-]?\\d+)?${suffix}\\b`);
const number = wholeWord(hex, decimal());
/**
 * The parenthesis is only looked at and stays for the punctuation. In Python's `print(print)`, the
 * first name is a function and the second a variable; both patterns fit the first equally well, so
 * `function` has to come before `variable`.
 */
const call = /[A-Za-z_]\w*(?=\s*\()/;
const callOrBlock = /[A-Za-z_]\w*(?=\s*[({])/;
/** Bounded, like the CSS selector: it is tried again after each hyphen, which on a long word takes quadratic time. */
const nameBeforeColon = /[\w-]{1,100}(?=\s*:)/;
/**
 * Stops at a point, which is why Python has a pattern of its own for dotted names. In Scala a lone
 * `@` is an operator, but a name after it makes this match the longer one.
 */
const decorator = /@\w+/;
const punctuation = /[{}[\]();,.]/;

/**
 * `variable` comes last and so gets the names that are neither keywords nor calls. `===` becomes
 * `==` and `=`, because it isn't among the listed operators and the general pattern takes two
 * characters at most.
 */
const javascript: Patterns = {
  comment: cComment,
  string: either(quoted, /`(?:\\[\s\S]|[^`\\])*`/),
  number: wholeWord(hex, binaryOrOctal, decimal()),
  function: /[A-Za-z_$][\w$]*(?=\s*\()/,
  operator: operators("=> ++ -- && ||"),
  punctuation,
  variable: /[A-Za-z_$][\w$]*/,
};

/** The patterns that most languages share with C, in their order, with a language's own before the punctuation. */
const likeC = (own: Patterns): Patterns => ({
  comment: cComment,
  string: quoted,
  number,
  function: call,
  ...own,
  punctuation,
});

const jvmLiterals: Patterns = {
  string: either(doubleQuoted, tripleSingleQuoted),
  number: wholeWord(hex, decimal("[fFL]?")),
};

/**
 * The keys become the names for lookup, and `satisfies` checks that each pattern stands under a
 * known token type. Overlaps are settled by length: in HTML, `<!-- a -->` also fits `tag`, but
 * only with its first four characters, so `comment` wins. With no patterns, `plaintext` yields
 * only text, apart from keywords it may be given.
 */
const patternsByLanguage = {
  javascript,
  typescript: javascript,
  html: {
    comment: /<!--[\s\S]*?-->/,
    tag: /<\/?[^\s>]+/,
    string: /=\s*(?:".*?"|'.*?')/,
    punctuation: /[<>/=]/,
  },
  css: {
    comment: /\/\*[\s\S]*?\*\//,
    selector: /[.#]?[\w-]{1,100}(?:\[[^\]]{0,200}\]|::?[\w-]{1,100}){0,20}(?=\s*\{)/,
    property: nameBeforeColon,
    value: /:[^;]+/,
    string: quoted,
    unit: /\b\d+(?:%|(?:px|em|rem|vh|vw|deg|s|ms)?\b)/,
    color: /#(?:[\da-f]{8}|[\da-f]{6}|[\da-f]{3,4})\b/i,
    punctuation: /[{};:]/,
  },
  rust: likeC({
    // A character, so that two lifetimes don't enclose a string.
    string: either(doubleQuoted, /'(?:\\.[^']{0,8}|[^'\\])'/),
    number: wholeWord(hex, binaryOrOctal, decimal()),
    function: callOrBlock,
    type: names("i8 i16 i32 i64 i128 isize u8 u16 u32 u64 u128 usize f32 f64 bool char str String"),
    decorator: /#\[(?:\\[\s\S]|[^\]\\])*\]/,
    lifetime: /'[A-Za-z_]\w*/,
    operator: operators("-> => += -= *= /= %= &= |= ^= <<= >>=", /[-=+*/%&|!<>]/),
  }),
  cpp: likeC({
    type: names(
      "void int float double bool char unsigned signed short long auto const volatile static extern struct " +
        "class enum union template typename virtual explicit override final",
    ),
    operator: operators("-> :: ++ -- && ||"),
  }),
  python: {
    comment: hashComment,
    string: either(tripleSingleQuoted, tripleDoubleQuoted, quoted),
    number,
    function: call,
    decorator: /@[\w.]+/,
    operator: /->|(?:>>|<<|\*\*|\/\/|[-+*/%@|^&<>=])=?|!=|~/,
    punctuation,
    variable: /[A-Za-z_]\w*/,
  },
  java: likeC({
    number: wholeWord(hex, decimal("[dDfF]?")),
    type: names("void boolean byte char short int long float double String Object"),
    decorator,
    operator: operators("-> :: ++ -- && ||"),
  }),
  csharp: likeC({
    string: either(/@"(?:""|[^"])*"/, doubleQuoted),
    number: wholeWord(hex, decimal("[dDfFmM]?")),
    type: names(
      "bool byte sbyte char decimal double float int uint long ulong short ushort object string void dynamic var",
    ),
    decorator: /\[(?:\\[\s\S]|[^[\]\\])*\]/,
    operator: operators("=> ??= ++ -- && ||"),
  }),
  go: likeC({
    string: either(doubleQuoted, /`[^`]*`/),
    number: wholeWord(decimal("i?")),
    type: names(
      "string int int8 int16 int32 int64 uint uint8 uint16 uint32 uint64 float32 float64 complex64 complex128 " +
        "byte rune bool error interface",
    ),
    operator: operators("-> := ++ -- || &&"),
  }),
  ruby: {
    comment: hashComment,
    string: either(
      /%[qQrwWx]?(?:\{(?:\\.|[^\\}])*\}|\[(?:\\.|[^\\\]])*\]|\((?:\\.|[^\\)])*\)|<(?:\\.|[^\\>])*>)/,
      quoted,
    ),
    number,
    function: /[A-Za-z_]\w*[?!]?(?=\s*[({])/,
    symbol: /:[A-Za-z_]\w*/,
    variable: /(?:@@?|\$)[A-Za-z_]\w*/,
    operator: operators("<=> << >> === !== == =~ !~ && || ... ..", /[-+*/%&|^<>!~]=?/),
    punctuation,
  },
  php: likeC({
    comment: either(cComment, hashComment),
    variable: /\$[A-Za-z_]\w*/,
    operator: operators("-> => ++ -- && ||"),
  }),
  swift: likeC({
    string: doubleQuoted,
    type: names("Int Double Float String Bool Character Any AnyObject"),
    decorator,
    operator: operators("-> === !== ?? ++ -- && ||"),
  }),
  kotlin: likeC({
    ...jvmLiterals,
    type: names("Byte Short Int Long Float Double Boolean Char String Any Unit Nothing"),
    decorator,
    operator: operators("-> :: ?. !! ++ -- && ||"),
  }),
  dart: likeC({
    string: either(quoted, /r(?:"[^"]*"|'[^']*')/),
    type: names("void bool int double num String Object Future Stream dynamic"),
    decorator,
    operator: operators("=> .. ??"),
  }),
  scala: likeC({
    ...jvmLiterals,
    function: callOrBlock,
    type: names("Boolean Byte Short Int Long Float Double Char String Unit Null Nothing Any AnyRef AnyVal"),
    decorator,
    operator: operators("=> <- -> # @ ::"),
  }),
  shell: {
    comment: hashComment,
    string: either(doubleQuoted, /'[^']*'/),
    variable: /\$\{?[\w-]+\}?|\$[*@#?$!]/,
    function: /[A-Za-z_]\w*(?=\s*\(\))/,
    command: names(
      "cd pwd ls cp mv rm mkdir chmod chown grep find sed awk curl wget tar gzip ssh git docker npm yarn",
    ),
    operator: operators("&& || >> <<", /[|>&]/),
    punctuation: /[{}[\]();]/,
    parameter: /--?[\w-]+/,
  },
  json: {
    string: doubleQuoted,
    number: signedDecimal(),
    punctuation: /[{}[\],:]/,
    boolean: names("true false"),
    null: names("null"),
  },
  yaml: {
    comment: hashComment,
    string: either(/'(?:''|[^'])*'/, doubleQuoted),
    number: signedDecimal(),
    key: nameBeforeColon,
    operator: /[:|>-]/,
    punctuation: /[-?:,[\]{}]/,
    variable: /\$\{[\w.-]+\}/,
    boolean: new RegExp(names("true false yes no on off"), "i"),
  },
  sql: {
    comment: /--.*|\/\*[\s\S]*?\*\//,
    string: quoted,
    number: wholeWord(/\d+(?:\.\d+)?/),
    function: new RegExp(names("COUNT SUM AVG MIN MAX FIRST LAST UCASE LCASE"), "i"),
    operator: operators("<> ||", /[-=><+*/]/),
    punctuation: /[.,;()]/,
  },
  markdown: {
    heading: /#{1,6}[ \t]+.+/,
    bold: /\*\*[^*]+\*\*|\b__[^_]+__\b/,
    italic: /\*[^*]+\*|\b_[^_]+_\b/,
    link: /\[[^\]]+\]\([^)]+\)/,
    code: /`[^`]+`|```[\s\S]*?```/,
    list: /(?:[*+-]|\d+\.)[ \t]+/,
    blockquote: />[ \t]+.+/,
    hr: /(?:-{3,}|\*{3,}|_{3,})$/m,
  },
  r: likeC({
    comment: hashComment,
    number: either(wholeWord(decimal("i?")), leadingPoint("i?")),
    operator: operators("-> <- <<- :: $ @", /[-+*/%^<>!=]=?/),
  }),
  matlab: likeC({
    comment: /%.*/,
    string: singleQuoted,
    number: wholeWord(decimal("i?")),
    operator: operators("... .* ./ .\\ .^", /[-+*/%\\^<>!=]=?/),
  }),
  julia: likeC({
    comment: either(/#=[\s\S]*?=#/, hashComment),
    number: either(wholeWord(decimal("(?:im)?")), leadingPoint("(?:im)?")),
    type: names("Int Float64 String Bool Char Nothing Any"),
    operator: operators("... :: ->"),
  }),
  haskell: {
    comment: /--.*|\{-[\s\S]*?-\}/,
    string: doubleQuoted,
    number: wholeWord(decimal()),
    function: /[a-z_]\w*(?=\s*::)/,
    type: names("Int Integer Float Double Bool Char String IO"),
    operator: operators("-> <- => ::"),
    punctuation,
  },
  elixir: {
    comment: hashComment,
    string: either(quoted, tripleDoubleQuoted),
    number: wholeWord(decimal()),
    function: /[a-z_]\w*(?=\s*\()/,
    atom: /:\w+/,
    variable: /@\w+|[A-Z]\w*/,
    operator: operators("|> ++ -- || && <> =~ => <- ..", /[-+*/%|&^<>!=~]=?/),
    punctuation,
  },
  erlang: {
    comment: /%.*/,
    string: doubleQuoted,
    number: wholeWord(decimal()),
    function: /[a-z]\w*(?=\s*\()/,
    atom: singleQuoted,
    variable: /\b[A-Z_]\w*/,
    operator: operators("-> :: ++ -- =:= =/= >= =<", /[-+*/%<>!=]=?/),
    punctuation,
  },
  clojure: {
    comment: /;.*/,
    string: doubleQuoted,
    number: signedDecimal("M?"),
    function: /\((?:defn?|fn)[^)]*\)/,
    symbol: /'[^\s()]+/,
    keyword: /:[^\s()]+/,
    operator: /[-+*/%<>!=]/,
    punctuation: /[()[\]{}]/,
  },
  plaintext: {},
} satisfies Record<string, Patterns>;

/**
 * Read by the names in `patternsByLanguage`, so an entry under any other key has no effect.
 * Aliases are in lower case, like the names.
 */
const aliases: Record<string, string[]> = {
  cpp: ["c++"],
  csharp: ["c#"],
  shell: ["bash", "zsh"],
  yaml: ["yml"],
};

/** By lower-case name or alias. */
export const languageDefinitions: ReadonlyMap<string, LanguageDefinition> = new Map(
  Object.entries(patternsByLanguage).flatMap(([name, patterns]) => {
    const definition = { name, patterns, keywords: keywords[name] ?? [] };
    // An alias leads to the same object as the name, so the definition found under `yml` has the
    // name `yaml`. `as const` keeps each pair a tuple, as the `Map` constructor requires.
    return [name, ...(aliases[name] ?? [])].map((key) => [key, definition] as const);
  }),
);
