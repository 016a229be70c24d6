import { InputAdornment, OutlinedInput, type OutlinedInputProps } from "@mui/material";
import type { FieldProps } from "./field-props.ts";

type Own = FieldProps<string> &
  Pick<OutlinedInputProps, "type" | "placeholder" | "sx" | "autoFocus" | "multiline">;

interface TextInputProps extends Own {
  /** Stands inside the field, such as "EUR". */
  unit?: string;
  /** Names and ids of the service are set in the code font. */
  code?: boolean;
  readOnly?: boolean;
}

/** A field for text. */
export function TextInput({ onChange, unit, code, "aria-label": label, ...input }: TextInputProps) {
  return (
    <OutlinedInput
      {...input}
      fullWidth
      onChange={({ target }) => onChange(target.value)}
      inputProps={{ "aria-label": label, className: code ? "code" : undefined }}
      endAdornment={unit && <InputAdornment position="end">{unit}</InputAdornment>}
    />
  );
}
