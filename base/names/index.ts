/** Letters that don't fall apart into one of the alphabet and its marks. */
const spelledOut: Readonly<Record<string, string>> = {
  ß: "ss",
  æ: "ae",
  œ: "oe",
  ø: "o",
  ł: "l",
  đ: "d",
  ð: "d",
  þ: "th",
  ı: "i",
};

/** A text in lower case whose Latin letters are those of the English alphabet: "Straßenschäden" gives "strassenschaden". */
export const asciiLetters = (text: string): string =>
  text
    .toLowerCase()
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .replace(/[ßæœøłđðþı]/g, (letter) => spelledOut[letter] ?? letter);

/**
 * The same letters can be stored in two ways: as one character, or as a letter and its marks, which a Mac prefers. And
 * Turkish has two letters "i", so that "ışık" is "IŞIK" in capitals, and "inci" is "İNCİ".
 */
export const comparable = (text: string): string =>
  text
    .normalize()
    .toLowerCase()
    .replace(/ı|i\u0307/g, "i");

/** Tells whether a text contains the sought one, in any case. Many people type "Siobhan" for "Siobhán". */
export function textMatcher(sought: string): (text: string) => boolean {
  const found = comparable(sought);
  return (text) =>
    comparable(text).includes(found) || (/[^\0-\x7f]/.test(text) && asciiLetters(text).includes(found));
}

/** The name of a type as people would write it: "userTask" gives "User task". */
export const inWords = (name: string): string =>
  name
    .replace(/(?<=[a-z])[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`)
    .replace(/^./, (letter) => letter.toUpperCase());
