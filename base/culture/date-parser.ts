/** Reads a typed date against the locale's own format. The separators of a day may be left out, but not replaced. */

import { gregorianYear, halfOfDay, isIsoDate, withoutSeconds } from "#base/date";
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
  const typed = cleanUpText(text).trim();
  const parts =
    parseIsoDate(typed, withTime) ??
    parseDateString(withoutSeconds(typed), setUpLocaleObject(locale), withTime);
  if (!parts) return undefined;
  const { year, month, day, hours, minutes } = parts;
  return {
    localeDate: createLocalDate(year, month, day, hours, minutes, locale, withTime),
    date: new Date(year, month, day, hours, minutes),
  };
}

/** Files and other programs write dates like this, and no region means another day by it. */
function parseIsoDate(typed: string, withTime: boolean): ParsedDateParts | undefined {
  const text = typed.replace(" ", "T");
  if (text.includes("T") !== withTime || !isIsoDate(text)) return undefined;
  const date = new Date(withTime ? text : `${text}T00:00`);
  const parts = { year: date.getFullYear(), month: date.getMonth(), day: date.getDate() };
  return { ...parts, hours: date.getHours(), minutes: date.getMinutes() };
}

/** What may stand before and within a time, whatever the region: people write "17:30", "17.30" and "17h30". */
const timeSign = /^[,:.h]?$/i;

/** Nothing when the text doesn't fit the format or names no real day and time. */
export function parseDateString(
  text: string,
  info: DateLocaleInfo,
  withTime: boolean,
): ParsedDateParts | undefined {
  const numbers: Partial<Record<Intl.DateTimeFormatPartTypes, number>> = {};
  let period = "";
  let position = 0;
  const template = withTime ? info.dateTimePartsForParsing : info.datePartsForParsing;
  for (const [index, { type, value }] of template.entries()) {
    const start = position;
    if (type === "literal") {
      position = findEndOfLiteral(text, start, info.amText, info.pmText);
      const sign = text.slice(start, position).trim();
      const isOfTime = ["hour", "minute"].includes(template[index + 1]?.type ?? "");
      if (!["", value.trim()].includes(sign) && !(isOfTime && timeSign.test(sign))) return undefined;
    } else if (type === "dayPeriod") {
      position = findEndOfLiteral(text, start);
      period = text.slice(start, position).trim();
    } else {
      const digits = /^\d+/.exec(text.slice(start))?.[0];
      if (!digits) return undefined;
      numbers[type] = Number(digits);
      position += digits.length;
    }
  }
  const { year = 0, month = 0, day = 0, hour = 0, minute = 0 } = numbers;
  // People write "5:30 pm", or "5.30 ip." in Finland, also where the day has 24 hours, and in Korea, where the half of the day
  // stands before the time.
  const half = withTime && halfOfDay(hour, "", period + text.slice(position), info.locale);
  if (period && !half) return undefined;
  const hours = half === "pm" && hour !== 12 ? hour + 12 : half === "am" && hour === 12 ? 0 : hour;
  const parts = {
    year: gregorianYear(year, info.locale) ?? 0,
    month: month - 1,
    day,
    hours,
    minutes: minute,
  };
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

/** "p. m." and "PM" are the same day period. */
function comparable(text: string): string {
  return text.replace(/[ .]/g, "").toLowerCase();
}
