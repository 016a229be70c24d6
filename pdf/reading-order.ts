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
