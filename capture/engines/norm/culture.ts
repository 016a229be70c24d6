/** What the normalizers need to know of a locale, read from `Intl`. */

export type DateEndian = "unknown" | "DMY" | "MDY" | "YMD";

export interface Culture {
  name: string;
  /** The two-letter code. */
  language: string;
  /** The order of a date written in numbers. */
  order: DateEndian;
  /** Whether the year also comes first where the month has a name. East Asia has only English ones. */
  isYearFirst: boolean;
  /** Whether the month stands before the day when there is no year. */
  isMonthFirst: boolean;
  /** Every written form of a month, in upper case and without a final point, with its number from 1. */
  months: Map<string, number>;
  /** The other words of its dates, in upper case: weekdays, "DE", "年". */
  dateWords: Set<string>;
  decimalSeparator: string;
  groupSeparator: string;
}

const defaultFormatInterpretationList = ["en-GB", "en-US", "de-DE", "fr-FR"];

const cultures = new Map<string, Culture | undefined>();

/** The cultures of these names, in order. Case counts, and a name that the runtime doesn't know is skipped. */
export function GetCultureInfos(names: readonly string[]): Culture[] {
  return names.flatMap((name) => {
    if (!cultures.has(name))
      cultures.set(name, toLocale(name)?.baseName === name ? readCulture(name) : undefined);
    return cultures.get(name) ?? [];
  });
}

export const GetDefaultCultures = (): Culture[] => GetCultureInfos(defaultFormatInterpretationList);

/** Like `GetCultureInfos`, for names as callers write them: " de-de ", "de_DE". */
export const findCultures = (names: readonly (string | undefined)[]): Culture[] =>
  GetCultureInfos(names.flatMap((name) => toLocale(name)?.baseName ?? []));

/** Nothing for a text that is no locale name, or for a language that the runtime has no data of. */
export function toLocale(name: string | undefined): Intl.Locale | undefined {
  try {
    // Some field definitions have "vn" for Vietnamese.
    const tag = String(name).trim().replaceAll("_", "-").replace(/^vn\b/i, "vi");
    const [supported] = Intl.DateTimeFormat.supportedLocalesOf(tag);
    return supported === undefined ? undefined : new Intl.Locale(supported);
  } catch {
    return undefined;
  }
}

/** The digits of other scripts, and the spaces, direction marks, minus signs and full-width separators that typography adds. */
export const typographicCharacters =
  /(?![0-9 ])[\p{Nd}\p{Zs}\t\u2212\u2013\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069\uff0c-\uff0f]/gu;

/** The ASCII form of one of `typographicCharacters`. */
export function toPlainCharacter(character: string): string {
  if (/[\p{Zs}\t]/u.test(character)) return " ";
  if (/[\u2212\u2013]/.test(character)) return "-";
  if (/[\uff0c-\uff0f]/.test(character)) return character.normalize("NFKC");
  if (!/\p{Nd}/u.test(character)) return "";
  // Unicode keeps the ten digits of a script in a row, from zero.
  const code = character.codePointAt(0) ?? 0;
  let zero = code;
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return String((code - zero) % 10);
}

export const toPlainText = (text: string): string => text.replace(typographicCharacters, toPlainCharacter);

function readCulture(name: string): Culture {
  const format = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(name, {
      ...options,
      calendar: "gregory",
      numberingSystem: "latn",
      timeZone: "UTC",
    });
  const orderOf = (options: Intl.DateTimeFormatOptions) =>
    format(options)
      .formatToParts(0)
      .flatMap(({ type }) =>
        type === "day" || type === "month" || type === "year" ? type[0]?.toUpperCase() : [],
      )
      .join("");
  const order = orderOf({});

  const months = new Map<string, number>();
  const dateWords = new Set<string>();
  const formats = [
    { month: "long" },
    { month: "short" },
    { dateStyle: "full" },
    { dateStyle: "long" },
    { dateStyle: "medium" },
    { weekday: "short" },
  ] as const;
  for (const formatter of formats.map(format)) {
    // The first of each month of 2024 falls on every weekday.
    for (let month = 1; month <= 12; month++) {
      for (const { type, value } of formatter.formatToParts(Date.UTC(2024, month - 1))) {
        const text = toPlainText(value).toUpperCase().replace(/\.$/, "");
        if (type === "month" && /^\p{L}/u.test(text))
          months.set(text, month).set(withoutAccents(text), month);
        else for (const word of text.match(/[\p{L}\p{M}]+/gu) ?? []) dateWords.add(word);
      }
    }
  }

  const { language } = new Intl.Locale(name);
  // Usual spellings of March that `Intl` doesn't write.
  if (language === "de") months.set("MRZ", 3).set("MAERZ", 3);

  const numberParts = new Intl.NumberFormat(name).formatToParts(1234567.8);
  const separator = (type: string) =>
    toPlainText(numberParts.find((part) => part.type === type)?.value ?? "");
  return {
    name,
    language,
    order: order === "DMY" || order === "MDY" || order === "YMD" ? order : "unknown",
    isYearFirst: months.size > 0 && orderOf({ dateStyle: "long" }) === "YMD",
    isMonthFirst: orderOf({ month: "numeric", day: "numeric" }) === "MD",
    months,
    dateWords,
    decimalSeparator: separator("decimal"),
    groupSeparator: separator("group"),
  };
}

/** OCR often loses the accents of Latin letters. */
const withoutAccents = (text: string) =>
  text
    .normalize("NFD")
    .replace(/(?<=[A-Z])\p{M}+/gu, "")
    .normalize();
