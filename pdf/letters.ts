/** Signs of dictionaries, such as "⼭". Many fonts draw them and letters such as "山" with one glyph, and tell the sign. */
export const isRadical = /[\u2e80-\u2fd5]/;
/** Those whose letters Unicode doesn't give, or gives in another form than fonts draw. */
const [otherRadicals, theirLetters] = [
  "⺒⺓⺟⺠⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻨⻩⻫⻬⻭⻮⻯⻰⻱⻲⻳",
  "巳幺母民虎西见角贝车長长门青韦页风飞食马骨鬼鱼鸟麦黄斉齐歯齿竜龙龜亀龟",
];

/** Stands for another letter in each language. */
const door = "⼾";

/** Numbers run from left to right. */
export const isRightToLeft = /^(?!\p{N})[\p{scx=Arabic}\p{scx=Hebrew}]/u;

const mixedLine = /^.*[\p{Script=Arabic}\p{Script=Hebrew}].*$/gmu;
const rightToLeftName =
  /[\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+(?: [\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+)+/gu;
const latinName = /\p{Script=Latin}[^\p{Script=Arabic}\p{Script=Hebrew}]*[\p{Script=Latin}\p{N}]/gu;

/** What PDFium makes of single characters, in order. */
const orderedLetters = new Set([
  "لله",
  ...Array.from({ length: 0xfeff - 0xfb1d }, (_, index) =>
    String.fromCodePoint(0xfb1d + index).normalize("NFKC"),
  ),
]);

export function isInOrder(joined: string): boolean {
  const letters = joined.replace(/[\p{M}\u0674]/gu, "");
  return letters.length < 2 || orderedLetters.has(letters);
}

/** @param isJapanese tells which letter the sign of a door stands for */
export function letterOf(sign: string, isJapanese: () => boolean): string {
  if (sign === door) return isJapanese() ? "戸" : "户";
  const at = otherRadicals.indexOf(sign);
  return at < 0 ? sign.normalize("NFKC") : theirLetters.charAt(at);
}

/**
 * In a line from right to left, PDFium also reverses the parts of names in Latin letters, such as "Anna-Lena Ott". Each part
 * then lies before the last one. In a line from left to right, it reverses the words of names such as "محمد الملا".
 * @param order the positions of the characters as they follow each other, which this changes
 * @param letterAt a UTF-16 unit of the character at a position
 * @param placeOf how far along its line that one starts
 */
export function orderNames(
  order: number[],
  letterAt: (position: number) => string,
  placeOf: (position: number) => number,
): void {
  const letters = order.map(letterAt).join("");
  for (const line of letters.matchAll(mixedLine)) {
    for (const name of line[0].matchAll(latinName)) {
      const first = line.index + name.index;
      const parts: { start: number; end: number; positions: number[] }[] = [];
      for (const position of order.slice(first, first + name[0].length)) {
        const place = placeOf(position);
        const part = parts.at(-1);
        if (part && place >= part.end) {
          part.end = place;
          part.positions.push(position);
        } else parts.push({ start: place, end: place, positions: [position] });
      }
      if (parts.every(({ end }, at) => at === 0 || end <= (parts[at - 1]?.start ?? 0)))
        order.splice(first, name[0].length, ...parts.reverse().flatMap(({ positions }) => positions));
    }
    for (const name of line[0].matchAll(rightToLeftName)) {
      const first = line.index + name.index;
      const parts = Array.from(name[0].matchAll(/ |[^ ]+/g), ({ 0: part, index }) =>
        order.slice(first + index, first + index + part.length),
      );
      const places = parts.flatMap(([start = 0], at) => (at % 2 ? [] : placeOf(start)));
      if (places.every((place, at) => at === 0 || place > (places[at - 1] ?? 0)))
        order.splice(first, name[0].length, ...parts.reverse().flat());
    }
  }
}

/** Letters that are mostly about half as wide, or half again as wide, as others. */
const [narrow, wide] = [/[-.,:;'!|/()ijlftrI]/, /[mwA-Z@%]/];

/** From where to where a letter reaches, as shares of the word: in print with letters of one width, and in any other. */
export function placeInPrint(letters: string[], place: number): [number, number] {
  const usual = letters.map((letter) => (narrow.test(letter) ? 0.5 : wide.test(letter) ? 1.5 : 1));
  const total = usual.reduce((sum, one) => sum + one, 0);
  const before = usual.slice(0, place).reduce((sum, one) => sum + one, 0);
  return [
    Math.min(place / letters.length, before / total),
    Math.max((place + 1) / letters.length, (before + (usual[place] ?? 1)) / total),
  ];
}
