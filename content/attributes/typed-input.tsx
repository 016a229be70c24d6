import { useState } from "react";
import { type FieldProps, TextInput } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import { singleText } from "./field-value.ts";
import { readTyped } from "./typed-text.ts";

interface TypedInputProps {
  attribute: Attribute;
  field: FieldProps<string>;
}

/** A field for text or a number. Without the focus a number is formatted: "5,120.00". */
export function TypedInput({ attribute, field }: TypedInputProps) {
  const { value, onChange, onBlur, ...rest } = field;
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextInput
      {...rest}
      code={attribute.type === "id"}
      unit={attribute.currency}
      value={typed ?? singleText(attribute, value)}
      onChange={(text) => {
        setTyped(text);
        onChange(readTyped(attribute, text));
      }}
      onBlur={() => {
        setTyped(null);
        onBlur?.();
      }}
    />
  );
}
