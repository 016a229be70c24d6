import { getInternalNormId, type LocatedValue, ZUR } from "#capture/engines/norm";
import { CultureResolver } from "../base/culture-resolver.ts";
import { localizeNumberText } from "../base/number-parser.ts";
import { perfStat } from "../base/perf-stat.ts";
import type { DocTypeField } from "./doc-type-field.ts";
import type { OcrPageData } from "./ocr-data.ts";
import { OcrWordIndex } from "./ocr-word-index.ts";

/** Asks the value library about the values of a field. */
export class ZurService {
  /**
   * The candidates for a field on a page, with rectangles in image pixels. Each `value` is written so that the
   * field reads it without doubt: a date as yyyy-MM-dd, a number with the field's decimal separator.
   */
  readonly locate = perfStat("ZurService.locate")(function locate(
    field: DocTypeField,
    ocrData: OcrPageData,
    xResolution: number,
    yResolution: number,
  ): LocatedValue[] {
    const normId = normIdOf(field);
    if (!normId) return locateByPattern(field, ocrData);
    const locales = localesOf(field);
    const isMonthFirst = getInternalNormId(normId, locales[0]) === "tcNormIdUsDate";
    const forField = (value: string) => {
      if (field.indexFieldType === "Number") return localizeNumberText(value, false, cultureOf(field));
      if (field.indexFieldType !== "DateTime") return value;
      return value.replace(/^(\d\d)\D(\d\d)\D(\d{4})$/, isMonthFirst ? "$3-$1-$2" : "$3-$2-$1");
    };
    return ZUR.locate(ocrData, xResolution, yResolution, normId, locales[0], locales).map((located) => ({
      ...located,
      value: forField(located.value),
    }));
  });

  check(field: DocTypeField, text: string): { ok: boolean } {
    if (field.indexFieldType !== "String" || field.indexFieldSubtype !== "RegularExpression")
      return { ok: this.normalize(field, text) !== undefined };
    // A formatted value need not match the expression itself, so it also passes without the format's literals.
    const literals = field.formattingExpression.replace(/\$\d+/g, "");
    const unformatted = [...text].filter((character) => !literals.includes(character)).join("");
    const parser = field.maskParser;
    return { ok: !parser || parser.parse(text) !== undefined || parser.parse(unformatted) === text };
  }

  /** The library's canonical form; nothing when the text is no value of the field's kind. */
  normalize(field: DocTypeField, text: string): string | undefined {
    const normId = normIdOf(field);
    if (!normId) return text;
    const locales = localesOf(field);
    const { ok, value } = ZUR.normalize(text, normId, locales[0], locales);
    return ok ? value : undefined;
  }
}

function normIdOf({ indexFieldType: type, indexFieldSubtype: subtype }: DocTypeField): string | undefined {
  if (type === "DateTime") return "tcNormIdDate";
  if (type === "String") return subtype === "Currency" ? "tcNormIdCurrencies" : undefined;
  if (type !== "Number") return undefined;
  if (subtype === "Integer") return "tcNormIdInteger";
  return subtype === "Amount" || subtype === "Currency" ? "tcNormIdAmount" : "tcNormIdFloating";
}

const cultureOf = (field: DocTypeField) => field.locale || CultureResolver.currentCulture;

const localesOf = (field: DocTypeField) =>
  field.rankedLocales.length ? field.rankedLocales : [cultureOf(field)];

/** The words that fit the field's regular expression or mask. */
function locateByPattern(field: DocTypeField, ocrData: OcrPageData): LocatedValue[] {
  const parser = field.maskParser;
  if (!parser) return [];
  return new OcrWordIndex(ocrData.characters).words.flatMap(({ value, rectangle }) =>
    parser.parse(value) === undefined ? [] : [{ value, rawValue: value, rectangle }],
  );
}
