import { type JsonRecord, readRecord } from "#base/json";
import { serviceInjector } from "../base/config.ts";
import { DateParser } from "../base/date-parser.ts";
import { assignFromJson, copyToJson, JsonObject, type JsonTarget, withoutNulls } from "../base/json.ts";
import { MaskParser } from "../base/mask.ts";
import { NumberParser } from "../base/number-parser.ts";
import { FieldControlInfo } from "./field-control-info.ts";
import {
  ConfirmKind,
  type FieldError,
  IndexFieldSubtype,
  IndexFieldType,
  isEmptyValue,
} from "./field-kinds.ts";
import { type ValueToValidate, validateField } from "./field-rules.ts";
import { ZurService } from "./zur-service.ts";

/** The definition of one field of a document type. It parses and validates the field's values. */
export class DocTypeField extends JsonObject {
  static readonly isEmpty = isEmptyValue;

  name = "";
  /** The field is a column of a table. */
  isArray = false;
  indexFieldType: IndexFieldType = IndexFieldType.String;
  indexFieldSubtype: IndexFieldSubtype = IndexFieldSubtype.Pattern;
  sectionName = "";
  indexLevel = 1;
  confirmKind: ConfirmKind = ConfirmKind.NeverConfirm;
  isReadOnly = true;
  isRequired = true;
  /** The bounds of a number, of a text's length, or of a date as OLE Automation dates. */
  minValue: number | null = null;
  maxValue: number | null = null;
  restrictionMask = "";
  inputMaskPattern = "";
  /** A value holds the mask's literal characters. */
  includePlaceholders = false;
  validationExpression = "";
  formattingExpression = "";
  viewFormat = "";
  /** The bounds of a date are days from now. */
  checkDateFromNow = false;
  isPopulationTrigger = false;
  optionsPopulatedBy: string[] = [];
  isCalculationTarget = false;
  /** A merge that keeps filled values keeps this field's. */
  extractFirstValue = false;
  control = new FieldControlInfo();
  digitsAfterDecimal: string | number = "Any";
  rankedLocales: string[] = [];
  allowQuestionMarks = false;
  highlightSuggestions = true;
  internalId = "";
  locale = "";

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  /** For a text field with a mask or a regular expression. */
  get maskParser(): MaskParser | undefined {
    if (this.indexFieldType !== "String") return undefined;
    if (this.indexFieldSubtype === "Pattern" && this.inputMaskPattern)
      return new MaskParser(this.inputMaskPattern, this.includePlaceholders);
    if (this.indexFieldSubtype === "RegularExpression" && this.validationExpression)
      return new MaskParser(this.validationExpression, this.formattingExpression);
    return undefined;
  }

  /**
   * The typed value, or `value` itself when it can't be parsed. Numbers and dates are parsed only with a
   * `viewFormat` or when `lenient`; a date comes as round-trip text, and as a `Date` when `lenient`.
   */
  parseValue(value: unknown, lenient = false): unknown {
    if (value === null || value === undefined) return null;
    const text = String(value);
    if (this.indexFieldType === "Boolean")
      return lenient && text !== "true" && text !== "false" ? value : text === "true";
    if (this.indexFieldType === "String") return this.#parseString(text) ?? value;
    if (!this.viewFormat && !lenient) return value;
    if (this.indexFieldType === "Number")
      return typeof value === "number" ? value : (this.#parseNumber(text) ?? value);
    if (this.indexFieldType !== "DateTime") return value;
    const date = value instanceof Date ? value : new DateParser(this.viewFormat, this.locale).parse(text);
    return date && !lenient ? DateParser.roundTrip.format(date) : (date ?? value);
  }

  /** The first rule that the row's value breaks; null when it is valid. */
  validateValue(row: ValueToValidate): FieldError | null {
    return validateField(this, row);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return {
      ...copyToJson(this, {}, target, undefined, ["control"]),
      uiControlInfo: this.control.toJson(target),
    };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    assignFromJson(withoutNulls(source), this, target, undefined, ["control"]);
    this.minValue = readBound(source.minValue);
    this.maxValue = readBound(source.maxValue);
    this.control = new FieldControlInfo(source.uiControlInfo);
    return this;
  }

  #parseString(text: string): string | undefined {
    if (this.indexFieldSubtype === "Currency") return serviceInjector.get(ZurService).normalize(this, text);
    return this.maskParser?.parse(text);
  }

  /** An amount of money may come with its currency: "$ 1,200.00". */
  #parseNumber(text: string): number | string | undefined {
    const number = new NumberParser(this.viewFormat, false, this.locale).parseExactly(text);
    if (number !== undefined || !["Amount", "Currency"].includes(this.indexFieldSubtype)) return number;
    const amount = serviceInjector.get(ZurService).normalize(this, text);
    return amount ? Number(amount) : undefined;
  }
}

function readBound(value: unknown): number | null {
  return isEmptyValue(value) || Number.isNaN(Number(value)) ? null : Number(value);
}
