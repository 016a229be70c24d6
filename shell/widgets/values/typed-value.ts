import { exactNumber, isRecord, parseExactJson, textOrJson } from "#base/json";
import { digitsOrText, numberProblem, withoutUnit } from "#base/number";
import { type DataType, dataTypeOf } from "./data-types.ts";

/** A named value whose type the user may choose. */
export interface TypedValue {
  name: string;
  /** Name of a data type. */
  type: string;
  value: unknown;
  /** What the field shows. */
  text: string;
  valid: boolean;
  displayName?: string;
}

type Content = Pick<TypedValue, "value" | "text" | "valid">;

function emptyContent({ control, isJson }: DataType): Content {
  if (control === "number") return { value: 0, text: "0", valid: true };
  if (control === "date") return { value: null, text: "", valid: true };
  if (control === "boolean") return { value: false, text: "", valid: true };
  return isJson ? { value: {}, text: "{}", valid: true } : { value: "", text: "", valid: true };
}

function readNumber(type: DataType, digits: string): Content {
  const valid = numberProblem(digits, type) === undefined;
  return { value: valid ? exactNumber(digits) : null, text: digits, valid };
}

function readJson(typed: string): Content {
  try {
    return { value: parseExactJson(typed), text: typed, valid: true };
  } catch {
    return { value: typed, text: typed, valid: false };
  }
}

/** What an input of a type becomes: texts are read, other values are taken as they are. A number comes as its digits. */
function readValue(type: DataType, input: unknown): Content {
  const { control, isJson } = type;
  const typed = String(input ?? "");
  if (control === "number") return readNumber(type, typed);
  if (control === "date") return { value: input || null, text: "", valid: true };
  if (control === "boolean") return { value: input === true || input === "true", text: "", valid: true };
  if (!isJson) return { value: input, text: typed, valid: true };
  return isRecord(input) || Array.isArray(input)
    ? { value: input, text: textOrJson(input), valid: true }
    : readJson(typed);
}

export const newTypedValue = (type: string): TypedValue => ({
  name: "",
  type,
  ...emptyContent(dataTypeOf(type)),
});

/** A typed number stays if the other type can hold it, such as an amount with cents. All else gives way to its empty value. */
function contentAs(type: DataType, { type: before, text }: TypedValue): Content {
  if (type.control !== "number") return emptyContent(type);
  const isNumber = dataTypeOf(before).control === "number";
  const kept = readNumber(type, isNumber ? text : digitsOrText(withoutUnit(text)));
  return kept.valid ? kept : emptyContent(type);
}

/** The list with one member of one value changed. */
export function updateTypedValue<Value extends TypedValue, Key extends keyof Value & string>(
  values: readonly Value[],
  position: number,
  key: Key,
  changed: Value[Key],
): Value[] {
  return values.map((entry, place) => {
    if (place !== position) return entry;
    if (key === "type") return { ...entry, type: changed, ...contentAs(dataTypeOf(String(changed)), entry) };
    if (key === "value") return { ...entry, ...readValue(dataTypeOf(entry.type), changed) };
    return { ...entry, [key]: changed };
  });
}
