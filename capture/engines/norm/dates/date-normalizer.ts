/** Reads a date that is written in any of many ways, against an ordered list of cultures. */
import {
  type Culture,
  type DateEndian,
  GetCultureInfos,
  GetDefaultCultures,
  toPlainText,
} from "../culture.ts";
import { phrasePattern } from "../phrases.ts";
import {
  type CalendarDate,
  CorrectSpecialCalendars,
  DateABetterThanDateB,
  expandYear,
  formatDate,
  isRealDate,
  toDate,
  WithinDateLimits,
} from "./calendar.ts";
import {
  CleanBlanks,
  IsCalendarWeek,
  japaneseEraYear,
  ReplaceOrdinals,
  ReplaceRomanNumerals,
  TryToRemoveWeekday,
  toWesternYear,
} from "./date-text.ts";

export interface DateResult {
  Ok: boolean;
  /** Midnight in UTC; 1 January of the year 1 when there is no date. */
  DateTime: Date;
  /** dd.MM.yyyy, or empty. */
  Value: string;
  /** The order of the numbers; "unknown" for a text with a month's name. */
  Endian: DateEndian;
  /** "month" for a month and year without a day. */
  Unit?: "month";
  UsedCulture?: Culture;
}

interface Reading {
  date: CalendarDate;
  endian: DateEndian;
  unit?: "month";
  culture?: Culture;
}

/** The numbers of a text, with a month's name as its number at `monthIndex`. */
interface Fields {
  numbers: string[];
  monthIndex: number;
}

/** No date is written with more characters. */
const maxLength = 100;
/** Words that dates have beyond those of the culture's own formats. */
const fillers = [
  "OF",
  "THE",
  "DEN",
  "LE",
  "NGÀY",
  "NGAY",
  "THÁNG",
  "THANG",
  "NĂM",
  "NAM",
  "DATE",
  "DAY",
  "MONTH",
  "YEAR",
  "年",
  "月",
  "日",
];

export function ParseDate(text: string, cultureNames: readonly string[] = []): DateResult {
  const named = GetCultureInfos(cultureNames);
  const cultures = named.length > 0 ? named : GetDefaultCultures();
  const upper =
    typeof text === "string" && text.length <= maxLength ? toPlainText(text).toUpperCase().trim() : "";
  const monday = IsCalendarWeek(upper);
  const reading: Reading | undefined = monday
    ? { date: monday, endian: "unknown", culture: cultures[0] }
    : (ParseDateInternal(upper, cultures) ?? ParseDateInternal(CleanBlanks(upper), cultures));
  if (!reading)
    return { Ok: false, DateTime: toDate({ year: 1, month: 1, day: 1 }), Value: "", Endian: "unknown" };
  const { date, endian, unit, culture } = reading;
  return {
    Ok: true,
    DateTime: toDate(date),
    Value: formatDate(date),
    Endian: endian,
    Unit: unit,
    UsedCulture: culture,
  };
}

/** The first culture that reads a date wins, unless a later one reads a date about a year nearer to today. */
function ParseDateInternal(text: string, cultures: readonly Culture[]): Reading | undefined {
  let best: Reading | undefined;
  for (const culture of cultures) {
    const fields = readFields(text, culture);
    const reading = fields && (TryCalendarMonth(fields) ?? readDate(fields, culture));
    if (reading && DateABetterThanDateB(reading.date, best?.date)) best = { ...reading, culture };
  }
  return best;
}

const monthPatterns = new WeakMap<Culture, RegExp>();

