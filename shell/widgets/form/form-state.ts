import { isSameJson } from "#base/json";

export interface FormField<Value, Values> {
  label: string;
  /** Marks the label. */
  required?: boolean;
  /** The validation message for a value; undefined if it is valid. */
  check?(value: Value, values: Values): string | undefined;
}

/** The fields of a form by the names of their values, in the order in which they show. */
export type FormFields<Values> = { [Name in keyof Values]?: FormField<Values[Name], Values> };

export type NameOf<Values> = keyof Values & string;

/** Lists are compared by their lengths first: to write out attached files at each key would hold up the typing. */
const isSameValue = (a: unknown, b: unknown): boolean =>
  !(Array.isArray(a) && Array.isArray(b) && a.length !== b.length) && isSameJson(a, b);

/** The fields whose value differs from the stored one. */
export const changedNames = <Values extends object>(original: Values, values: Values): NameOf<Values>[] =>
  (Object.keys(values) as NameOf<Values>[]).filter((name) => !isSameValue(original[name], values[name]));

/** The validation messages by field. */
export function findErrors<Values extends object>(
  fields: FormFields<Values>,
  values: Values,
): Map<NameOf<Values>, string> {
  const errors = new Map<NameOf<Values>, string>();
  for (const name of Object.keys(fields) as NameOf<Values>[]) {
    const error = fields[name]?.check?.(values[name], values);
    if (error) errors.set(name, error);
  }
  return errors;
}

/** A stored value as the hint beside its changed field says it. */
export function originalText(value: unknown): string {
  if (value === undefined || value === null || value === "" || (Array.isArray(value) && value.length === 0)) {
    return "empty";
  }
  if (typeof value === "boolean") return value ? "True" : "False";
  const isPlain = Array.isArray(value)
    ? value.every((entry) => typeof entry !== "object")
    : typeof value !== "object";
  return isPlain ? String(value) : JSON.stringify(value);
}

/** A text field that must be filled in. */
export const requiredText = (label: string, message = `Enter a ${label.toLowerCase()}.`) => ({
  label,
  required: true,
  check: (text: string) => (text.trim() === "" ? message : undefined),
});

/** A text field for an http or https address. */
export const webAddress = (label: string, required = false) => ({
  label,
  required,
  check: (text: string) =>
    (text === "" && !required) || (/^\s*https?:\/\//.test(text) && URL.canParse(text))
      ? undefined
      : "Enter an address that starts with http:// or https://.",
});
