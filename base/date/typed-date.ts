import { cleanUpText, findPartValueByType, memoize } from "#base/intl";
import { isIsoDate, isoTime } from "./local-time.ts";

const numbers = { year: "numeric", month: "2-digit", day: "2-digit" } as const;

/** How a locale writes a date in numbers, and the names that it has for months and for the half of the day. */
const notationOf = memoize((locale: string) => {
  const partsOf = (options: Intl.DateTimeFormatOptions, month = 11, hour = 14) =>
    new Intl.DateTimeFormat(locale || undefined, {
      ...options,
      calendar: "gregory",
      numberingSystem: "latn",
    }).formatToParts(new Date(2027, month, 28, hour));
  const nameOf = (type: string, parts: Intl.DateTimeFormatPart[]) =>
    cleanUpText(findPartValueByType(parts, type) ?? "").toLowerCase();
  const halfOfDay = (hour: number) =>
    nameOf("dayPeriod", partsOf({ hour: "numeric", hour12: true }, 11, hour));
  return {
    parts: partsOf(numbers),
    months: Array.from({ length: 12 }, (_, month) =>
      nameOf("month", partsOf({ ...numbers, month: "long" }, month)),
    ),
    am: halfOfDay(9),
    pm: halfOfDay(14),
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

/** Day, month and year among typed numbers, which this takes from `typed`. */
function takeDay(typed: string[], text: string, locale: string): Record<string, string> {
  const words = text.match(/\p{L}{3,}/gu) ?? [];
  const months = notationOf(locale).months.map((name) => words.some((word) => name.startsWith(word)));
  const month = months.indexOf(true);
  if (month >= 0 && month === months.lastIndexOf(true)) {
    const [year = "", day = ""] = typed.splice(0, 2).sort((one, other) => other.length - one.length);
    return { year, month: String(month + 1), day };
  }
  const types = typed[0]?.length === 4 ? ["year", "month", "day"] : order(locale);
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
 * A typed date as it is stored: "2027-04-03", or a moment with its time; "" for what isn't one. Day and month are in the
 * order of the user's region, whatever separates them, and a month can be named. A year has four digits: with fewer, a
 * digit or the century is missing.
 */
export function readTypedDate(entry: string, withTime: boolean, locale = ""): string {
  const text = cleanUpText(entry).trim();
  if (withTime && text.includes("T") && isIsoDate(text)) return isoTime(text);
  const words = text.toLowerCase();
  const typed = words.match(/\d+/g) ?? [];
  const { year = "", month = "", day = "" } = takeDay(typed, words, locale);
  const date = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  if (year.startsWith("0") || !isIsoDate(date) || typed.length !== (withTime ? 2 : 0)) return "";
  if (!withTime) return date;
  const { am, pm } = notationOf(locale);
  const isHalf = (...names: string[]) => names.some((name) => name && words.includes(name));
  const [hour = "", minute = ""] = typed;
  const hours = isHalf(pm, "pm") ? (Number(hour) % 12) + 12 : isHalf(am, "am") ? Number(hour) % 12 : hour;
  return isoTime(`${date}T${String(hours).padStart(2, "0")}:${minute}`);
}
