import { InputAdornment, OutlinedInput } from "@mui/material";
import type { FieldProps } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";

interface TextInputProps extends FieldProps<string> {
  type?: "text" | "number" | "password";
  placeholder?: string;
  readOnly?: boolean;
  disabled?: boolean;
  /** Shown inside the field, such as "EUR". */
  unit?: string;
  /** Names and ids of the service are set in the code font. */
  code?: boolean;
}

/** A field for text. */
export function TextInput({ onChange, unit, code, dense, "aria-label": label, ...input }: TextInputProps) {
  return (
    <OutlinedInput
      {...input}
      fullWidth
      sx={fieldStyle({ dense, code })}
      onChange={({ target }) => onChange(target.value)}
      inputProps={{ "aria-label": label }}
      endAdornment={unit && <InputAdornment position="end">{unit}</InputAdornment>}
    />
  );
}
