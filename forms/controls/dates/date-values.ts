/** The stored forms of dates: a day is "2024-05-01", a date-time an instant such as "2024-05-01T08:30:00.000Z". */
import { addUTCOffset } from "#base/culture";
import { isIsoDate } from "#base/date";
import { cleanUpText } from "#base/intl";

export type DayPeriod = "AM" | "PM";

/** What the time fields of the calendar show. The texts have two digits, or are empty. */
export interface TimeFields {
  hoursValue: string;
  minsValue: string;
  AMPM: DayPeriod;
}

export const emptyTime: TimeFields = { hoursValue: "", minsValue: "", AMPM: "AM" };

/** A day gives its UTC midnight, a date-time its instant. Null for anything that names no real day. */
export function readStoredDate(value: unknown, withTime: boolean): Date | null {
  const text = value instanceof Date ? value.toJSON() : value;
  if (typeof text !== "string" || !isIsoDate(text)) return null;
  if (!withTime) return new Date(text.slice(0, 10));
  // Without a time the text would be read as UTC, and show as the day before west of Greenwich.
  return new Date(text.includes("T") ? text : `${text}T00:00`);
}

/** The day that the UTC fields of a date name. */
export const utcDay = (date: Date): string => date.toISOString().slice(0, 10);

/** The day on which an instant falls in the user's time zone. */
export const localDay = (date: Date): string => utcDay(addUTCOffset(new Date(date)));

/** The stored form of a date in the user's time zone. */
export const toStoredDate = (date: Date, withTime: boolean): string =>
  withTime ? date.toISOString() : localDay(date);

export function getTimeFields(date: Date, isMilitaryTime: boolean): TimeFields {
  const hours = date.getHours();
  return {
    hoursValue: twoDigits(isMilitaryTime ? hours : hours % 12 || 12),
    minsValue: twoDigits(date.getMinutes()),
    AMPM: hours < 12 ? "AM" : "PM",
  };
}

/** The instant of a local day and time. Empty fields count as 0. */
export function toInstant(day: string, time: TimeFields, isMilitaryTime: boolean): string {
  const typed = Number(time.hoursValue);
  const hours = isMilitaryTime ? typed : (typed % 12) + (time.AMPM === "PM" ? 12 : 0);
  return new Date(`${day}T${twoDigits(hours)}:${twoDigits(Number(time.minsValue))}`).toISOString();
}

/** The text of a time field in two digits; nothing unless it is a whole number from `min` to `max`. */
export function readTimeField(text: string, min: number, max: number): string | undefined {
  const typed = cleanUpText(text).trim();
  const number = /^\d\d?$/.test(typed) ? Number(typed) : Number.NaN;
  return number >= min && number <= max ? twoDigits(number) : undefined;
}

function twoDigits(number: number): string {
  return String(number).padStart(2, "0");
}
