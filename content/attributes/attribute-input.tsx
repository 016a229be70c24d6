/*
 * Picks the field that suits an attribute: a plain read-only text, an input for one value, or one
 * of two inputs for lists.
 */
import { type FieldProps, TextInput } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import { ChipsInput } from "./chips-input.tsx";
import { type FieldValue, fieldText, isList } from "./field-value.ts";
import { SingleInput } from "./single-input.tsx";
import { StackedInput } from "./stacked-input.tsx";

interface AttributeInputProps {
  attribute: Attribute;
  field: FieldProps<FieldValue>;
  readOnly: boolean;
}

/** The field of an attribute, for one value or a list of them. */
export function AttributeInput({ attribute, field, readOnly }: AttributeInputProps) {
  const { value, ...rest } = field;
  if (readOnly) {
    // Comes before the check for lists, so a read-only list is shown as one text too.
    return <TextInput {...rest} readOnly value={fieldText(attribute, value)} unit={attribute.currency} />;
  }
  // The value itself decides, not attribute.repeating, which also narrows its type for the inputs.
  if (!isList(value)) return <SingleInput attribute={attribute} field={{ ...rest, value }} />;
  const { control } = attribute.dataType;
  // Chips are made from typed text, so dates and booleans get the other input.
  const ListInput = control === "date" || control === "boolean" ? StackedInput : ChipsInput;
  return <ListInput attribute={attribute} field={{ ...rest, value }} />;
}
