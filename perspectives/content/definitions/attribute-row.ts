import { isoTime } from "#base/date";
import { isRecord, type JsonRecord, readJson, readList, readNumber, readRecord, readText } from "#base/json";
import { numberProblem } from "#base/number";
import { dataTypeOf } from "#shell/widgets";

/** An attribute of a type or trait, as the attribute editor holds it. */
export interface AttributeRow {
  /** "" until the service has stored it. */
  id: string;
  displayName: string;
  name: string;
  /** Name of the data type. */
  type: string;
  /** In the form of its data type; "" for none. A number that was typed is its digits. */
  defaultValue: unknown;
  /** Digits. */
  size: string;
  precision: string;
  scale: string;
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
    size: String(readNumber(attribute.size) ?? defaultSize),
    precision: String(readNumber(attribute.precision) ?? 0),
    scale: String(readNumber(attribute.scale) ?? 0),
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
    case "type": {
      const cleared = {
        defaultValue: "",
        validators: [],
        validatorsText: "",
        size: "0",
        precision: "0",
        scale: "0",
        currency_code: null,
      };
      return { ...row, ...cleared, type: String(value) };
    }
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
    precision: Number(row.precision),
    scale: Number(row.scale),
    ...(row.currency_code && { currency_code: row.currency_code }),
    ...(preset !== "" && { default_value: preset }),
    ...(row.type === "string" && Number(row.size) > 0 && { size: Number(row.size) }),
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

const numberFields = ["defaultValue", "size", "precision", "scale"] as const;

/** Why what was typed into a field isn't the number that it takes; undefined if it is. */
export function entryProblem(row: AttributeRow, field: (typeof numberFields)[number]): string | undefined {
  const entry = row[field];
  const type = dataTypeOf(field === "defaultValue" ? row.type : "integer");
  if (typeof entry !== "string" || entry === "" || type.control !== "number") return undefined;
  return numberProblem(entry, type);
}

/** Why the row can't be stored; undefined if it can. */
export const attributeProblem = (row: AttributeRow): string | undefined =>
  numberFields.map((field) => entryProblem(row, field)).find(Boolean) ?? validatorsProblem(row);

/** "" for a default that isn't sent. False is one of these, unless it may be what the service has stored. */
function sentDefault({ id, type, defaultValue }: AttributeRow): unknown {
  if (defaultValue === false && id === "") return "";
  if (typeof defaultValue !== "string" || defaultValue === "") return defaultValue;
  const { control } = dataTypeOf(type);
  if (control === "date") return isoTime(defaultValue) || defaultValue;
  // Digits that a JavaScript number can't hold travel as text.
  const number = Number(defaultValue);
  return control === "number" && String(number) === defaultValue ? number : defaultValue;
}
