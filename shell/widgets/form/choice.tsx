import { MenuItem, Select, type SxProps, type Theme } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";

interface ChoiceProps {
  label: string;
  value: string;
  choices: readonly { val: string; label: string }[];
  onChange(value: string): void;
  sx?: SxProps<Theme>;
}

/** One of a few fixed values. */
export function Choice({ label, value, choices, onChange, sx }: ChoiceProps) {
  return (
    <Select
      value={value}
      onChange={({ target }) => onChange(target.value)}
      IconComponent={(props) => <CaretDownIcon {...props} size={14} style={{ top: "calc(50% - 7px)" }} />}
      slotProps={{ input: { "aria-label": label } }}
      sx={sx}
    >
      {choices.map(({ val, label: text }) => (
        <MenuItem key={val} value={val}>
          {text}
        </MenuItem>
      ))}
    </Select>
  );
}
