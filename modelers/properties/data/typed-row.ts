import { isIsoDate } from "#base/date";
import { isRecord, type JsonRecord, readRecord, readText } from "#base/json";
import type { EditorVariant } from "#modelers/frame";

type TypedRowRules = EditorVariant["typedRows"];

/** What differs between the lists of typed values: data objects and form properties. */
export interface TypedRowFormat {
  /** The names of a row's members. */
  readonly members: Readonly<Record<"id" | "name" | "type" | "value", string>>;
  /** The member that must not be blank. */
  readonly required: "id" | "name";
  readonly idPrefix: string;
  /** The flags of a new row. */
  readonly flags: Readonly<Record<string, boolean>>;
}

export const dataPropertyFormat: TypedRowFormat = {
  members: {
    id: "dataproperty_id",
    name: "dataproperty_name",
    type: "dataproperty_type",
    value: "dataproperty_value",
  },
  required: "name",
  idPrefix: "new_data_object_",
  flags: { dataproperty_istransient: false, dataproperty_encryptData: false, readable: true, writable: true },
};

export const formPropertyFormat: TypedRowFormat = {
  members: { id: "id", name: "name", type: "type", value: "value" },
  required: "id",
  idPrefix: "new_property_",
  flags: { readable: true, writable: true },
};

const typeLabels = new Map([
  ["bigDecimal", "decimal"],
  ["bigInteger", "big integer"],
]);

export const getTypeDisplayLabel = (type: string): string => typeLabels.get(type) ?? type;

/** Its id has the lowest number that isn't in use. */
export function newTypedRow(
  { members, idPrefix, flags }: TypedRowFormat,
  rows: readonly JsonRecord[],
  { resetsValue }: TypedRowRules,
): JsonRecord {
  const ids = new Set(rows.map((row) => row[members.id]));
  let number = 1;
  while (ids.has(`${idPrefix}${number}`)) number++;
  return {
    [members.id]: `${idPrefix}${number}`,
    [members.name]: "",
    [members.type]: "string",
    ...(resetsValue && { [members.value]: "" }),
    ...flags,
  };
}

/** In older models an enum value has only `value`, which then is its id and its name. */
export function readTypedRow(row: JsonRecord): JsonRecord {
  if (!Array.isArray(row.enumValues)) return row;
  const enumValues = row.enumValues.map((entry: unknown) =>
    isRecord(entry) && entry.value && !entry.id && !entry.name
      ? { ...entry, id: entry.value, name: entry.value }
      : entry,
  );
  return { ...row, enumValues };
}

export function typedRowError({ members, required }: TypedRowFormat, row: JsonRecord): string | undefined {
  if (readText(row[members[required]]).trim() === "") return `The ${required} is required.`;
  const lacksCurrency = row[members.type] === "currency" && !readText(readRecord(row[members.value]).type);
  return lacksCurrency ? "Choose a currency." : undefined;
}

/** Whether a default value is no date in one of the forms that services read. No instance could start with it. */
export function isUnreadableDate(type: string, value: unknown): boolean {
  const text = valueText(value).trim();
  const isDate = text === "" || isIsoDate(text) || /^\d\d-\d\d-\d{4} \d\d:\d\d$/.test(text);
  return (type === "date" || type === "datetime") && !isDate;
}

/** Replaces the members that belong to the old type. */
export function changeType(
  { members }: TypedRowFormat,
  row: JsonRecord,
  type: string,
  { resetsValue }: TypedRowRules,
): JsonRecord {
  const { datePattern, enumValues, ...others } = row;
  return {
    ...others,
    [members.type]: type,
    ...(resetsValue && { [members.value]: type === "currency" ? toCurrency(row[members.value]) : "" }),
    ...(type === "date" && { datePattern: "MM-dd-yyyy hh:mm" }),
    ...(type === "enum" && { enumValues: [1, 2].map((n) => ({ id: `value${n}`, name: `Value ${n}` })) }),
  };
}

/** `type` is the ISO 4217 code, or null while none is chosen. */
export const currencyValue = ({ type, amount }: JsonRecord) => ({
  type: readText(type).trim() || null,
  amount: amount || "",
});

const toCurrency = (value: unknown) =>
  isRecord(value) ? { ...currencyValue(value), type: readText(value.type).trim() } : currencyValue({});

/** Objects show as JSON. */
export function valueText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}
