import { asciiLetters } from "#base/names";
import { escapePattern } from "#base/pattern";

/** Letters that fonts join. */
export const ligature = /^(?:f[bfhijklt]|[cst]t|t[hi]|sp)$/i;

/** Scripts that have no blanks between words. */
export const isWithoutBlanks =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** Programs replace the typed ones by others. */
const signs = [
  /[-\u2010-\u2015\u2212\uff0d]/,
  /['`\u00b4\u02bc\u2018\u2019\u2032]/,
  /["\u00ab\u00bb\u201c-\u201f\u2033]/,
];
const [hyphen] = signs;

/** One letter in three languages. A PDF may tell any of them. */
const doors = "户戶戸";

/** Japanese signs come in two widths: a keyboard writes "１２" for "12", and banks write "ｶﾞ" for "ガ". */
const otherWidths = new Map(
  Array.from({ length: 0x9f }, (_, index) => String.fromCharCode(0xff01 + index)).map((sign) => [
    sign.normalize("NFKC"),
    sign,
  ]),
);
const inUsualWidth = (text: string): string =>
  text.replace(/[\uff01-\uff9f]+/g, (signs) => signs.normalize("NFKC"));
const inOtherWidth = (text: string): string =>
  text.normalize("NFD").replace(/./gsu, (sign) => otherWidths.get(sign) ?? sign);

/** How capitals, e-mail addresses, banks and French keyboards write letters that they lack. */
const spelledOut: Record<string, string> = {
  ä: "ae",
  ö: "oe",
  ü: "ue",
  ß: "ss",
  å: "aa",
  ø: "oe",
  œ: "oe",
  æ: "ae",
};
/** The letters that a pair may stand for. After a vowel or a "q", such as in "neue", two vowels stand for themselves. */
const lettersFor = (pair: string, before = ""): string[] =>
  /^[aeiouq]$/i.test(before) && pair.toLowerCase() !== "ss"
    ? []
    : Object.keys(spelledOut)
        .filter((letter) => spelledOut[letter] === pair.toLowerCase())
        .flatMap((letter) => [letter, letter.normalize("NFD")]);
/** In their other spelling, shorter terms are parts of other words, such as "Öl" of "Joel" and "Masse" of "Ausmaße". */
const minOtherLetters = 5;

/** Turkish has two such letters, so "izmir" is "\u0130ZM\u0130R" in capitals. No flag for case knows that. */
const turkishI = "[i\u0131\u0130]\u0307?";

/** Greek capitals have no accents, and many people also type without them. Russian names are written either way. */
const withAccents = ["αά", "εέ", "ηή", "ιίϊΐ", "οό", "υύϋΰ", "ωώ", "её"];

const signsBetween = (first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => String.fromCharCode(first + index));
/** Many people type Latin names without accents, too, such as "Siobhan", "Nguyen" and "Pawel". */
const accented = [...signsBetween(0xc0, 0x24f), ...signsBetween(0x1e00, 0x1eff)];
const plain = accented.map(asciiLetters);
const accentedFormsOf = (letter: string): string =>
  accented.filter((_, index) => plain[index] === letter.toLowerCase()).join("");

/** Texts have the vowel marks of some words, and people rarely type them. */
const vowelMark = /[\u064b-\u0652]/;

/** Patents and court papers number their lines in the left margin. Between columns, only each fifth has a number. */
const [numberBefore, numberAfter] = ["(?:(?<=\\n)\\d{1,3}\\s+)?", "(?: \\d?[05](?=\\n))?"];
/** Before a digit, the line above has a number as well: "Total 15" isn't at the head of a column and in the row "1 15 bolts". */
const numberBeforeDigit = "(?:(?<=^\\d{1,3} .*\\n)\\d{1,3}\\s+)?";
/** Where a word may go on in the next line. */
const hyphenation = `(?:[-\u2010]${numberAfter}\\n${numberBefore})?`;

/** With fewer plain letters, a term that allows for misread accents would match almost anything. */
const minPlainLetters = 3;
/** A blank without which a term still isn't part of many words. */
const betweenWords = /^\p{L}{3} \p{L}{3}$/u;

interface Options {
  matchCase?: boolean;
  wholeWord?: boolean;
  regularExpression?: boolean;
  /** Also finds words whose letters are words of their own, as in the boxes of a form. */
  isSpelled?: boolean;
  /** Allows for what text recognition misreads. */
  isScan?: boolean;
}

/** Finds what is searched for in the text of a page, where a plain term may have other signs than those that are typed. */
export function expressionFor(query: string, options: Options = {}): RegExp {
  const { matchCase, wholeWord, regularExpression, isSpelled, isScan = false } = options;
  const term = inUsualWidth(withoutInvisible(query)).normalize().trim().replace(/\s+/g, " ");
  const spelled = isSpelled ? `|${spelledPatternOf(term, isScan)}` : "";
  const pattern = regularExpression
    ? new RegExp(withHexSigns(query), "u").source
    : (matchCase ? patternOf(term, isScan) : patternInSpellings(term, isScan)) + spelled;
  const source = wholeWord ? `(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])` : pattern;
  return new RegExp(source, matchCase ? "gmu" : "gimu");
}

/** Many people also escape signs that don't need it, as in "\d\-\d", which the flag `u` refuses. */
const withHexSigns = (expression: string): string =>
  expression.replace(/\\([ !"#%&',:;<=>@`~-])|\\./gs, (escaped, sign?: string) =>
    sign ? `\\x${sign.charCodeAt(0).toString(16)}` : escaped,
  );

/** The texts of pages have no such characters, which a copied term may bring along. */
export const withoutInvisible = (term: string): string => term.replace(/\p{Cf}/gu, "");

/** Also finds "Boehm" for "Böhm", and the other way round. That of a short term must be a word, or in an e-mail address. */
function patternInSpellings(term: string, isScan: boolean): string {
  const inAll = patternOf(term, isScan, true);
  const letters = term.replace(/[aou]e|aa|ss/gi, "x").match(/\p{L}/gu) ?? [];
  if (letters.length >= minOtherLetters) return inAll;
  const own = patternOf(term, isScan);
  return own === inAll ? own : `${own}|(?<!\\p{L})(?:${inAll})(?=s?(?!\\p{L}))|(?:${inAll})(?=[\\w.+-]*@)`;
}

/**
 * White space matches any white space, also the end of a line, where a word may be hyphenated. An accent may be a character of
 * its own, and a ligature whose font doesn't tell its letters stands for all of them. Text recognition reads an accented letter
 * as up to two others, so on a scan it stands for any (in a short term only for accented ones), joins some words, such as
 * "Annalena", and takes the I of "Ian" for an l.
 */
function patternOf(term: string, isScan: boolean, inSpellings = false): string {
  const characters = [...term];
  const allowsMisreading = (term.match(/[a-z]/gi)?.length ?? 0) >= minPlainLetters;
  return characters
    .map((character, index) => {
      const [before = "", after = ""] = [characters[index - 1], characters[index + 1]];
      if (inSpellings && before && vowelMark.test(character)) return "";
      const [lineEnd, lineStart] = /\d/.test(after) ? ["", numberBeforeDigit] : [numberAfter, numberBefore];
      if (character === " ")
        return `${lineEnd}\\s${isScan && betweenWords.test(characters.slice(index - 3, index + 4).join("")) ? "*" : "+"}${lineStart}`;
      if (hyphen?.test(character)) return `${hyphen.source}${lineEnd}\\n?${lineStart}`;
      const forms = new Set([character, ...formsInParts(character)].map(signPatternOf));
      if (doors.includes(character)) forms.add(`[${doors}]`);
      const pair = spelledOut[character.toLowerCase()];
      if (inSpellings) {
        if (pair) forms.add([...pair].join(hyphenation));
        if (/[i\u0131\u0130]/i.test(character)) forms.add(turkishI);
        const letters = withAccents.find((group) => group.includes(character.toLowerCase()));
        if (letters) forms.add(`[${letters}]\\p{M}*`);
        if (/[a-z]/i.test(character)) forms.add(`[${character}${accentedFormsOf(character)}]\\p{M}*`);
        for (const letter of lettersFor(character + after, before)) forms.add(letter);
        for (const letter of lettersFor(before + character, characters[index - 2]))
          forms.add(`(?<=${letter})`);
      }
      if (ligature.test(character + after)) forms.add("\ufffd");
      if (ligature.test(before + character)) forms.add("(?<=\ufffd)");
      if (isScan && /[\u00c0-\u024f]/.test(character))
        forms.add(allowsMisreading ? "[\\w\\u00c0-\\u024f]{0,2}" : "[\\u00c0-\\u024f]");
      const word = /^i\p{L}+/iu.exec(characters.slice(index).join(""))?.[0];
      if (isScan && word && !/\p{L}/u.test(before)) forms.add(`(?<!\\w)l(?=\\w{${word.length - 1}}(?!\\w))`);
      const isInWord = /^\p{L}{2}$/u.test(character + after);
      const lineBreak = after && isWithoutBlanks.test(character) ? "\\n?" : isInWord ? hyphenation : "";
      const marks = inSpellings && /\p{Script=Arabic}/u.test(character) ? `${vowelMark.source}*` : "";
      return `(?:${[...forms].join("|")})${marks}${lineBreak}`;
    })
    .join("");
}

/** Some words may be whole. Text recognition joins some letters. */
function spelledPatternOf(term: string, isScan: boolean): string {
  const forms = term.split(" ").map((word) => {
    const letters = [...word].map(signPatternOf);
    return isScan ? letters.join("\\s*") : `(?:${letters.join("")}|${letters.join("\\s+")})`;
  });
  return `(?<!\\S)${forms.join(isScan ? "\\s*" : "\\s+")}(?!\\S)`;
}

/** Vietnamese letters may have two accents, of which many programs write only one apart, as in "ê\u0303" for "ễ". */
function formsInParts(character: string): string[] {
  const parts = character.normalize("NFD");
  const accents = parts.match(/\p{M}/gu) ?? [];
  return [parts, ...accents.map((accent) => parts.replace(accent, "").normalize() + accent)];
}

/** Any form of a hyphen, an apostrophe or a quotation mark, and otherwise the characters in both widths. */
const signPatternOf = (characters: string): string =>
  signs.find((sign) => sign.test(characters))?.source ??
  `(?:${escapePattern(characters)}|${escapePattern(inOtherWidth(characters))})`;
