/** Turkish has two such letters: "ışık" is "IŞIK" in capitals, and "inci" is "İNCİ". No general rule for case knows that. */
export const withOneI = (text: string): string => text.replace(/ı|i\u0307/g, "i");

/** A text as searches compare it in any case. */
export const withoutCase = (text: string): string => withOneI(text.toLowerCase());

/** Whether a text passes in any case. Its accents may be missing, since many people type "Siobhan" for "Siobhán". */
export function passesAsTyped(text: string, test: (text: string) => boolean): boolean {
  const lower = withoutCase(text);
  const plain = lower.normalize("NFD").replace(/(?<=\p{Script=Latin}\p{M}*)\p{M}/gu, "");
  return test(lower) || (plain !== lower && test(plain));
}
