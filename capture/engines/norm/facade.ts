import { findCultures } from "./culture.ts";
import { ParseDate } from "./dates/date-normalizer.ts";
import { buildGeoLines, getBounds, type LocateLine, type OcrPage, type Rectangle } from "./geo-lines.ts";
import { ParseAmount, ParseCurrency } from "./money/normalizers.ts";
import { getCountryGroupFromLocale } from "./sequences/number-sequences.ts";
import {
  dateLanguages,
  getNormSequence,
  getPredefinedNormSequenceSetup,
} from "./sequences/predefined-sequences.ts";
import { locateInLine, normalizePredefined } from "./sequences/run-sequence.ts";

export interface NormResult {
  ok: boolean;
  /** The normalized value; the text as it was when `ok` is false. */
  value: string;
  errorMessage: string;
}

export interface LocatedValue {
  value: string;
  /** The text as it stands on the page. */
  rawValue: string;
  rectangle: Rectangle;
}

const usDateId = "tcNormIdUsDate";

/**
 * Normalizes and locates values by norm id: "tcNormIdDate", "tcNormIdAmount", "tcNormIdFloating",
 * "tcNormIdCurrencies", or the internal id of a sequence. `locales` are tried in order, by default `locale` alone.
 */
export class NormLocateFacade {
  /** The lines of a page are built once, and go when the page does. */
  readonly #geoLines = new WeakMap<OcrPage, LocateLine[]>();

  normalize(text: string, normId: string, locale?: string, locales?: readonly string[]): NormResult {
    const source = String(text ?? "");
    const names = listLocales(locale, locales);
    const value = parse(source, normId, names);
    if (value !== undefined) return { ok: true, value, errorMessage: "" };
    const ids = (normId === "tcNormIdDate" ? names : [locale]).map((name) => getInternalNormId(normId, name));
    return normalizeWithLocales(source, ids, names);
  }

  /** Line by line and from left to right. Rectangles are in the characters' own pixels, whatever the resolution. */
  locate(
    ocrData: OcrPage | null | undefined,
    _xResolution: number,
    _yResolution: number,
    normId: string,
    locale?: string,
    locales?: readonly string[],
  ): LocatedValue[] {
    const sequence = getNormSequence(getInternalNormId(normId, locale));
    if (!ocrData || !sequence) return [];
    const lines = this.#geoLines.get(ocrData) ?? buildGeoLines(ocrData);
    this.#geoLines.set(ocrData, lines);
    const setup = getPredefinedNormSequenceSetup(sequence, listLocales(locale, locales));
    return lines.flatMap((line) =>
      locateInLine(line.text, setup).map(({ value, start, end }) => ({
        value,
        rawValue: line.text.slice(start, end).trim(),
        rectangle: getBounds(line, start, end),
      })),
    );
  }
}

export function getInternalNormId(normId: string, locale: string | undefined): string {
  const name = locale?.trim().toLowerCase() ?? "";
  if (normId === "tcNormIdDate") {
    return name === "en-us"
      ? usDateId
      : `tcNormId${dateLanguages[name.replace(/^vn/, "vi").slice(0, 2)] ?? "English"}Date`;
  }
  if (normId !== "tcNormIdAmount" && normId !== "tcNormIdFloating") return normId;
  const group = getCountryGroupFromLocale(name);
  return normId + (normId === "tcNormIdFloating" && group === "Group3b" ? "Group1a" : group);
}

const listLocales = (locale = "", locales?: readonly string[]) => (locales?.length ? locales : [locale]);

/** The parsers know more ways of writing than the sequences, but need the value to be the whole text. */
function parse(text: string, normId: string, locales: readonly string[]): string | undefined {
  if (normId === "tcNormIdDate") {
    const cultureNames = findCultures(locales).map(({ name }) => name);
    return ParseDate(text, cultureNames).Value || undefined;
  }
  if (normId === "tcNormIdAmount") {
    const { Value } = ParseAmount(text, locales);
    return Value?.toFixed(Math.max(2, Value.decimalPlaces()));
  }
  const currency = normId === "tcNormIdCurrencies" ? ParseCurrency(text, locales) : undefined;
  return currency?.Ok ? (currency.Value ?? "") : undefined;
}

/** An id without a sequence takes every text. A date comes in the format of the first id. */
function normalizeWithLocales(text: string, internalIds: string[], locales: readonly string[]): NormResult {
  for (const id of internalIds) {
    const sequence = getNormSequence(id);
    const value = sequence
      ? normalizePredefined(text, getPredefinedNormSequenceSetup(sequence, locales))
      : text;
    if (value !== undefined)
      return { ok: true, value: convertToTargetFormat(value, internalIds[0], id), errorMessage: "" };
  }
  return { ok: false, value: text, errorMessage: "?" };
}

function convertToTargetFormat(value: string, targetId: string | undefined, usedId: string): string {
  if ((targetId === usDateId) === (usedId === usDateId)) return value;
  return [value.slice(3, 5), value.slice(0, 2), value.slice(6, 10)].join(targetId === usDateId ? "/" : ".");
}
