import { type Quad, regexMatches } from "#viewer/services";
import type { ComparedPage } from "./text-changes.ts";

/** In heights of a digit. The quantities of an order may be 5 and 10 as well, but in rows that follow each other. */
const minDistance = 4;

const isInColumn = (one: Quad, other: Quad) => one.ll.x < other.lr.x && other.ll.x < one.lr.x;

/**
 * Contracts and patents number each line in the margin, or each fifth. When text is added, these numbers stay where they are, so
 * they would count as changes everywhere below. A page without them has line ends in their place. They begin anew on each page,
 * or go on from the page before. Others that rise by one, such as those of plots 41 to 48, belong to the text.
 */
export function withoutLineNumbers(pages: ComparedPage[]): ComparedPage[] {
  let last = 0;
  return pages.map((page) => {
    const numbers = lineNumbersOf(page, last);
    last = numbers.at(-1)?.value ?? last;
    const clear = (text: string) =>
      numbers.reduce(
        (rest, { start, end }) => rest.slice(0, start) + "\n".repeat(end - start) + rest.slice(end),
        text,
      );
    return { ...page, text: clear(page.text), shownText: clear(page.shownText) };
  });
}

/** @param last of the pages before */
function lineNumbersOf(page: ComparedPage, last: number) {
  const numbers = regexMatches(/^\d{1,4}(?: |$)| \d{1,4}$/gm, page.text).flatMap(
    ({ 0: found, index: start }) => {
      const digit = page.quads[start + found.trimEnd().length - 1];
      return digit ? { value: Number(found), start, end: start + found.length, digit } : [];
    },
  );
  numbers.sort((one, other) => other.digit.ll.y - one.digit.ll.y);
  const digits = new Set(numbers.flatMap(({ start, end }) => page.quads.slice(start, end)));
  const isInMargin = (digit: Quad) =>
    !page.quads.some((quad) => quad && !digits.has(quad) && isInColumn(quad, digit));
  return numbers.flatMap((above, position) => {
    const below = numbers.slice(position + 1).find(({ digit }) => isInColumn(digit, above.digit));
    if (!below) return [];
    const { ll, ul } = above.digit;
    const isFar = ll.y - below.digit.ll.y > minDistance * (ul.y - ll.y);
    const step = below.value - above.value;
    const isFifth = step === 5 && above.value % 5 === 0 && isFar;
    const countsLines = numbers
      .slice(0, position + 1)
      .some(({ value, digit }) => [step, last + step].includes(value) && isInColumn(digit, above.digit));
    return countsLines && (isFifth || (step === 1 && isInMargin(above.digit))) ? [above, below] : [];
  });
}
