import { Problem } from "#sandbox/models/expressions";

export interface Span {
  years?: number;
  months?: number;
  weeks?: number;
  days?: number;
  hours?: number;
  minutes?: number;
  seconds?: number;
}

const pattern =
  /^P(?=.)(?:(?<years>\d+)Y)?(?:(?<months>\d+)M)?(?:(?<weeks>\d+)W)?(?:(?<days>\d+)D)?(?:T(?=.)(?:(?<hours>\d+)H)?(?:(?<minutes>\d+)M)?(?:(?<seconds>\d+(?:\.\d+)?)S)?)?$/;

/** Adds an ISO 8601 duration such as P2D or PT1H30M, once or several times. */
export function later(from: Date, duration: string, times = 1): Date {
  const parts = pattern.exec(duration.trim())?.groups;
  if (!parts) throw new Problem(`"${duration}" is no duration such as PT5M or P2D`);
  return shift(
    from,
    Object.fromEntries(Object.entries(parts).map(([name, count]) => [name, Number(count ?? 0) * times])),
  );
}

/** Reads an ISO 8601 date, or a duration from now. */
export function timeOf(text: string, now: Date): Date {
  if (/^\s*P/.test(text)) return later(now, text);
  // `Date` would guess: "01.02.2030" as January 2, and "5" as May 2001.
  if (!/^\s*\d{4}-\d\d/.test(text)) throw new Problem(`"${text}" is no date such as 2030-01-31T08:00:00Z`);
  return valid(new Date(text), text);
}

/** Adds a span of time, which may be negative. */
export function shift(from: Date, span: Span): Date {
  const { years = 0, months = 0, weeks = 0, days = 0, hours = 0, minutes = 0, seconds = 0 } = span;
  const time = new Date(from);
  // Day 0 is the last day of the month before. A month after January 31 is the end of February.
  time.setUTCFullYear(from.getUTCFullYear() + years, from.getUTCMonth() + months + 1, 0);
  time.setUTCDate(Math.min(from.getUTCDate(), time.getUTCDate()) + weeks * 7 + days);
  time.setTime(time.getTime() + ((hours * 60 + minutes) * 60 + seconds) * 1000);
  return valid(time, "The time");
}

function valid(time: Date, text: string): Date {
  if (Number.isNaN(time.getTime())) throw new Problem(`"${text}" is no date`);
  return time;
}
