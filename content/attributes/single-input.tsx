import { DateField, type FieldProps, LinesInput, NumberInput, SwitchInput, TextInput } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import type { SingleValue } from "./field-value.ts";
import { PersonInput } from "./person-input.tsx";

interface SingleInputProps {
  attribute: Attribute;
  field: FieldProps<SingleValue>;
}

/** The field for one value that fits its data type. */
export function SingleInput({ attribute, field }: SingleInputProps) {
  const { control, withTime, isJson } = attribute.dataType;
  if (control === "boolean") return <SwitchInput {...field} value={field.value === true} />;
  const text = { ...field, value: typeof field.value === "string" ? field.value : "" };
  if (control === "date") return <DateField {...text} withTime={withTime} />;
  if (isJson) return <PersonInput attribute={attribute} field={text} />;
  if (attribute.hasLines) return <LinesInput {...text} />;
  const { type, currency, scale } = attribute;
  return control === "number" ? (
    <NumberInput {...text} unit={currency} decimals={scale} />
  ) : (
    <TextInput {...text} code={type === "id"} unit={currency} />
  );
}
