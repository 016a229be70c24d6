import { MenuItem, Select } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { type FieldProps, labelIdOf } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";

interface ChoiceProps extends FieldProps<string> {
  choices: readonly { val: string; label: string }[];
  disabled?: boolean;
}

/** One of a few fixed values. */
export function Choice({ choices, onChange, dense, "aria-label": label, ...select }: ChoiceProps) {
  return (
    <Select
      {...select}
      // A label element can't name the div that the control renders.
      labelId={label === undefined && select.id ? labelIdOf(select.id) : undefined}
      fullWidth
      displayEmpty
      sx={fieldStyle({ dense })}
      onChange={({ target }) => onChange(target.value)}
      IconComponent={(props) => <CaretDownIcon {...props} size={14} style={{ top: "calc(50% - 7px)" }} />}
      slotProps={{ input: { "aria-label": label } }}
    >
      {choices.map(({ val, label: text }) => (
        <MenuItem key={val} value={val}>
          {text}
        </MenuItem>
      ))}
    </Select>
  );
}
