/*
 * Chooses an input by the control that the data type table gives for the entry's type, and passes
 * on what the user enters through onChange without interpreting it.
 */
import { DateField } from "../form/date-field.tsx";
import { NumberInput } from "../form/number-input.tsx";
import { SwitchInput } from "../form/switch-input.tsx";
import { TextInput } from "../form/text-input.tsx";
import { dataTypeOf } from "./data-types.ts";
import type { TypedValue } from "./typed-value.ts";

interface TypedValueFieldProps {
  entry: TypedValue;
  error: boolean;
  onChange(value: unknown): void;
}

/** The field that fits the type of a value. */
export function TypedValueField({ entry, error, onChange }: TypedValueFieldProps) {
  const { control, withTime, isJson } = dataTypeOf(entry.type);
  // An empty display name or name is skipped too, so a new entry still gets a usable label.
  const label = `Value of ${entry.displayName || entry.name || "the new entry"}`;
  if (control === "boolean") {
    return <SwitchInput value={entry.value === true} onChange={onChange} dense aria-label={label} />;
  }
  const field = { onChange, dense: true, error, "aria-label": label };
  if (control === "date") {
    // Several types have a time, but only "date" is treated as a UTC day; "datetime" and
    // "localdate" are not.
    const utcDay = entry.type === "date";
    return <DateField {...field} withTime={withTime} utcDay={utcDay} value={String(entry.value ?? "")} />;
  }
  // Shows the text, not the value: for an integer typed as "12abc" the value is null, and the
  // typing would vanish.
  if (control === "number") return <NumberInput {...field} value={entry.text} />;
  return <TextInput {...field} keepsLines code={isJson} value={entry.text} />;
}
