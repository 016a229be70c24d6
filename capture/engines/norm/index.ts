import { NormLocateFacade } from "./facade.ts";

export { type Culture, type DateEndian, GetCultureInfos, GetDefaultCultures } from "./culture.ts";
export { expandYear } from "./dates/calendar.ts";
export { type DateResult, ParseDate } from "./dates/date-normalizer.ts";
export { MonthYearReliable } from "./dates/date-text.ts";
export { getInternalNormId, type LocatedValue, type NormResult } from "./facade.ts";
export type { OcrCharacter, OcrPage, Rectangle } from "./geo-lines.ts";
export {
  type AmountResult,
  type CurrencyResult,
  ParseAmount,
  ParseCurrency,
  ParseDecimalInternal,
  ReplaceCurrencies,
} from "./money/normalizers.ts";
export { type CountryGroup, getCountryGroupFromLocale } from "./sequences/number-sequences.ts";
export { CustomTesselCaptureSequenceSetup, normSequenceNames } from "./sequences/predefined-sequences.ts";
export { NormLocateFacade };

/** The library's entry. The image widget publishes it as a page global of this name. */
export const ZUR = new NormLocateFacade();
