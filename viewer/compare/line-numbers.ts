import { regexMatches } from "#viewer/services";
import type { ComparedPage } from "./text-changes.ts";

const step = 5;

/** In heights of a digit. The quantities of an order may be 5 and 10 as well, but in rows that follow each other. */
const minDistance = 4;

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
  numbers.sort((one, other) => other.lastDigit.ll.y - one.lastDigit.ll.y);
  const columns = numbers.flatMap((first, position) => {
    if (first.value !== step) return [];
    const column = [first];
    for (const number of numbers.slice(position + 1)) {
      const [above, { ll, lr, ul }] = [(column.at(-1) ?? first).lastDigit, number.lastDigit];
      if (ll.x >= above.lr.x || above.ll.x >= lr.x) continue;
      const isFar = above.ll.y - ll.y > minDistance * (ul.y - ll.y);
      if (number.value !== step * (column.length + 1) || !isFar) break;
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
