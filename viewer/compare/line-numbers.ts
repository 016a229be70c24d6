import { regexMatches } from "#viewer/services";
import type { ComparedPage } from "./text-changes.ts";

const step = 5;

/**
 * Patents number each fifth line in the margin. When text is added, these numbers stay where they are, so they would count as
 * changes everywhere below. A page without them has line ends in their place.
 */
export function withoutLineNumbers(page: ComparedPage): ComparedPage {
  const numbers = regexMatches(/^\d{1,3}(?: |$)| \d{1,3}$/gm, page.text).flatMap(
    ({ 0: found, index: start }) => {
      const lastDigit = page.quads[start + found.trimEnd().length - 1];
      return lastDigit ? { value: Number(found), start, end: start + found.length, lastDigit } : [];
    },
  );
  const columns = numbers.flatMap((first) => {
    if (first.value !== step) return [];
    const column = [first];
    for (const number of numbers) {
      const [{ lastDigit: above }, { lastDigit }] = [first, number];
      const isBelow = lastDigit.ll.x < above.lr.x && above.ll.x < lastDigit.lr.x;
      if (isBelow && number.start > first.start && number.value === step * (column.length + 1))
        column.push(number);
    }
    return column.length > 1 ? column : [];
  });
  const clear = (text: string) =>
    columns.reduce(
      (rest, { start, end }) => rest.slice(0, start) + "\n".repeat(end - start) + rest.slice(end),
      text,
    );
  return { ...page, text: clear(page.text), shownText: clear(page.shownText) };
}
