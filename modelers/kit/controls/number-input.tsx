import { type ComponentProps, useState } from "react";
import { digitsOrText, writeDigits } from "#base/number";
import { TextInput } from "./text-input.tsx";

/**
 * A text input for a number, typed as the user's region writes it. Its value is the digits, such as "1250.5". Any other
 * text stays as it was typed, such as an expression.
 */
export function NumberInput({ value, onChange, ...input }: ComponentProps<typeof TextInput>) {
  const [typed, setTyped] = useState<string>();
  return (
    <TextInput
      {...input}
      value={typed ?? writeDigits(value, { useGrouping: false })}
      onChange={(text) => {
        setTyped(text);
        onChange(digitsOrText(text));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
