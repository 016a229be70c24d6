import { readMoment } from "#base/date";

const time: Intl.DateTimeFormatOptions = { hour: "numeric", minute: "numeric", hour12: true };
const day: Intl.DateTimeFormatOptions = { month: "short", day: "numeric" };

/** How a moment is stored, where that isn't the user's own time: "Your time. Stored as 8:30 AM UTC." */
export function utcHint(iso: string): string | undefined {
  const date = readMoment(iso);
  if (!date || date.getTimezoneOffset() === 0) return undefined;
  const utc = { timeZone: "UTC" };
  const isSameDay = date.toLocaleDateString() === date.toLocaleDateString(undefined, utc);
  const stored = date.toLocaleString(undefined, { ...(isSameDay ? time : { ...day, ...time }), ...utc });
  return `Your time. Stored as ${stored} UTC.`;
}
