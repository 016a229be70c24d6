import { InputAdornment, OutlinedInput } from "@mui/material";
import { type Ref, useId, useState } from "react";
import type { FieldProps } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";
import { useLines } from "./use-lines.ts";

export interface TextInputProps extends FieldProps<string> {
  type?: "text" | "password";
  inputRef?: Ref<HTMLInputElement>;
  placeholder?: string;
  readOnly?: boolean;
  disabled?: boolean;
  /** Shown inside the field, such as "EUR". */
  unit?: string;
  /** Names and ids of the service are set in the code font. */
  code?: boolean;
  /** Pasted lines stay lines. Otherwise they are joined, as a name needs it. */
  keepsLines?: boolean;
  /** Offered while the user types, who may also enter anything else. */
  suggestions?: readonly { val: string; label: string }[];
}

/**
 * A name that a dialog proposes gives way to what is typed, as if the field had been reached by Tab. Where the focus has
 * selected a part, such as a file's name without its extension, that stays.
 */
function selectText(input: HTMLInputElement | null): void {
  if (input && input.selectionStart === input.selectionEnd) input.select();
}

/** A field for text: one line, or as many as its text has. */
export function TextInput(props: TextInputProps) {
  const {
    onChange,
    unit,
    code,
    dense,
    keepsLines,
    suggestions,
    inputRef,
    "aria-label": label,
    ...input
  } = props;
  const listId = useId();
  const { hasLines, placeCaret, pasteLines } = useLines(props);
  // Like the focus itself, only when the field appears: later it would select what is being typed.
  const [proposes] = useState(input.autoFocus && !hasLines);
  return (
    <>
      <OutlinedInput
        {...input}
        // A field with lines would show a password.
        multiline={hasLines && input.type !== "password"}
        maxRows={8}
        inputRef={placeCaret ?? inputRef ?? (proposes ? selectText : undefined)}
        onPaste={keepsLines ? pasteLines : undefined}
        // Firefox would fill in the password that it has stored for the app, whatever the field is for.
        autoComplete={input.type === "password" ? "new-password" : undefined}
        fullWidth
        sx={fieldStyle({ dense, code, hasLines })}
        onChange={({ target }) => onChange(target.value)}
        inputProps={{ "aria-label": label, list: suggestions && listId }}
        endAdornment={unit && <InputAdornment position="end">{unit}</InputAdornment>}
      />
      {suggestions && (
        <datalist id={listId}>
          {suggestions.map(({ val, label }) => (
            <option key={val} value={val} label={label} />
          ))}
        </datalist>
      )}
    </>
  );
}
