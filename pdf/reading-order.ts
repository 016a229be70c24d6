/** Numbers run from left to right. */
export const isRightToLeft = /^(?!\p{N})[\p{scx=Arabic}\p{scx=Hebrew}]/u;

const mixedLine = /^.*[\p{Script=Arabic}\p{Script=Hebrew}].*$/gmu;
const rightToLeftName =
  /[\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+(?: [\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+)+/gu;
const latinName = /\p{Script=Latin}[^\p{Script=Arabic}\p{Script=Hebrew}]*[\p{Script=Latin}\p{N}]/gu;

/** What stands between words of both directions. */
const signsBetween =
  /(?<=[\p{Script=Arabic}\p{Script=Hebrew}\p{M}])[^\p{L}\p{N}\p{M}]{2,}(?=[\p{Script=Latin}\p{N}])|(?<=\p{Script=Latin})[^\p{L}\p{N}\p{M}]{2,}(?=[\p{Script=Arabic}\p{Script=Hebrew}])/gu;

/** Latin letters before a number make it run on with them. */
const signedNumber =
  /(?<!\p{Script=Latin}[^\p{Script=Arabic}\p{Script=Hebrew}]*|[\p{N}.,:/+-])([.,:/+-]*)([\p{N}\p{Sc}%](?:[\p{N}\p{Sc}%.,:/+-]*[\p{N}\p{Sc}%])?)([.,:/+-]*)/gu;

/** What PDFium makes of single characters, in order. */
const orderedLetters = new Set([
  "لله",
  ...Array.from({ length: 0xfeff - 0xfb1d }, (_, index) =>
    String.fromCodePoint(0xfb1d + index).normalize("NFKC"),
  ),
]);

export function isInOrder(joined: string): boolean {
  // A vowel mark follows its letter.
  if (/^\p{M}/u.test(joined)) return false;
  const letters = joined.replace(/[\p{M}\u0674]/gu, "");
  return letters.length < 2 || orderedLetters.has(letters);
}

/**
 * In a line from right to left, PDFium also reverses the parts of names in Latin letters, such as "Anna-Lena Ott". Each part
 * then lies before the last one. In a line from left to right, it reverses the words of names such as "محمد الملا". It
 * also takes the point after a number for a part of it, and turns the signs between words of both directions.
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
    orderSigns(order, line, placeOf);
  }
}

/** In the direction that the line runs in, as its first and last characters lie. */
function orderSigns(
  order: number[],
  { 0: line, index: start }: RegExpExecArray,
  placeOf: (position: number) => number,
): void {
  const placeAt = (at: number) => placeOf(order[start + at] ?? 0);
  const runsLeft = placeAt(line.search(/\S/)) > placeAt(line.trimEnd().length - 1);
  /** Whether each character lies right of the one before, or left of it. */
  const runs = (positions: number[], isLeft: boolean) =>
    positions.every((position, at) => {
      const [place, before] = [placeOf(position), placeOf(positions[at - 1] ?? 0)];
      return at === 0 || (isLeft ? place < before : place > before);
    });
  for (const { 0: signs, index } of line.matchAll(signsBetween)) {
    const positions = order.slice(start + index, start + index + signs.length);
    if (runs(positions, !runsLeft)) order.splice(start + index, signs.length, ...positions.reverse());
  }
  for (const { 0: number, 1: before = "", 2: digits = "", index } of line.matchAll(signedNumber)) {
    const positions = order.slice(start + index, start + index + number.length);
    if (!runsLeft || !runs(positions, false)) continue;
    // At the end of a line, a number may go on in the next one.
    const isAfterWord = /\S/.test(line.charAt(index - 1));
    const right = isAfterWord ? positions.splice(before.length + digits.length) : [];
    const left = positions.splice(0, before.length);
    order.splice(start + index, number.length, ...right.reverse(), ...positions, ...left.reverse());
  }
}

/**
 * PDFium turns the brackets in text from right to left, also those that the file tells as they were typed. Where it is wrong
 * shows beside them: a bracket opens before a word, and closes after one.
 */
export const turnBrackets = (text: string): string =>
  text.replace(mixedLine, (line) => {
    let isOpen = false;
    return line.replace(/[()[\]]/g, (bracket, at: number) => {
      const [before = " ", after = " "] = [line[at - 1], line[at + 1]];
      const startsWord = /\s/.test(before) && /\S/.test(after);
      const endsWord = /\S/.test(before) && /[\s.,:;!?()[\]]/.test(after);
      isOpen = startsWord === endsWord ? !isOpen : startsWord;
      return ("()".includes(bracket) ? "()" : "[]").charAt(isOpen ? 0 : 1);
    });
  });
