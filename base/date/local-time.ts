const digits = (value: number, length = 2): string => String(value).padStart(length, "0");

/**
 * A moment as services, files and inputs write it; null for a text that is no ISO date. The browser alone would read
 * "Claim 12" as a day in 2001, and "05.03.2025" as one in May.
 */
export function readMoment(value: unknown): Date | null {
  const isMoment =
    typeof value === "string" ? isIsoDate(value) : typeof value === "number" || value instanceof Date;
  const date = isMoment ? new Date(value as string | number | Date) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** A moment as an input of type datetime-local takes it, in the user's time: "2025-06-11T10:30". */
export function localTime(iso: string): string {
  const date = readMoment(iso);
  if (!date) return "";
  const day = `${digits(date.getFullYear(), 4)}-${digits(date.getMonth() + 1)}-${digits(date.getDate())}`;
  return `${day}T${digits(date.getHours())}:${digits(date.getMinutes())}`;
}

/**
 * A moment as services store it: "2025-06-11T08:30:00.000Z"; "" for what isn't one. A text without a time zone, such as
 * that of an input, is in the user's time.
 */
export const isoTime = (value: unknown): string => readMoment(value)?.toISOString() ?? "";

/** A typed moment without the seconds of logs and spreadsheets, and with its time last: people also write "17:30 5/1/2027". */
export const arrangeTime = (text: string): string =>
  text.replace(/(:\d\d):\d?\d?(?!\d)/, "$1").replace(/^(\d\d?:\d\d(?!:)\D*)(.*)$/, "$2 $1");

/** Whether `text` is an ISO date or date-time of a day that exists. */
export function isIsoDate(text: string): boolean {
  const day = /^(\d{4}-\d\d-\d\d)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?)?$/.exec(text)?.[1];
  return day !== undefined && !Number.isNaN(Date.parse(text)) && new Date(day).toISOString().startsWith(day);
}

const dayAlone = /^(\d{4}-\d\d-\d\d)(?:T00:00(?::00(?:\.0+)?)?Z)?$/;

/** The day of a moment by the user's clock, as lists show it; "" for no date. Midnight in UTC stands for the day itself. */
export const dayOf = (iso: string): string =>
  isIsoDate(iso) ? (dayAlone.exec(iso)?.[1] ?? localTime(iso).slice(0, "2025-07-31".length)) : "";

/**
 * A moment that somebody has entered with its time. 4 PM in California is midnight in UTC, and would count as the next day
 * without a time, so it becomes a millisecond later.
 */
export const withOwnTime = (iso: string): string => iso.replace(/(T00:00:00\.00)0Z$/, "$11Z");

/** Whether a date is a day without a time, which services store as midnight in UTC. */
export const isUtcDay = (iso: string): boolean => isIsoDate(iso) && dayAlone.test(iso);

/** Whether a date is a day without a time: midnight in UTC or by the user's clock. */
export const isWholeDay = (iso: string): boolean => isUtcDay(iso) || localTime(iso).endsWith("T00:00");
