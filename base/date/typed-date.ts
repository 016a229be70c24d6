import { cleanUpText, findPartValueByType, memoize } from "#base/intl";
import { formatDateTimes, formatDay } from "./format-date.ts";
import { gregorianYear } from "./gregorian-year.ts";
import { halfOfDay } from "./half-of-day.ts";
import { arrangeTime, isIsoDate, isoTime, localTime } from "./local-time.ts";

const numbers = { year: "numeric", month: "2-digit", day: "2-digit" } as const;

/** How a locale writes a date in numbers, and its names of months. Documents from abroad often have the English ones. */
const notationOf = memoize((locale: string) => {
  const formatOf = (month: "2-digit" | "long" | "short", language = locale) =>
    new Intl.DateTimeFormat(language || undefined, {
      ...numbers,
      month,
      calendar: "gregory",
      numberingSystem: "latn",
    });
  // The short name can differ from the beginning of the long one: "mrt" and "maart" in Dutch.
  const named = [locale, "en"].flatMap((language) => [
    formatOf("long", language),
    formatOf("short", language),
  ]);
  return {
    parts: formatOf("2-digit").formatToParts(new Date(2027, 11, 28)),
    months: Array.from({ length: 12 }, (_, month) =>
      named.map((format) => {
        const parts = format.formatToParts(new Date(2027, month, 28));
        return cleanUpText(findPartValueByType(parts, "month") ?? "").toLowerCase();
      }),
    ),
  };
});

const order = (locale: string) =>
  notationOf(locale)
    .parts.map(({ type }) => type)
    .filter((type) => type in numbers);

/** What a locale expects: "dd/mm/yyyy", or with other texts for the parts an example. */
export function datePattern(
  withTime: boolean,
  locale = "",
  texts: Record<string, string> = { year: "yyyy", month: "mm", day: "dd", time: "hh:mm" },
): string {
  const day = notationOf(locale).parts.map(({ type, value }) => texts[type] ?? value);
  return cleanUpText(day.join("")) + (withTime ? ` ${texts.time}` : "");
}

/** "31.12.2027", as many documents have it. No region writes the month first and dots. */
const dayFirst = /^\d{1,2}\. ?\d{1,2}\. ?\d{4}(?!\d)/;

/** Day, month and year among typed numbers, which this takes from `typed`. */
function takeDay(typed: string[], text: string, locale: string): Record<string, string> {
  const words = text.match(/\p{L}{3,}/gu) ?? [];
  const months = notationOf(locale).months.map((names) =>
    words.some((word) => names.some((name) => name.startsWith(word))),
  );
  const month = months.indexOf(true);
  if (month >= 0 && month === months.lastIndexOf(true)) {
    const [year = "", day = ""] = typed.splice(0, 2).sort((one, other) => other.length - one.length);
    return { year, month: String(month + 1), day };
  }
  const own = order(locale);
  const isForeign = own[0] === "year" && dayFirst.test(text);
  const types =
    typed[0]?.length === 4 ? ["year", "month", "day"] : isForeign ? ["day", "month", "year"] : own;
  // "03042027"
  if (typed[0]?.length === 8) {
    let rest = typed.shift() ?? "";
    for (const type of types.toReversed()) {
      const length = type === "year" ? 4 : 2;
      typed.unshift(rest.slice(-length));
      rest = rest.slice(0, -length);
    }
  }
  return Object.fromEntries(typed.splice(0, 3).map((number, index) => [types[index], number]));
}

/**
 * A typed date as it is stored: "2027-04-03", or a moment, at 0:00 if no time is typed; "" for what isn't one. Day and
 * month are in the order of the user's region, whatever separates them, and a month can be named. Where the year comes
 * first, one with dots may also begin with its day. A year has four digits: with fewer, a digit or the century is missing.
 */
export function readTypedDate(entry: string, withTime: boolean, locale = ""): string {
  const text = cleanUpText(entry).trim();
  if (withTime && text.includes("T") && isIsoDate(text)) return isoTime(text);
  const words = arrangeTime(text.toLowerCase());
  const typed = words.match(/\d+/g) ?? [];
  const { year = "", month = "", day = "" } = takeDay(typed, words, locale);
  const date = `${gregorianYear(Number(year), locale)}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  if (year.length !== 4 || !isIsoDate(date) || ![0, withTime ? 2 : 0].includes(typed.length)) return "";
  const [hour, minute] = typed;
  if (!withTime || !hour) return withTime ? isoTime(`${date}T00:00`) : date;
  const beside = words.split(/\d+/);
  const half = halfOfDay(Number(hour), beside.at(-3) ?? "", beside.at(-1) ?? "", locale);
  const hours = half && Number(hour) <= 12 ? (Number(hour) % 12) + (half === "pm" ? 12 : 0) : hour;
  return isoTime(`${date}T${String(hours).padStart(2, "0")}:${minute}`);
}

/**
 * A stored date as a field shows it, where it can be changed and read back: as elsewhere, or in numbers, since some regions
 * have other digits, and Thailand other years.
 */
export function formatTypedDate(value: string, withTime: boolean, locale?: string): string {
  const text = withTime ? formatDateTimes(value, false, locale) : formatDay(value, locale);
  if (localTime(readTypedDate(text, withTime, locale)) === localTime(value)) return text;
  const [year = "", month = "", day = "", time = ""] = (withTime ? localTime(value) : value).split(/[-T]/);
  return datePattern(withTime, locale, { year, month, day, time });
}