/** Nothing when the text holds a word that dates of this culture don't have. English month names always count. */
function readFields(text: string, culture: Culture): Fields | undefined {
  const [english] = GetCultureInfos(["en-US"]);
  const monthOf = (name: string) => culture.months.get(name) ?? english?.months.get(name) ?? 9;
  const pattern =
    monthPatterns.get(culture) ??
    phrasePattern([...culture.months.keys(), ...(english?.months.keys() ?? []), "SEPT"]);
  monthPatterns.set(culture, pattern);
  const markMonths = (part: string) => part.replace(pattern, (name) => ` #${monthOf(name)} `);
  const toTokens = (part: string): string[] => part.match(/#?\d+|[\p{L}\p{M}]+/gu) ?? [];

  // Times, amounts and telephone numbers have characters that dates don't.
  if (/[^\p{L}\p{M}\d ,./'’()،㋿-]/u.test(text)) return undefined;
  const prepared = ReplaceOrdinals(text).replace(japaneseEraYear, toWesternYear);
  let tokens = toTokens(markMonths(prepared));
  if (!tokens.some(isMonth)) {
    const spaced = prepared.replace(/[^\p{L}\p{M}\d]+/gu, " ");
    tokens = toTokens(markMonths(ReplaceRomanNumerals(spaced)));
  }
  // In some languages a weekday is shortened like a month: "mar., 4 nov. 2025".
  if (tokens.filter(isMonth).length === 2 && isMonth(tokens[0] ?? "")) tokens.shift();
  tokens = tokens.filter((token) => !culture.dateWords.has(token) && !fillers.includes(token));
  const withoutWeekday = TryToRemoveWeekday(tokens.join(" ").replace("#", ""));
  if (withoutWeekday) tokens = /\d/.test(tokens[0] ?? "") ? tokens.slice(0, 3) : tokens.slice(1);
  if (!tokens.every((token) => /\d/.test(token)) || tokens.filter(isMonth).length > 1) return undefined;
  return { numbers: tokens.map((token) => token.replace("#", "")), monthIndex: tokens.findIndex(isMonth) };
}

const isMonth = (token: string) => token.startsWith("#");

/** A month and a year of four digits stand for the first of the month. */
function TryCalendarMonth({ numbers }: Fields): Reading | undefined {
  const [year, month] = [4, 2].map((length) =>
    numbers.find((number) => (length === 4 ? number.length === 4 : number.length <= 2)),
  );
  const date = { year: Number(year), month: Number(month), day: 1 };
  return numbers.length === 2 && isRealDate(date) && WithinDateLimits(date)
    ? { date, endian: "unknown", unit: "month" }
    : undefined;
}

/** Tries the culture's own order first, then the orders that the text leaves no doubt about. */
function readDate({ numbers, monthIndex }: Fields, culture: Culture): Reading | undefined {
  const yearLast = culture.order === "MDY" ? "MDY" : "DMY";
  const ownOrders: DateEndian[] =
    culture.order === "YMD" ? ["YMD", culture.isMonthFirst ? "MDY" : "DMY"] : [yearLast, "YMD"];
  const orders: DateEndian[] =
    monthIndex < 0
      ? ownOrders
      : monthIndex === 0
        ? ["MDY"]
        : culture.isYearFirst
          ? ["YMD", "DMY"]
          : ["DMY", "YMD"];
  for (const order of orders) {
    const parts = numbers.length === 1 ? splitDigits(numbers[0] ?? "", order) : numbers;
    const [day = "", month = "", year = ""] = [..."DMY"].map((letter) => parts[order.indexOf(letter)]);
    if (parts.length !== 3 || monthIndex === 2 || day.length > 2 || month.length > 2 || year.length < 2)
      continue;
    // An impossible date stays one, unless its first number can only be the year.
    if (
      order === "YMD" &&
      culture.order !== "YMD" &&
      year.length === 2 &&
      Number(year) > 0 &&
      Number(year) < 32
    )
      continue;
    if (Number(month) < 1 || Number(month) > 12 || Number(day) < 1) continue;
    const date = CorrectSpecialCalendars(culture, {
      year: readYear(year, culture),
      month: Number(month),
      day: Number(day),
    });
    if (isRealDate(date) && WithinDateLimits(date))
      return { date, endian: monthIndex < 0 ? order : "unknown" };
  }
  return undefined;
}

/** Cuts a date of six or eight digits without separators. */
function splitDigits(digits: string, order: DateEndian): string[] {
  const pattern = order === "YMD" ? /^(\d\d|\d{4})(\d\d)(\d\d)$/ : /^(\d\d)(\d\d)(\d\d|\d{4})$/;
  return pattern.exec(digits)?.slice(1) ?? [];
}

function readYear(digits: string, { language }: Culture): number {
  if (digits.length > 2) return Number(digits);
  // "69" is 2569 in Thailand, and "26" is 2026 there, too.
  return language === "th" && Number(digits) >= 40 ? 2500 + Number(digits) : expandYear(Number(digits));
}
