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
  /** The most digits of a decimal number, and how many of them are decimals; 0 means no limit. */
  precision: number;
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

/** An attribute from a definition; null for those that the service keeps for itself. */
export function readAttribute(definition: unknown): Attribute | null {
  const record = readRecord(definition);
  const name = readText(record.name);
  if (name === "" || record.system === true || record.internal === true) return null;
  const type = readText(record.data_type);
  const size = readNumber(record.size) ?? 0;
  return {
    name,
    displayName: readText(record.display_name) || name,
    type,
    dataType: dataTypeOf(type),
    repeating: record.repeating === true,
    required: record.required === true,
    readOnly: record.read_only === true,
    currency: readText(record.currency_code),
    size,
    hasLines: type === "string" && size > shortText,
    precision: readNumber(record.precision) ?? 0,
    scale: readNumber(record.scale) ?? 0,
    defaultValue: record.default_value ?? null,
  };
}
