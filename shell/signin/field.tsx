import { OutlinedInput, type OutlinedInputProps, styled } from "@mui/material";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { type ReactNode, useId } from "react";
import { tokens } from "#shell/theme";

const Stack = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  gap: 4,
  minWidth: 0,
  "& > label, & > .label": { ...theme.typography.caption, color: theme.vars.palette.soft },
  "& .MuiInputBase-adornedEnd": { paddingRight: 6 },
  "& .required": { color: theme.vars.palette.failed },
  "& .error": {
    display: "flex",
    alignItems: "center",
    gap: 6,
    ...theme.typography.caption,
    color: theme.vars.palette.failed,
  },
}));

interface FieldProps extends Omit<OutlinedInputProps, "value" | "onChange" | "error" | "label"> {
  label: string;
  value: string;
  onChange(value: string): void;
  /** IDs, addresses and secrets, which stand in the code font. */
  code?: boolean;
  /** What is wrong with the value, and how to put it right. */
  error?: string;
  /** Stands below the field, such as a menu that belongs to it. */
  children?: ReactNode;
}

/** A text field with its label on top. */
export function Field({
  label,
  value,
  onChange,
  code = false,
  error,
  required,
  children,
  ...input
}: FieldProps) {
  const id = useId();
  return (
    <Stack>
      <label htmlFor={id}>
        {label}
        {required && (
          <span className="required" aria-hidden>
            {" *"}
          </span>
        )}
      </label>
      <OutlinedInput
        {...input}
        id={id}
        value={value}
        required={required}
        error={error !== undefined}
        onChange={({ target }) => onChange(target.value)}
        sx={
          code ? { "& input": { fontFamily: tokens.font.code, fontSize: tokens.type.code.size } } : undefined
        }
        aria-describedby={error && `${id}-error`}
      />
      {error && (
        <span className="error" id={`${id}-error`}>
          <WarningCircleIcon size={14} />
          {error}
        </span>
      )}
      {children}
    </Stack>
  );
}

/** The same place for a control that is no text field. */
export function LabelledControl({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Stack>
      <span className="label">{label}</span>
      {children}
    </Stack>
  );
}
