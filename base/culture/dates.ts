/** Dates as a locale writes them: Gregorian, in Latin digits. Months count from 0. */
import { cleanUpText, findPartValueByType, memoize, toLanguageTag } from "#base/intl";

type DatePart = Intl.DateTimeFormatPart;

export interface DateLocaleInfo {
  locale: string;
  dateTimePartsForParsing: DatePart[];
  datePartsForParsing: DatePart[];
  /** Absent in locales with a 24-hour clock. */
  amText?: string;
  pmText?: string;
  placeHolder: string;
  placeHolderNoTime: string;
  isMilitaryTime: boolean;
  dateDelimiter: string;
  timeDelimiter: string;
  maxDateTimeLength: number;
  maxDateLength: number;
}

/** A date-time shows local wall time. A date is stored as UTC midnight and shows that day in every time zone. */
export function formatDate(date: Date, withTime: boolean, locale: string): string {
  if (Number.isNaN(date.getTime())) return "";
  const shown = withTime ? addUTCOffset(new Date(date)) : date;
  return cleanUpText(createLocalDateFormatter(locale, withTime).format(shown));
}

/** Moves `date` so that its UTC fields read as its local ones did: local midnight becomes UTC midnight. */
export function addUTCOffset(date: Date): Date {
  // Not by `getTimezoneOffset`, which drops the seconds that offsets had before about 1900.
  const wallTime = utcDate(
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
  );
  date.setTime(wallTime.setUTCSeconds(date.getSeconds(), date.getMilliseconds()));
  return date;
}

export function createLocalDate(...fields: Parameters<typeof createLocalDateParts>): string {
  return joinParts(createLocalDateParts(...fields));
}

export function createLocalDateParts(
  year: number,
  month: number,
  day: number,
  hours: number,
  minutes: number,
  locale: string,
  withTime: boolean,
): DatePart[] {
  return createLocalDateFormatter(locale, withTime)
    .formatToParts(utcDate(year, month, day, hours, minutes))
    .map(({ type, value }) => ({ type, value: cleanUpText(value) }));
}

/** Formats the UTC fields of a date. */
export const createLocalDateFormatter = memoize(
  (locale: string, withTime: boolean) =>
    new Intl.DateTimeFormat(toLanguageTag(locale), {
      numberingSystem: "latn",
      calendar: "gregory",
      timeZone: "UTC",
      year: "numeric",
      month: "numeric",
      day: "numeric",
      ...(withTime && { hour: "numeric", minute: "numeric" }),
    }),
);

/** What a locale's date format looks like; built once a locale. */
export const setUpLocaleObject = memoize((locale: string): DateLocaleInfo => {
  // A day, month and hour of one digit show whether the locale pads them.
  const morning = createLocalDateParts(9999, 1, 3, 4, 5, locale, true);
  const afternoon = createLocalDateParts(9999, 1, 3, 16, 4, locale, true);
  const dateTimePartsForParsing = createLocalDateParts(9999, 11, 31, 23, 45, locale, true);
  const datePartsForParsing = createLocalDateParts(9999, 11, 31, 0, 0, locale, false);
  const amText = findPartValueByType(morning, "dayPeriod");
  const pmText = findPartValueByType(afternoon, "dayPeriod");
  const longerAmText = Math.max(0, (amText?.length ?? 0) - (pmText?.length ?? 0));
  return {
    locale: toLanguageTag(locale),
    dateTimePartsForParsing,
    datePartsForParsing,
    amText,
    pmText,
    placeHolder: constructPlaceHolder(morning, amText, pmText),
    placeHolderNoTime: constructPlaceHolder(createLocalDateParts(9999, 1, 3, 0, 0, locale, false)),
    // Some locales pad the hour of a 12-hour clock, so the number of digits doesn't tell.
    isMilitaryTime: findPartValueByType(afternoon, "hour") === "16",
    dateDelimiter: delimiterBetween(morning, ["day", "month", "year"]),
    timeDelimiter: delimiterBetween(morning, ["hour", "minute"]),
    maxDateTimeLength: joinParts(dateTimePartsForParsing).length + longerAmText,
    maxDateLength: joinParts(datePartsForParsing).length,
  };
});

export const isMilitaryTime = (locale: string): boolean => setUpLocaleObject(locale).isMilitaryTime;
export const getDatePlaceHolder = (locale: string): string => setUpLocaleObject(locale).placeHolderNoTime;
export const getDateTimePlaceHolder = (locale: string): string => setUpLocaleObject(locale).placeHolder;

/** "M/D/YYYY" for the data type "date", "M/D/YYYY, h:mm AM/PM" for any other, in English. */
export function buildDatePlaceholder(dataType: string | undefined, locale: string): string {
  return dataType === "date" ? getDatePlaceHolder(locale) : getDateTimePlaceHolder(locale);
}

const placeholderLetters: Record<string, string> = {
  day: "D",
  month: "M",
  year: "Y",
  hour: "h",
  minute: "m",
};

export function constructPlaceHolder(parts: readonly DatePart[], amText?: string, pmText?: string): string {
  return parts
    .map(({ type, value }) => {
      if (type === "literal") return value;
      if (type === "dayPeriod") return amText && pmText ? `${amText}/${pmText}` : "";
      return placeholderLetters[type]?.repeat(value.length) ?? "";
    })
    .join("");
}

/** Unlike `Date.UTC`, doesn't take the years 0 to 99 for 1900 to 1999. */
function utcDate(year: number, month: number, day: number, hours: number, minutes: number): Date {
  const date = new Date(0);
  date.setUTCFullYear(year, month, day);
  date.setUTCHours(hours, minutes);
  return date;
}

function joinParts(parts: DatePart[]): string {
  return parts.map((part) => part.value).join("");
}

/** The last literal that stands between two parts of the given types. */
function delimiterBetween(parts: DatePart[], types: string[]): string {
  const hasType = (index: number) => types.includes(parts[index]?.type ?? "");
  return (
    parts.findLast((part, i) => part.type === "literal" && hasType(i - 1) && hasType(i + 1))?.value ?? ""
  );
}
