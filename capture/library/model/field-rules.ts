/** The rules by which a field's definition judges a value. */
import { readDecimal } from "#base/culture";
import { serviceInjector } from "../base/config.ts";
import { DateParser, fromOleDate, toOleDate } from "../base/date-parser.ts";
import { LanguageService } from "../base/language-service.ts";
import { maskToRegExp } from "../base/mask.ts";
import { NumberParser } from "../base/number-parser.ts";
import type { DocTypeField } from "./doc-type-field.ts";
import type { ControlType, FieldChoice } from "./field-control-info.ts";
import { FieldError, isEmptyValue } from "./field-kinds.ts";
import { ZurService } from "./zur-service.ts";

export interface ValueToValidate {
  value: unknown;
  /** These override the control's choices. */
  choices?: readonly FieldChoice[];
}

const choiceControls: readonly ControlType[] = ["ChoiceText", "ListBox", "CheckBox"];

export function validateField(field: DocTypeField, { value, choices }: ValueToValidate): FieldError | null {
  if (isEmptyValue(value)) return field.isRequired ? error("required") : null;
  const text = value instanceof Date ? DateParser.roundTrip.format(value) : String(value);
  if (choiceControls.includes(field.control.controlType))
    return checkChoice(text, choices?.length ? choices : field.control.choices);
  if (!field.allowQuestionMarks && text.includes("?")) return error("questionMarks");
  if (field.indexFieldType === "Number") return checkNumber(field, value);
  if (field.indexFieldType === "DateTime") return checkDate(field, text);
  return field.indexFieldType === "String" ? checkString(field, text) : null;
}

/** A control without choices takes any value. */
function checkChoice(text: string, choices: readonly FieldChoice[]): FieldError | null {
  return !choices.length || choices.some(({ value }) => String(value) === text) ? null : error("choice");
}

function checkNumber(field: DocTypeField, value: unknown): FieldError | null {
  const { indexFieldSubtype, viewFormat, locale } = field;
  const number =
    typeof value === "number" ? value : new NumberParser(viewFormat, false, locale).parse(`${value}`);
  if (number === undefined || !Number.isFinite(number)) {
    if (indexFieldSubtype !== "Currency") return error("number.format");
    return passesValueCheck(field, `${value}`) ? null : error("number.currency");
  }
  const rangeError = checkRange(number, field, ["number.minimum", "number.maximum", "range"]);
  const digitsError = checkDigits(field, number);
  if (digitsError) digitsError.isOutOfRange = rangeError !== null;
  return digitsError ?? rangeError;
}

function checkDigits(
  { indexFieldSubtype, digitsAfterDecimal }: DocTypeField,
  number: number,
): FieldError | null {
  if (indexFieldSubtype === "Integer") return Number.isInteger(number) ? null : error("number.format");
  const allowed = Number.parseInt(`${digitsAfterDecimal}`, 10);
  const tooMany = indexFieldSubtype === "Decimal" && (readDecimal(number)?.decimalPlaces() ?? 0) > allowed;
  return tooMany ? error("number.decimals", allowed) : null;
}

function checkString(field: DocTypeField, text: string): FieldError | null {
  const { indexFieldSubtype, inputMaskPattern: mask, includePlaceholders } = field;
  const rangeError = checkRange([...text].length, field, [
    "string.minimum",
    "string.maximum",
    "string.range",
  ]);
  if (rangeError) return rangeError;
  if (indexFieldSubtype === "Pattern" && mask && !maskToRegExp(mask, !includePlaceholders).test(text))
    return error("string.mask", mask);
  return indexFieldSubtype === "RegularExpression" && !passesValueCheck(field, text)
    ? error("string.regex")
    : null;
}

function checkDate(field: DocTypeField, text: string): FieldError | null {
  const date = DateParser.roundTrip.parse(text);
  if (!date) return error("date.format", DateParser.unifyFormat(field.viewFormat));
  const origin = field.checkDateFromNow ? toOleDate(new Date()) : 0;
  const bound = (days: number | null) => (days === null ? null : origin + days);
  return checkRange(
    toOleDate(date),
    { minValue: bound(field.minValue), maxValue: bound(field.maxValue) },
    ["date.minimum", "date.maximum", "range"],
    (days) => new DateParser(field.viewFormat, field.locale).format(fromOleDate(days)),
  );
}

function checkRange(
  measure: number,
  { minValue, maxValue }: Pick<DocTypeField, "minValue" | "maxValue">,
  [minKey, maxKey, rangeKey]: [string, string, string],
  format: (bound: number) => string = String,
): FieldError | null {
  if (measure >= (minValue ?? measure) && measure <= (maxValue ?? measure)) return null;
  const key = minValue === null ? maxKey : maxValue === null ? minKey : rangeKey;
  const bounds = [minValue, maxValue].filter((bound) => bound !== null).map((bound) => format(bound));
  return Object.assign(error(key, ...bounds), { isOutOfRange: true });
}

const passesValueCheck = (field: DocTypeField, text: string) =>
  serviceInjector.get(ZurService).check(field, text).ok;

const error = (key: string, ...args: unknown[]) =>
  new FieldError({ message: serviceInjector.get(LanguageService).get(`zrlib:validation.${key}`, ...args) });
