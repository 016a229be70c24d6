/** Steps that prepare the upper-case text of a date. */
import { type CalendarDate, getMondayOfWeek } from "./calendar.ts";

const romanMonths = {
  I: "JANUARY",
  II: "FEBRUARY",
  III: "MARCH",
  IV: "APRIL",
  V: "MAY",
  VI: "JUNE",
  VII: "JULY",
  VIII: "AUGUST",
  IX: "SEPTEMBER",
  X: "OCTOBER",
  XI: "NOVEMBER",
  XII: "DECEMBER",
};

/** The year before each era's first. */
const japaneseEras: Record<string, number> = { "㋿": 2018, 令和: 2018, 平成: 1988 };

/** An era with its year, up to the sign for "year". "元" is an era's first year. */
export const japaneseEraYear = /(㋿|令和|平成) ?(\d{1,2}|元)(?= ?年)/g;

export function toWesternYear(_match: string, era: string, year: string): string {
  return String((japaneseEras[era] ?? 0) + (year === "元" ? 1 : Number(year)));
}

/** In English, and of the first day of a month: "1er mai", "1º de mayo". */
export const ordinalSuffix = /(?<=\b1)(?:ER|[º°])|(?<=1)ST|(?<=2)ND|(?<=3)RD|(?<=[04-9]|1[1-3])TH/g;

export const ReplaceOrdinals = (text: string): string => text.replace(ordinalSuffix, "");

/** Only a numeral with a blank on each side is a month. */
export function ReplaceRomanNumerals(text: string): string {
  return text.replace(
    /(?<= )(?:I{1,3}|IV|VI{0,3}|IX|XI{0,2})(?= )/g,
    (numeral) => romanMonths[numeral as keyof typeof romanMonths],
  );
}

/** Drops a blank between two letters or two digits, as OCR leaves them in spaced print. */
export const CleanBlanks = (text: string): string =>
  text.replace(/(?<=\p{L}) (?=\p{L})|(?<=\d) (?=\d)/gu, "");

/** Of four parts, drops a word at one end when there is a number at the other. */
export function TryToRemoveWeekday(text: string): string | undefined {
  const parts = text.split(" ");
  if (parts.length !== 4) return undefined;
  const [first = "", , , last = ""] = parts;
  const [digits, letters] = [/^\d*$/, /^\p{L}*$/u];
  if (digits.test(first) && letters.test(last)) return parts.slice(0, 3).join(" ");
  return digits.test(last) && letters.test(first) ? parts.slice(1).join(" ") : undefined;
}

/** The Monday of a text such as "KW 01/21" or "10/2024 CW". */
export function IsCalendarWeek(text: string): CalendarDate | undefined {
  const compact = text.replaceAll(" ", "");
  const marker = "(?:CW|KW|CALENDARWEEK|KALENDERWOCHE)";
  const rest = compact.replace(new RegExp(`^${marker}|${marker}$`), "");
  const [, week = 0, year = 0] = /^(\d\d)\/(\d\d|\d{4})$/.exec(rest)?.map(Number) ?? [];
  if (rest === compact || week < 1 || week > 53) return undefined;
  return getMondayOfWeek(year < 100 ? year + 2000 : year, week);
}

/**
 * Whether the month and the year of a reading can be trusted, that is, couldn't have been read in another order. Only tests
 * call it.
 */
export function MonthYearReliable(
  date: CalendarDate,
  text: string,
): { monthReliable: boolean; yearReliable: boolean } {
  const yearReliable = text.includes(String(date.year));
  return { monthReliable: /\p{L}{3}/u.test(text) || (yearReliable && date.day > 12), yearReliable };
}
