/** Turkish has two such letters: "ışık" is "IŞIK" in capitals, and "inci" is "İNCİ". No general rule for case knows that. */
export const withOneI = (text: string): string => text.replace(/ı|i\u0307/g, "i");

/** A text as searches compare it in any case. */
export const withoutCase = (text: string): string => withOneI(text.toLowerCase());

/** Letters with strokes, which don't fall apart into a letter and an accent. */
const plainLetters: Record<string, string> = { ł: "l", đ: "d", ø: "o" };

/** Whether a text passes in any case. Its accents may be missing: many people type "Siobhan" for "Siobhán", or "Pawel". */
export function passesAsTyped(text: string, test: (text: string) => boolean): boolean {
  const lower = withoutCase(text);
  const plain = lower
    .normalize("NFD")
    .replace(/(?<=\p{Script=Latin}\p{M}*)\p{M}/gu, "")
    .replace(/[łđø]/g, (letter) => plainLetters[letter] ?? letter);
  return test(lower) || (plain !== lower && test(plain));
}
