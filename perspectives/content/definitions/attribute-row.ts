import { isoTime } from "#base/date";
import { isRecord, type JsonRecord, readJson, readList, readNumber, readRecord, readText } from "#base/json";
import { dataTypeOf } from "#shell/widgets";

/** An attribute of a type or trait, as the attribute editor holds it. */
export interface AttributeRow {
  /** "" until the service has stored it. */
  id: string;
  displayName: string;
  name: string;
  /** Name of the data type. */
  type: string;
  /** In the form of its data type; "" for none. A number that is being typed may be a text, such as "1.". */
  defaultValue: unknown;
  size: number | "";
  precision: number | "";
  scale: number | "";
  currency_code: string | null;
  repeating: boolean;
  required: boolean;
  unique: boolean;
  readOnly: boolean;
  searchable: boolean;
  sortable: boolean;
  validators: unknown[];
  /** The validators as they are typed. While this is no JSON list of objects, the row can't be stored. */
  validatorsText: string;
  /** Members of a stored attribute that the editor has no field for. They are sent back unchanged. */
  untouched: JsonRecord;
}

const defaultSize = 256;

export function readAttributeRow(value: unknown): AttributeRow {
  const attribute = readRecord(value);
  const validators = readList(attribute.validators);
  return {
    id: readText(attribute.id),
    displayName: readText(attribute.display_name),
    name: readText(attribute.name),
    type: readText(attribute.data_type),
    defaultValue: attribute.default_value ?? "",
    size: readNumber(attribute.size) ?? defaultSize,
    precision: readNumber(attribute.precision) ?? 0,
    scale: readNumber(attribute.scale) ?? 0,
    currency_code: readText(attribute.currency_code) || null,
    repeating: attribute.repeating === true,
    required: attribute.required === true,
    unique: attribute.unique === true,
    readOnly: attribute.read_only === true,
    searchable: attribute.searchable === true,
    sortable: attribute.sortable === true,
    validators,
    validatorsText: validators.length > 0 ? JSON.stringify(validators, null, 2) : "",
    untouched: { description: attribute.description, localizable: attribute.localizable },
  };
}

export const newAttributeRow = readAttributeRow({ data_type: "string", searchable: true, sortable: true });

/** The row after one of its fields was given a value as the field delivers it. */
export function changeAttributeRow(
  row: AttributeRow,
  field: keyof AttributeRow,
  value: unknown,
): AttributeRow {
  switch (field) {
    case "size":
    case "precision":
    case "scale":
      return { ...row, [field]: orEmpty(Number.parseInt(String(value), 10)) };
    case "type": {
      const cleared = {
        defaultValue: "",
        validators: [],
        validatorsText: "",
        size: 0,
        precision: 0,
        scale: 0,
        currency_code: null,
      };
      return { ...row, ...cleared, type: String(value) };
    }
    case "defaultValue":
      return { ...row, defaultValue: typedDefault(row.type, value) };
    case "validatorsText":
      return {
        ...row,
        validatorsText: String(value),
        validators: parseValidators(String(value)) ?? row.validators,
      };
    default:
      return { ...row, [field]: value };
  }
}

/** The attribute as the service takes it. */
export function attributeDefinition(row: AttributeRow): JsonRecord {
  const preset = sentDefault(row);
  return {
    ...row.untouched,
    name: row.name,
    display_name: row.displayName || row.name,
    data_type: row.type,
    repeating: row.repeating,
    required: row.required,
    unique: row.unique,
    read_only: row.readOnly,
    searchable: row.searchable,
    sortable: row.sortable,
    precision: row.precision || 0,
    scale: row.scale || 0,
    ...(row.currency_code && { currency_code: row.currency_code }),
    ...(preset !== "" && { default_value: preset }),
    ...(row.type === "string" && row.size && { size: row.size }),
    ...(row.validators.length > 0 && { validators: row.validators }),
  };
}

/** Why the typed validators can't be stored; undefined if they can. */
export const validatorsProblem = ({ validatorsText }: AttributeRow): string | undefined =>
  parseValidators(validatorsText) ? undefined : "Validators must be a JSON list of objects.";

function parseValidators(text: string): unknown[] | null {
  const list = readJson(text.trim() || "[]");
  return Array.isArray(list) && list.every(isRecord) ? list : null;
}

const orEmpty = (number: number): number | "" => (Number.isFinite(number) ? number : "");

/** Beginnings of numbers that would lose a character as a number: "-", "-0", "1." and "1.50". */
const unfinishedNumber = /^(-0?|-?\d+\.|-?\d*\.\d*0)$/;

/** Whole numbers of this length may not fit a JavaScript number, so they stay texts. */
const longInteger = /^-?\d{16,}$/;

function typedDefault(type: string, value: unknown): unknown {
  const { control, hasDecimal } = dataTypeOf(type);
  if (control === "boolean") return value === true || value === "true";
  if (control !== "number") return value;
  const text = String(value);
  if (hasDecimal) return unfinishedNumber.test(text) ? text : orEmpty(Number.parseFloat(text));
  return text === "-" || longInteger.test(text) ? text : orEmpty(Number.parseInt(text, 10));
}

/** "" for a default that isn't sent. False is one of these, unless it may be what the service has stored. */
function sentDefault({ id, type, defaultValue }: AttributeRow): unknown {
  if (defaultValue === false && id === "") return "";
  if (typeof defaultValue !== "string" || defaultValue === "") return defaultValue;
  const { control } = dataTypeOf(type);
  if (control === "date") return isoTime(defaultValue) || defaultValue;
  const isUnfinished = control === "number" && unfinishedNumber.test(defaultValue);
  return isUnfinished ? orEmpty(Number.parseFloat(defaultValue)) : defaultValue;
}
