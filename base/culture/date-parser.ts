/** Reads a typed date against the locale's own format. The separators of a day may be left out, but not replaced. */

import { arrangeTime, gregorianYear, halfOfDay, isIsoDate } from "#base/date";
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
    parseIsoDate(typed, withTime) ?? parseDateString(arrangeTime(typed), setUpLocaleObject(locale), withTime);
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

/** People write "um 17:30 Uhr", "17.30" and "17h30", whatever the region. */
const timePattern = "(?<before>\\D*)(?<hour>\\d+) ?[,:.h] ?(?<minute>\\d\\d)(?!\\d|\\.\\d{4})(?<after>.*)";

/** Nothing when the text doesn't fit the format or names no real day and time. */
export function parseDateString(
  text: string,
  info: DateLocaleInfo,
  withTime: boolean,
): ParsedDateParts | undefined {
  const day = info.datePartsForParsing.map(({ type, value }) =>
    type === "literal" ? `[ ${value}]*` : `(?<${type}>\\d+)`,
  );
  const found = new RegExp(`^${day.join("")}${withTime ? timePattern : ""}`, "i").exec(text)?.groups;
  if (!found) return undefined;
  const { before = "", after = "" } = found;
  const hour = Number(found.hour ?? 0);
  const half = halfOfDay(hour, before, after, info.locale);
  // Where the day has two halves, what follows names one.
  if (info.amText && after.trim() && !half) return undefined;
  const parts = {
    year: gregorianYear(Number(found.year), info.locale) ?? 0,
    month: Number(found.month) - 1,
    day: Number(found.day),
    hours: half === "pm" && hour !== 12 ? hour + 12 : half === "am" && hour === 12 ? 0 : hour,
    minutes: Number(found.minute ?? 0),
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
