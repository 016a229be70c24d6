import { type FocusEvent, useState } from "react";
import { dropGroups } from "#base/caret";
import { digitsOrText, writeDigits } from "#base/number";
import { TextInput, type TextInputProps } from "./text-input.tsx";
import { useTyped } from "./use-typed.ts";

export interface NumberInputProps extends Omit<TextInputProps, "type" | "suggestions"> {
  /** At least so many decimals show. */
  decimals?: number;
  /** A year or a port isn't an amount, and has no groups. */
  useGrouping?: boolean;
}

/**
 * A field for a number, typed as the user's region writes it. The value is its digits, such as "5120.5", or the typed
 * text if that is no number.
 */
export function NumberInput({ value, onChange, onBlur, decimals, useGrouping, ...input }: NumberInputProps) {
  const [typed, setTyped] = useTyped(value);
  const [hasFocus, setFocus] = useState(false);
  /** Taking a digit out of "5,120" would leave a group that isn't complete. */
  const handleFocus = ({ target }: FocusEvent<HTMLInputElement>) => {
    // React would write it later, and take away what is selected by then.
    const text = writeDigits(value, { decimals, useGrouping: false });
    dropGroups(target, text, () => setFocus(true));
  };
  return (
    <TextInput
      {...input}
      value={typed ?? writeDigits(value, { decimals, useGrouping: hasFocus ? false : useGrouping })}
      onFocus={handleFocus}
      onChange={(text) => {
        setTyped(text);
        onChange(digitsOrText(text));
      }}
      onBlur={() => {
        setTyped(undefined);
        setFocus(false);
        onBlur?.();
      }}
    />
  );
}
