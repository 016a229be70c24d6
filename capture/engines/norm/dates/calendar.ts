/** Days of the calendar, without time or zone. */
import type { Culture } from "../culture.ts";

/** The month counts from 1. */
export interface CalendarDate {
  year: number;
  month: number;
  day: number;
}

/** The years that a document's date can have. */
const limits = { lower: 1900, upper: 2100 };

const dayLength = 86_400_000;
const hijriLeapYears = [2, 5, 7, 10, 13, 16, 18, 21, 24, 26, 29];

/** Midnight in UTC. */
export function toDate({ year, month, day }: CalendarDate): Date {
  // `Date.UTC` would move the years up to 99 into the twentieth century.
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  return date;
}

const fromDate = (date: Date): CalendarDate => ({
  year: date.getUTCFullYear(),
  month: date.getUTCMonth() + 1,
  day: date.getUTCDate(),
});

export function isRealDate(date: CalendarDate): boolean {
  const { month, day } = fromDate(toDate(date));
  return month === date.month && day === date.day;
}

export const WithinDateLimits = ({ year }: CalendarDate): boolean =>
  year >= limits.lower && year <= limits.upper;

/** 00 to 39 are this century's, 40 to 99 the last one's. */
export const expandYear = (year: number): number => year + (year < 40 ? 2000 : 1900);

/** Takes a date outside the limits as one of the culture's own calendar: Hijri, Buddhist or Minguo. */
export function CorrectSpecialCalendars({ name, language }: Culture, date: CalendarDate): CalendarDate {
  if (WithinDateLimits(date)) return date;
  if (language === "ar" && date.year > 1400 && date.year < 2000 && date.day <= 30) {
    return JulianDayToGregorian(HijriToJulianDay(date));
  }
  if (language === "th") return { ...date, year: date.year - 543 };
  return name === "zh-TW" ? { ...date, year: date.year + 1911 } : date;
}

function HijriToJulianDay({ year, month, day }: CalendarDate): number {
  let dayNumber = 1_948_439 + day;
  for (let past = 1; past < year; past++) dayNumber += hijriLeapYears.includes(past % 30) ? 355 : 354;
  for (let past = 1; past < month; past++) dayNumber += past % 2 === 1 ? 30 : 29;
  return dayNumber;
}

function JulianDayToGregorian(dayNumber: number): CalendarDate {
  const firstOf1970 = 2_440_588;
  return fromDate(new Date((dayNumber - firstOf1970) * dayLength));
}

/** True when there is no `b`, or when `a` lies more than 363 days nearer to now. */
export function DateABetterThanDateB(a: CalendarDate, b: CalendarDate | undefined): boolean {
  const distance = (date: CalendarDate) => Math.abs(toDate(date).getTime() - Date.now()) / dayLength;
  return !b || distance(a) + 363 < distance(b);
}

/** The Monday of a week as ISO 8601 counts them. */
export function getMondayOfWeek(year: number, week: number): CalendarDate {
  // The fourth of January is always in week 1.
  const daysSinceMonday = (toDate({ year, month: 1, day: 4 }).getUTCDay() + 6) % 7;
  return fromDate(toDate({ year, month: 1, day: 4 - daysSinceMonday + 7 * (week - 1) }));
}

/** dd.MM.yyyy */
export function formatDate({ year, month, day }: CalendarDate): string {
  return [day, month, year].map((part, index) => String(part).padStart(index < 2 ? 2 : 4, "0")).join(".");
}
