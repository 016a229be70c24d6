import { memoize } from "#base/intl";

const hasBuddhistYears = memoize(
  (locale: string) => new Intl.DateTimeFormat(locale || undefined).resolvedOptions().calendar === "buddhist",
);

/** A typed year, which in Thailand may be 543 ahead. Nothing for one of another calendar, such as 1448. */
export function gregorianYear(year: number, locale: string): number | undefined {
  if (year > 2400 && year < 2700 && hasBuddhistYears(locale)) return year - 543;
  return year < 1583 ? undefined : year;
}
