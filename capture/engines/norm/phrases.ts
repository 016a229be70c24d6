import { escapePattern } from "#base/pattern";

/** A global pattern for any of the phrases, the longest first. A phrase that starts or ends with a letter or digit doesn't match inside a word or number. */
export function phrasePattern(phrases: Iterable<string>): RegExp {
  const boundary = (character: string, look: string) =>
    /\d/.test(character)
      ? `(?${look}\\d)`
      : /(?!\p{Script=Han})[\p{L}\p{M}]/u.test(character)
        ? `(?${look}[\\p{L}\\p{M}])`
        : "";
  const alternatives = [...phrases]
    .sort((a, b) => b.length - a.length)
    .map(
      (phrase) => boundary(phrase.charAt(0), "<!") + escapePattern(phrase) + boundary(phrase.slice(-1), "!"),
    );
  return new RegExp(alternatives.join("|") || "(?!)", "gu");
}
