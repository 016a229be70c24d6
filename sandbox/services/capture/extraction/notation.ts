/** How a document writes numbers and dates, and the neutral form in which the service hands them out. */
import type { Row, ValueType } from "./model.ts";
import { textOf } from "./rows.ts";

/** The beginnings of the months' names in English, German and French. OCR loses umlauts and accents. */
const months = "jan f.[bv] m.r|mrz a[pv]r ma[iy] jui?n jui?l a[ou] sep o[ck]t nov d.[cz]"
  .split(" ")
  .map((name) => new RegExp(`\\b(?:${name})`, "i"));

/** What a browser sends if its user writes the day before the month. */
const dayFirst = /^(?!en(?:-US)?(?![-\w]))[a-z]/i;

/** What a browser sends if "$" is the sign of its user's own currency, outside of the United States. */
const ownDollar = /^(?:es-(?!ES)|en-(?:AU|CA|HK|NZ|SG)|fr-CA|pt-BR)/i;

/** In a text without cents, such as amounts in dong or pesos. There, 39.000.000 tells by itself, but 1.200 doesn't. */
function hasPointsForThousands(text: string, languages: string): boolean {
  const numbers = text.match(/(?<![\d.,])[1-9]\d{0,2}(?:\.\d{3})+(?![.,]?\d)/g);
  if (!numbers || /\d,\d{3}/.test(text)) return false;
  const readers = languages.match(/^[a-z]{2,3}(?:-[A-Z]{2})?\b/)?.[0] ?? "en";
  return numbers.some((number) => number.length > 7) || Intl.NumberFormat(readers).format(1e6).includes(".");
}

/**
 * A culture that writes numbers and dates as the document does; empty if nothing on it tells. Only the reader's languages, as
 * a browser sends them, tell which is the day in 05/11/2026, or whether a lone 1.200 has thousands.
 */
export function localeOf(rows: Row[], languages = ""): string {
  const text = textOf(rows.flatMap(({ phrases }) => phrases.flat()));
  const count = (pattern: RegExp) => text.match(pattern)?.length ?? 0;
  const points = count(/\d\.\d\d(?![.,]?\d)/g);
  if (count(/\d,\d\d(?![.,]?\d)/g) > points) return /\bTTC\b/.test(text) ? "fr-FR" : "de-DE";
  if (!points && hasPointsForThousands(text, languages)) return "de-DE";
  // Without cents, a date with points says most about the sign for thousands.
  if (/\b\d\d?\.\d\d?\.\d{4}\b/.test(text)) return points ? "de-CH" : "de-DE";
  // A process can read documents that no browser has sent. There, a postcode such as LS12 2PL helps.
  if (/£ ?\d[\d.,]|\bGBP\b|\b[A-Z]{1,2}\d[A-Z\d]? \d[A-Z]{2}\b|\b(?:1[3-9]|[23]\d)\/\d\d?\/\d\d/.test(text))
    return "en-GB";
  if (/\bUSD\b|\b\d\d?\/(?:1[3-9]|[23]\d)\/\d\d|[a-z] \d\d?, \d{4}\b/.test(text)) return "en-US";
  if (/\$ ?\d/.test(text) && !ownDollar.test(languages)) return "en-US";
  if (!points && !/\b\d\d?\/\d\d?\/\d\d/.test(text)) return "";
  return dayFirst.test(languages) ? "en-GB" : "en-US";
}

/** Gives "1234.50" or "2026-03-14". A date that doesn't exist stays as printed. */
export function normalize(text: string, valueType: ValueType, locale: string): string {
  if (valueType === "Number") return normalizeNumber(text, locale);
  return (valueType === "DateTime" && normalizeDate(text, locale)) || text.replaceAll("\u00a0", " ");
}

function normalizeNumber(text: string, locale: string): string {
  const sign = /-|CR|^\(/.test(text) ? "-" : "";
  const number = text.replace(/[^\d.,]/g, "");
  // Only a lone separator before three digits can be read in two ways. Few amounts have three decimals.
  const isAmbiguous = /^[1-9]\d{0,2}[.,]\d{3}$/.test(number);
  const last = number.match(/[.,]/g)?.at(-1);
  const point = isAmbiguous ? (/DE|FR/.test(locale) ? "," : locale && ".") : last;
  const parts = point ? number.split(point) : [number];
  return sign + parts.map((part) => part.replace(/[.,]/g, "")).join(parts.length === 2 ? "." : "");
}

function normalizeDate(text: string, locale: string): string | undefined {
  const [first = 0, second = 0, third = 0] = text.match(/\d+/g)?.map(Number) ?? [];
  const named = months.findIndex((name) => name.test(text)) + 1;
  if (named) return isoDate(second, named, first);
  if (/^\d{4}/.test(text)) return isoDate(first, second, third);
  const isMonthFirst = locale === "en-US" && !text.includes(".");
  return isMonthFirst ? isoDate(third, first, second) : isoDate(third, second, first);
}

function isoDate(year: number, month: number, day: number): string | undefined {
  const date = new Date(Date.UTC(year < 100 ? 2000 + year : year, month - 1, day));
  return date.getUTCMonth() === month - 1 ? date.toISOString().slice(0, 10) : undefined;
}
