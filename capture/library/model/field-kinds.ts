/** What field definitions and field values have in common. */
import { enumOf, JsonObject } from "../base/json.ts";

/** A `Control` holds no captured value. */
export const IndexFieldType = enumOf("String", "Number", "DateTime", "Boolean", "Control");
export type IndexFieldType = keyof typeof IndexFieldType;

export const IndexFieldSubtype = enumOf(
  "Pattern",
  "RegularExpression",
  "Currency",
  "Integer",
  "Decimal",
  "Amount",
);
export type IndexFieldSubtype = keyof typeof IndexFieldSubtype;

export const ConfirmKind = enumOf("NeverConfirm", "ConfirmOnEmpty");
export type ConfirmKind = keyof typeof ConfirmKind;

export const BusinessEntityKind = enumOf(
  "RuoAddressBlock",
  "RuoCheckbox",
  "RuoCheckboxList",
  "RuoCheckboxSingle",
);
export type BusinessEntityKind = keyof typeof BusinessEntityKind;

export class FieldError extends JsonObject {
  /** Empty in an answer that stands for no error. */
  message = "";
  isOutOfRange = false;
  /** Only in errors that come from the service. */
  errorCode: string | null | undefined;

  constructor(json?: unknown) {
    super();
    this.fromJson(json);
    this.message ??= "";
  }
}

/** Zero and false are values; blanks aren't. */
export const isEmptyValue = (value: unknown): boolean =>
  value === null || value === undefined || (typeof value === "string" && value.trim() === "");
