import { OutlinedInput } from "@mui/material";
import type { FieldProps } from "./field-props.ts";

/** A text of several lines. The field grows with it. */
export function LinesInput({
  onChange,
  dense: _,
  "aria-label": label,
  ...input
}: FieldProps<string> & { minRows?: number }) {
  return (
    <OutlinedInput
      {...input}
      multiline
      fullWidth
      maxRows={8}
      inputProps={{ "aria-label": label }}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
