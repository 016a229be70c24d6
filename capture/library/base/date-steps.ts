/** Steps that bring a date text into a known order. A month that is known for certain is marked as in "MM03". */
import { setUpLocaleObject } from "#base/culture";

export const splitDateParts = (text: string): string[] => text.split(/[\s/.,-]+/).filter(Boolean);

/** Turns three numbers in the culture's order into month/day/year. */
export class LocaleDateOrderStep {
  process(text: string, culture?: string): string {
    if (!culture || text.includes("MM")) return text;
    const order = setUpLocaleObject(culture).datePartsForParsing.filter(({ type }) => type !== "literal");
    const parts = splitDateParts(text);
    const part = (name: string) => parts[order.findIndex(({ type }) => type === name)] ?? "";
    return `${part("month")}/${part("day")}/${fullYear(Number.parseInt(part("year"), 10))}`;
  }
}

const fullYear = (year: number): number => (year < 100 ? year + 2000 : year);

const months = "january february march april may june july august september october november december"
  .split(" ")
  .map((name, index) => ({ name, short: name.slice(0, 3), marker: `MM${`${index + 1}`.padStart(2, "0")}` }));

/** Replaces one English month name by its marker; with `convert`, a marker by the short name. */
export class MonthNameStep {
  readonly #replacements: (readonly [RegExp, string])[];

  constructor(convert = false) {
    const replacement = (from: string, to: string) => [new RegExp(from, "i"), to] as const;
    this.#replacements = convert
      ? months.map(({ marker, short }) => replacement(marker, short))
      : [
          ...months.filter(({ name }) => name !== "may").map(({ name, marker }) => replacement(name, marker)),
          ...months.map(({ short, marker }) => replacement(short, marker)),
        ];
  }

  process(text: string, _culture?: string): string {
    const found = this.#replacements.find(([pattern]) => pattern.test(text));
    return found ? text.replace(...found) : text;
  }
}

/** Gives year/MMmonth/day where the parts show their own roles: a year above 31, and a marker or a day above 12. */
export class DatePartOrderStep {
  process(text: string, _culture?: string): string {
    const parts = splitDateParts(text);
    const numbers = parts.map((part) => Number.parseInt(part, 10));
    const year = numbers.findLast((number) => number > 31);
    if (parts.length < 2 || year === undefined) return text;
    const remaining = (index: number) => {
      const sum = numbers.indexOf(year) + index;
      return numbers[sum === 1 || sum === 2 ? 3 - sum : 0];
    };

    const markerIndex = parts.findIndex((part) => part.includes("MM"));
    const marker = parts[markerIndex];
    if (marker)
      return `${year}/MM${Number.parseInt(marker.split("MM")[1] ?? "", 10)}/${remaining(markerIndex)}`;
    const dayIndex = numbers.findIndex((number) => number > 12 && number <= 31);
    return dayIndex < 0 ? text : `${year}/MM${remaining(dayIndex)}/${numbers[dayIndex]}`;
  }
}
