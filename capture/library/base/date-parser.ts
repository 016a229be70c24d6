import { addUTCOffset, formatDate } from "#base/culture";
import { toLanguageTag } from "#base/intl";
import { expandYear, ParseDate } from "#capture/engines/norm";
import { CultureResolver } from "./culture-resolver.ts";
import { DatePartOrderStep, LocaleDateOrderStep, MonthNameStep, splitDateParts } from "./date-steps.ts";

const roundTripFormat = "o";
const roundTripText =
  /^(\d{4})-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::(\d\d)(\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?)?$/;
const formatTokens = /([dDMyYHhmst])\1*/g;
const monthNames = new MonthNameStep();
/** "MM" marks the month. A year of three digits is a slip. */
const datePart = /^((MM)?\d{1,2}|[1-9]\d{3})$/;

/**
 * Reads and writes dates as local wall time. `viewFormat` is a pattern such as "dd.MM.yyyy", "o" for the
 * round-trip form in which values are stored, or empty for the culture's short date.
 */
export class DateParser {
  static readonly roundTrip = new DateParser(roundTripFormat, "en-US");

  /** A format as a user reads it: "DD.MM.YYYY". */
  static unifyFormat(viewFormat: string): string {
    return isPattern(viewFormat)
      ? viewFormat.replace(/[dy]/g, (letter) => letter.toUpperCase())
      : "YYYY-MM-DD";
  }

  constructor(
    readonly viewFormat = "",
    readonly culture = "",
  ) {
    this.culture ||= CultureResolver.currentCulture;
  }

  /** The round-trip form is always understood. Its zone is ignored: a date on paper is the same day anywhere. */
  parse(text: string): Date | undefined {
    const trimmed = text.trim();
    const stored = roundTripText.exec(trimmed);
    if (stored) return createDate(...stored.slice(1).map((part) => Number(part ?? 0)));
    if (this.viewFormat === roundTripFormat) return undefined;
    return (
      this.#parseExactly(trimmed) ??
      this.#parseByOrder(trimmed) ??
      this.#parseFreely(trimmed) ??
      this.#parseBySteps(trimmed)
    );
  }

  format(date: Date): string {
    if (Number.isNaN(date.getTime())) return String(date);
    const wallTime = addUTCOffset(new Date(date));
    if (this.viewFormat === roundTripFormat) return wallTime.toISOString().replace("Z", "0000");
    if (!isPattern(this.viewFormat)) return formatDate(wallTime, false, this.culture);
    return this.viewFormat.replace(formatTokens, (token) => this.#formatToken(token, date));
  }

  /** Reads what `format` writes, with its names and its time of day. A format without a day means the first. */
  #parseExactly(text: string): Date | undefined {
    const tokens = this.viewFormat.match(formatTokens) ?? [];
    const pattern = this.viewFormat.replace(/[^\p{L}\d]/gu, "\\$&").replace(formatTokens, patternOfToken);
    const parts = new RegExp(`^${pattern}$`).exec(text)?.slice(1);
    if (!parts) return undefined;
    const part = (token: RegExp) => parts[tokens.findIndex((candidate) => token.test(candidate))];
    const number = (token: RegExp) => Number(part(token) ?? 0);
    const monthToken = tokens.find((token) => token.startsWith("MMM"));
    const month = monthToken ? this.#monthNumber(part(/MMM/), monthToken) : number(/M/);
    const halfDay = part(/t/)?.toUpperCase();
    const hours = halfDay ? (number(/h/i) % 12) + (halfDay === "PM" ? 12 : 0) : number(/h/i);
    const day = Number(part(/^dd?$/i) ?? 1);
    return createDate(readYear(Number(part(/y/i))), month, day, hours, number(/m/), number(/s/));
  }

  /** From 1; 0 when `name` is none of the culture's. */
  #monthNumber(name: string | undefined, token: string): number {
    const names = Array.from({ length: 12 }, (_, month) => this.#formatToken(token, new Date(2000, month)));
    return names.findIndex((known) => known.toLowerCase() === name?.toLowerCase()) + 1;
  }

