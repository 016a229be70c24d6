import { FormControlLabel, Switch } from "@mui/material";
import { tokens } from "#shell/theme";
import type { FieldProps } from "./field-props.ts";

const { control, controlInForm } = tokens.height;

/** A switch with the label "True" or "False". */
export function SwitchInput({
  value,
  onChange,
  dense,
  error: _,
  "aria-label": label,
  ...input
}: FieldProps<boolean>) {
  return (
    <FormControlLabel
      sx={{ m: 0, gap: 2, minHeight: dense ? control : controlInForm }}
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
