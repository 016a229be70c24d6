import { useEffect, useEffectEvent, useRef } from "react";
import { editNumber, numberEvents } from "#base/caret";
import { digitsOrText, withoutUnit, writeDigits } from "#base/number";
import { TextInput, type TextInputProps } from "./text-input.tsx";
import { useTyped } from "./use-typed.ts";

export interface NumberInputProps extends Omit<TextInputProps, "type" | "suggestions" | "inputRef"> {
  /** At least so many decimals show. */
  decimals?: number;
  /** A year or a port isn't an amount, and has no groups. */
  useGrouping?: boolean;
  /** Why the value can't be taken. Its form isn't submitted until it can. */
  problem?: string;
}

/**
 * A field for a number, typed as the user's region writes it. The value is its digits, such as "5120.5", or the typed
 * text if that is no number.
 */
export function NumberInput({
  value,
  onChange,
  onBlur,
  decimals,
  useGrouping,
  problem,
  ...input
}: NumberInputProps) {
  const [typed, setTyped] = useTyped(value);
  const field = useRef<HTMLInputElement>(null);
  const edit = useEffectEvent((event: Event) => {
    const text = typed === undefined ? writeDigits(value, { decimals, useGrouping: false }) : undefined;
    if (editNumber(event, text)) setTyped(text);
  });
  // React has no event of its own for all edits.
  useEffect(() => {
    const abort = new AbortController();
    for (const type of numberEvents) field.current?.addEventListener(type, edit, abort);
    return () => abort.abort();
  }, []);
  useEffect(() => field.current?.setCustomValidity(problem ?? ""), [problem]);
  return (
    <TextInput
      {...input}
      inputRef={field}
      value={typed ?? writeDigits(value, { decimals, useGrouping })}
      onChange={(text) => {
        setTyped(text);
        // An amount that was copied from a list, the details or a spreadsheet has its currency.
        onChange(digitsOrText(withoutUnit(text, input.unit || undefined)));
      }}
      onBlur={() => {
        setTyped(undefined);
        onBlur?.();
      }}
    />
  );
}
