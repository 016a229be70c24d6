import { Checkbox, FormControlLabel } from "@mui/material";

interface CheckInputProps {
  label: string;
  value: boolean;
  onChange(value: boolean): void;
}

/** A check box with its label at the right. */
export const CheckInput = ({ label, value, onChange }: CheckInputProps) => (
  <FormControlLabel
    label={label}
    control={<Checkbox checked={value} onChange={(_, checked) => onChange(checked)} />}
  />
);
