const digits = (value: number, length = 2): string => String(value).padStart(length, "0");

/** A moment as an input of type datetime-local takes it, in the user's time: "2025-06-11T10:30". */
export function localTime(iso: string): string {
  const date = new Date(iso);
  if (iso === "" || Number.isNaN(date.getTime())) return "";
  const day = `${digits(date.getFullYear(), 4)}-${digits(date.getMonth() + 1)}-${digits(date.getDate())}`;
  return `${day}T${digits(date.getHours())}:${digits(date.getMinutes())}`;
}

/**
 * A moment as services store it: "2025-06-11T08:30:00.000Z"; "" for what isn't one. A text without a time zone, such as
 * that of an input, is in the user's time.
 */
export function isoTime(value: string | number | Date): string {
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? "" : date.toISOString();
}

/** Whether `text` is an ISO date or date-time of a day that exists. */
export function isIsoDate(text: string): boolean {
  const day = /^(\d{4}-\d\d-\d\d)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?)?$/.exec(text)?.[1];
  return day !== undefined && !Number.isNaN(Date.parse(text)) && new Date(day).toISOString().startsWith(day);
}