  /** Three numbers in the format's order, whatever stands between them. */
  #parseByOrder(text: string): Date | undefined {
    const tokens = (this.viewFormat.match(formatTokens) ?? [])
      .filter((token) => /^([dD]{1,2}$|[MyY])/.test(token))
      .map((token) => token.toUpperCase());
    const parts = /^\d+$/.test(text) ? splitByWidths(text, tokens) : splitDateParts(text);
    if (parts.length !== 3 || !parts.every((part) => datePart.test(part))) return undefined;
    const part = (letter: string) => Number(parts[tokens.findIndex((token) => token[0] === letter)]);
    return createDate(readYear(part("Y")), part("M"), part("D"));
  }

  #parseBySteps(text: string): Date | undefined {
    // Other languages' month names can look like other English ones: Finnish "marraskuu" is November.
    const marked = /^en\b/i.test(this.culture) ? monthNames.process(text) : text;
    const parts = splitDateParts(marked);
    if (parts.length !== 3 || !parts.every((part) => datePart.test(part))) return undefined;
    const ordered = new LocaleDateOrderStep().process(new DatePartOrderStep().process(marked), this.culture);
    const [, year, month, day] = /^(\d{4})\/MM(\d+)\/(\d+)$/.exec(ordered) ?? [];
    if (year) return createDate(Number(year), Number(month), Number(day));
    const numbers = ordered.split("/").map(Number);
    return createDate(numbers[2], numbers[0], numbers[1]);
  }

  #parseFreely(text: string): Date | undefined {
    const [day, month, year] = ParseDate(text, [this.culture]).Value.split(".").map(Number);
    return createDate(year, month, day);
  }

  #formatToken(token: string, date: Date): string {
    const padded = (number: number) => `${number}`.padStart(token.length, "0");
    const name = (part: "month" | "weekday") =>
      date.toLocaleDateString(toLanguageTag(this.culture), { [part]: token.length > 3 ? "long" : "short" });
    switch (token[0]) {
      case "d":
      case "D":
        return token.length > 2 ? name("weekday") : padded(date.getDate());
      case "M":
        return token.length > 2 ? name("month") : padded(date.getMonth() + 1);
      case "H":
        return padded(date.getHours());
      case "h":
        return padded(date.getHours() % 12 || 12);
      case "m":
        return padded(date.getMinutes());
      case "s":
        return padded(date.getSeconds());
      case "t":
        return date.getHours() < 12 ? "AM" : "PM";
      default:
        return padded(token.length > 2 ? date.getFullYear() : date.getFullYear() % 100);
    }
  }
}

/** An OLE Automation date counts days since 30 December 1899; its fraction is the time of day. */
export function fromOleDate(days: number): Date {
  const whole = Math.trunc(days);
  return new Date(1899, 11, 30 + whole, 0, 0, 0, Math.round(Math.abs(days - whole) * millisecondsPerDay));
}

export function toOleDate(date: Date): number {
  return (addUTCOffset(new Date(date)).getTime() - Date.UTC(1899, 11, 30)) / millisecondsPerDay;
}

const millisecondsPerDay = 86_400_000;

const readYear = (year: number) => (year < 100 ? expandYear(year) : year);

const isPattern = (viewFormat: string) => viewFormat.length > 1;

function patternOfToken(token: string): string {
  if (token[0] === "t") return "([AaPp][Mm])";
  if (token.length <= 2) return `(\\d{${token.length},2})`;
  return /y/i.test(token) ? "(\\d{4})" : "(.+?)";
}

/** Nothing unless the day and the time exist. `month` counts from 1. */
function createDate(...fields: (number | undefined)[]): Date | undefined {
  const [
    year = Number.NaN,
    month = Number.NaN,
    day = Number.NaN,
    hours = 0,
    minutes = 0,
    seconds = 0,
    fraction = 0,
  ] = fields;
  const milliseconds = Math.min(Math.round(fraction * 1000), 999);
  const date = new Date(year, month - 1, day, hours, minutes, seconds, milliseconds);
  const exists = date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day;
  return exists && year <= 9999 && minutes < 60 && seconds < 60 ? date : undefined;
}

function splitByWidths(digits: string, tokens: readonly string[]): string[] {
  const pattern = tokens.map(({ length }) => `(\\d{${length}})`).join("");
  return new RegExp(`^${pattern}$`).exec(digits)?.slice(1) ?? [];
}
