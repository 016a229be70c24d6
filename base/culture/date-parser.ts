/** Reads a typed date against the locale's own format. Separators may be left out, but not replaced. */

import { cleanUpText } from "#base/intl";
import { createLocalDate, type DateLocaleInfo, setUpLocaleObject } from "./dates.ts";

export interface ParsedDateParts {
  year: number;
  /** Counted from 0. */
  month: number;
  day: number;
  hours: number;
  minutes: number;
}

export interface ParsedDate {
  /** The date as the locale writes it. */
  localeDate: string;
  /** In local time; `addUTCOffset` gives the stored form of a date without time. */
  date: Date;
}

export function getDateFromString(text: unknown, withTime: boolean, locale: string): ParsedDate | undefined {
  if (typeof text !== "string") return undefined;
  const parts = parseDateString(cleanUpText(text).trim(), setUpLocaleObject(locale), withTime);
  if (!parts) return undefined;
  const { year, month, day, hours, minutes } = parts;
  return {
    localeDate: createLocalDate(year, month, day, hours, minutes, locale, withTime),
    date: new Date(year, month, day, hours, minutes),
  };
}

/** Nothing when the text doesn't fit the format or names no real day and time. */
export function parseDateString(
  text: string,
  info: DateLocaleInfo,
  withTime: boolean,
): ParsedDateParts | undefined {
  const numbers: Partial<Record<Intl.DateTimeFormatPartTypes, number>> = {};
  let period: "am" | "pm" | undefined;
  let position = 0;
  for (const { type, value } of withTime ? info.dateTimePartsForParsing : info.datePartsForParsing) {
    const start = position;
    if (type === "literal") {
      position = findEndOfLiteral(text, start, info.amText, info.pmText);
      if (!["", value.trim()].includes(text.slice(start, position).trim())) return undefined;
    } else if (type === "dayPeriod") {
      position = findEndOfLiteral(text, start);
      period = parseAMorPM(text.slice(start, position), info);
      if (!period) return undefined;
    } else {
      const digits = /^\d+/.exec(text.slice(start))?.[0];
      if (!digits) return undefined;
      numbers[type] = Number(digits);
      position += digits.length;
    }
  }
  // Where the day has 24 hours, people write "5:30 pm", too, as the times in lists do.
  const half = withTime && /(?<![a-z])([ap])m?$/.exec(comparable(text.slice(position)))?.[1];
  if (half) period ??= half === "p" ? "pm" : "am";
  const { year = 0, month = 0, day = 0, hour = 0, minute = 0 } = numbers;
  const hours = period === "pm" && hour !== 12 ? hour + 12 : period === "am" && hour === 12 ? 0 : hour;
  const parts = { year, month: month - 1, day, hours, minutes: minute };
  return isInRange(parts) ? parts : undefined;
}

/** A year has four digits: with fewer, a digit or the century is missing. */
function isInRange({ year, month, day, hours, minutes }: ParsedDateParts): boolean {
  const date = new Date(Date.UTC(year, month, day));
  const isRealDay =
    date.getUTCFullYear() === year && date.getUTCMonth() === month && date.getUTCDate() === day;
  return isRealDay && year >= 1000 && year <= 9999 && hours < 24 && minutes < 60;
}

/** The position of the next digit or of the next start of one of `words`, else the end of the text. */
function findEndOfLiteral(text: string, start: number, ...words: (string | undefined)[]): number {
  const endsAt = (position: number) =>
    /\d/.test(text.charAt(position)) ||
    (comparable(text.charAt(position)) !== "" &&
      words.some((word) => word && comparable(text.slice(position)).startsWith(comparable(word))));
  let position = start;
  while (position < text.length && !endsAt(position)) position++;
  return position;
}

/** A time without a day period counts as AM. */
function parseAMorPM(text: string, { amText = "", pmText = "" }: DateLocaleInfo): "am" | "pm" | undefined {
  const typed = comparable(text);
  if (typed === "" || typed === comparable(amText)) return "am";
  return typed === comparable(pmText) ? "pm" : undefined;
}

/** "p. m." and "PM" are the same day period. */
function comparable(text: string): string {
  return text.replace(/[ .]/g, "").toLowerCase();
}
