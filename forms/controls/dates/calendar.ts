/** The pages of the calendar. All dates are UTC midnights, so no time zone can move a day. */
import { toLanguageTag } from "#base/intl";
import { utcDay } from "./date-values.ts";

export type CalendarView = "day" | "month" | "year";

export interface CalendarPage {
  view: CalendarView;
  year: number;
  /** Counted from 0. */
  month: number;
}

export interface CalendarCell {
  text: string;
  ariaLabel: string;
  /** The first day of what the cell stands for, as "2024-05-01". */
  date: string;
  /** True for a day of a neighboring month, and a year of the next decade. */
  isOutside: boolean;
}

/** Typing accepts the years 100 to 9999; these are the ones whose pages stay inside that range. */
const [firstYear, lastYear] = [100, 9989];

const monthsPerPage = { day: 1, month: 12, year: 120 };
/** How much of "2024-05-01" names a cell. */
const significantLength = { day: 10, month: 7, year: 4 };

export function pageOf(day: string, view: CalendarView = "day"): CalendarPage {
  const date = new Date(day);
  return { view, year: date.getUTCFullYear(), month: date.getUTCMonth() };
}

/** The next page for 1, the previous one for -1. */
export function turnPage(page: CalendarPage, direction: 1 | -1): CalendarPage {
  const months = page.year * 12 + page.month + direction * monthsPerPage[page.view];
  const year = Math.floor(months / 12);
  const isPastEnd = direction > 0 ? year > lastYear : year < firstYear;
  return isPastEnd ? page : { ...page, year, month: months % 12 };
}

/** Whether a day lies in the day, month or year of a cell. */
export function containsDay({ date }: CalendarCell, view: CalendarView, day: string): boolean {
  return day.startsWith(date.slice(0, significantLength[view]));
}

export function getTitle({ view, year, month }: CalendarPage, locale: string): string {
  if (view === "year") return `${decadeOf(year)}–${decadeOf(year) + 9}`;
  const names = formatter(locale, { year: "numeric", month: view === "day" ? "long" : undefined });
  return names.format(utcDate(year, month));
}

/** The names of the weekdays in the order of the columns. Where the short names are whole words, letters stand for them. */
export function findDays(locale: string): { text: string; name: string }[] {
  const [short, long] = [formatter(locale, { weekday: "short" }), formatter(locale, { weekday: "long" })];
  const narrow = formatter(locale, { weekday: "narrow" });
  // 1 January 2024 is a Monday.
  const days = range(7).map((index) => utcDate(2024, 0, 1 + index - getFirstDayOfWeekOffset(locale)));
  return days.map((day) => {
    const name = long.format(day);
    const text = short.format(day);
    return { text: text === name ? narrow.format(day) : text, name };
  });
}

export function getRows(page: CalendarPage, locale: string): CalendarCell[][] {
  return page.view === "day" ? buildRows(page, locale) : fillMonthYearData(page, locale);
}

/** Days by which the week starts before Monday. */
function getFirstDayOfWeekOffset(locale: string): 0 | 1 | 2 {
  if (/^(en-(us|ca|za|zw)|af-za|sw-ke)$|^(he|ja|ko|zh)|^es-(?!py|uy)/i.test(locale)) return 1;
  return /^ar(?!-(ma|tn))/i.test(locale) ? 2 : 0;
}

/** Every week that has a day of the month. */
function buildRows({ year, month }: CalendarPage, locale: string): CalendarCell[][] {
  const leadingDays = (utcDate(year, month).getUTCDay() + 6 + getFirstDayOfWeekOffset(locale)) % 7;
  const weeks = Math.ceil((leadingDays + utcDate(year, month + 1, 0).getUTCDate()) / 7);
  const names = formatter(locale, { dateStyle: "full" });
  return fillRows(weeks, 7, (index) => {
    const date = utcDate(year, month, 1 + index - leadingDays);
    return createCell(date, `${date.getUTCDate()}`, names.format(date), date.getUTCMonth() !== month);
  });
}

/** The twelve months of a year, or sixteen years from the start of a decade. */
function fillMonthYearData({ view, year }: CalendarPage, locale: string): CalendarCell[][] {
  if (view === "year") {
    return fillRows(4, 4, (index) => {
      const shown = decadeOf(year) + index;
      return createCell(utcDate(shown, 0), `${shown}`, `${shown}`, index >= 10);
    });
  }
  const [short, long] = [formatter(locale, { month: "short" }), formatter(locale, { month: "long" })];
  return fillRows(3, 4, (month) => {
    const date = utcDate(year, month);
    return createCell(date, short.format(date), long.format(date), false);
  });
}

function fillRows(rows: number, columns: number, cellAt: (index: number) => CalendarCell): CalendarCell[][] {
  return range(rows).map((row) => range(columns).map((column) => cellAt(row * columns + column)));
}

function createCell(date: Date, text: string, ariaLabel: string, isOutside: boolean): CalendarCell {
  return { date: utcDay(date), text, ariaLabel, isOutside };
}

function formatter(locale: string, fields: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const options = { ...fields, calendar: "gregory", numberingSystem: "latn", timeZone: "UTC" };
  return new Intl.DateTimeFormat(toLanguageTag(locale), options);
}

const utcDate = (year: number, month: number, day = 1) =>
  new Date(new Date(0).setUTCFullYear(year, month, day));
const decadeOf = (year: number) => year - (year % 10);
const range = (length: number) => Array.from({ length }, (_, index) => index);
