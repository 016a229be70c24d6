import { FormControlLabel, Switch } from "@mui/material";
import type { FieldProps } from "./field-props.ts";

/** A truth value, which a word repeats. */
export function SwitchInput({
  value,
  onChange,
  error: _,
  "aria-label": label,
  ...input
}: FieldProps<boolean>) {
  return (
    <FormControlLabel
      sx={{ m: 0, gap: 2, minHeight: 32 }}
      label={value ? "True" : "False"}
      control={
        <Switch
          {...input}
          checked={value}
          slotProps={{ input: { "aria-label": label } }}
          onChange={({ target }) => onChange(target.checked)}
        />
      }
    />
  );
}
