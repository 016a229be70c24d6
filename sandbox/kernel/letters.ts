/** Turkish has two such letters: "ışık" is "IŞIK" in capitals, and "inci" is "İNCİ". No general rule for case knows that. */
export const withOneI = (text: string): string => text.replace(/ı|i\u0307/g, "i");

/** A text as searches compare it in any case. */
export const withoutCase = (text: string): string => withOneI(text.toLowerCase());
