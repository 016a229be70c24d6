import { dayOf, isUtcDay, readMoment } from "./local-time.ts";

const day: Intl.DateTimeFormatOptions = { year: "numeric", month: "short", day: "numeric" };
const dayAndTime: Intl.DateTimeFormatOptions = { ...day, hour: "numeric", minute: "numeric", hour12: true };

/** A value that isn't a date is returned unchanged. */
function format(value: unknown, options: Intl.DateTimeFormatOptions, locale?: string): string {
  const moment = readMoment(value);
  if (!moment) return String(value);
  const text = moment.toLocaleString(locale, options);
  // In a page from left to right, a Hebrew or Persian day would change places with its time.
  return /[\u0590-\u08ff]/.test(text) ? `\u2067${text}\u2069` : text;
}

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === "";

/** Date and time in the browser's language, such as "Jun 16, 2025, 9:41 AM". Each entry of a list ends with ", ". */
export function formatDateTimes(value: unknown, isList: boolean, locale?: string): string {
  if (isEmpty(value)) return "";
  if (isList && Array.isArray(value)) {
    return value.map((one) => `${format(one, dayAndTime, locale)}, `).join("");
  }
  return format(value, dayAndTime, locale);
}

/** Date and time to the second, by which an entry can be found in another log. */
export const formatLogTime = (value: unknown, locale?: string): string =>
  isEmpty(value) ? "" : format(value, { ...dayAndTime, second: "numeric" }, locale);

/** A day without a time, such as "Jul 31, 2025". The day of "2025-07-31" is the same in every time zone. */
export function formatDay(value: unknown, locale?: string): string {
  if (isEmpty(value)) return "";
  const wholeDay = typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value);
  return format(value, wholeDay ? { ...day, timeZone: "UTC" } : day, locale);
}

/** A date that may have no time, such as a due date: midnight in UTC stands for the day itself. */
export const formatDue = (value: string, locale?: string): string =>
  isUtcDay(value) ? formatDay(dayOf(value), locale) : formatDateTimes(value, false, locale);

/** The time of a moment as services store it, such as "8:30 AM UTC". */
export const formatUtcTime = (value: string): string =>
  new Date(value).toLocaleTimeString(undefined, {
    hour: "numeric",
    minute: "numeric",
    hour12: true,
    timeZone: "UTC",
    timeZoneName: "short",
  });
