import { readNumber, readRecord, readText } from "#base/json";
import { type DataType, dataTypeOf } from "#shell/widgets";

/** An attribute of a type or a trait, as its fields are drawn and checked. */
export interface Attribute {
  name: string;
  displayName: string;
  /** Name of its data type, and how values of that type are edited. */
  type: string;
  dataType: DataType;
  /** The attribute holds a list of values. */
  repeating: boolean;
  required: boolean;
  readOnly: boolean;
  /** Code of the currency; "" for plain numbers. */
  currency: string;
  /** The most characters of a text; 0 means no limit. */
  size: number;
  /** Texts may have several lines. */
  hasLines: boolean;
  /** The most digits of a decimal number, and how many of them are decimals; without a precision there is no limit. */
  precision: number;
  /** At least so many decimals show. */
  scale: number;
  defaultValue: unknown;
}

/** What an object has besides its attributes, such as its name: a text. */
export const textAttribute = (
  name: string,
  displayName: string,
  details: Partial<Pick<Attribute, "required" | "hasLines" | "repeating">> = {},
): Attribute => ({
  name,
  displayName,
  type: "string",
  dataType: dataTypeOf("string"),
  repeating: false,
  required: false,
  readOnly: false,
  currency: "",
  size: 0,
  hasLines: false,
  precision: 0,
  scale: 0,
  defaultValue: null,
  ...details,
});

/** Longer texts get a multiline field. */
const shortText = 256;

/** How many decimals an amount has where nobody has said so: two in euros, none in yen. */
const decimalsOf = (code: string): number =>
  new Intl.NumberFormat(undefined, {
    style: "currency",
    currency: /^[A-Z]{3}$/.test(code) ? code : "EUR",
  }).resolvedOptions().maximumFractionDigits ?? 0;

/** An attribute from a definition; null for those that the service keeps for itself. */
export function readAttribute(definition: unknown): Attribute | null {
  const record = readRecord(definition);
  const name = readText(record.name);
  if (name === "" || record.system === true || record.internal === true) return null;
  const type = readText(record.data_type);
  const size = readNumber(record.size) ?? 0;
  const precision = readNumber(record.precision) ?? 0;
  const scale = readNumber(record.scale) ?? 0;
  const currency = readText(record.currency_code);
  return {
    name,
    displayName: readText(record.display_name) || name,
    type,
    dataType: dataTypeOf(type),
    repeating: record.repeating === true,
    required: record.required === true,
    readOnly: record.read_only === true,
    currency,
    size,
    hasLines: type === "string" && size > shortText,
    precision,
    scale: type === "currency" && precision === 0 ? scale || decimalsOf(currency) : scale,
    defaultValue: record.default_value ?? null,
  };
}
