import { OutlinedInput, type OutlinedInputProps } from "@mui/material";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";
import { StackedField } from "#shell/widgets";

interface FieldProps extends Omit<OutlinedInputProps, "value" | "onChange" | "error" | "label"> {
  label: string;
  value: string;
  onChange(value: string): void;
  /** Uses the code font, for IDs, addresses and secrets. */
  code?: boolean;
  /** What is wrong with the value, and how to put it right. */
  error?: string;
  /** Rendered below the field, such as its menu. */
  children?: ReactNode;
}

const codeStyle = { fontFamily: tokens.font.code, fontSize: tokens.type.code.size };

/** A text field with its label on top. */
export function Field({ label, onChange, code = false, error, required, children, ...input }: FieldProps) {
  return (
    <StackedField label={label} required={required} error={error}>
      {(field) => (
        <>
          <OutlinedInput
            {...input}
            {...field}
            required={required}
            onChange={({ target }) => onChange(target.value)}
            sx={{ "&.MuiInputBase-adornedEnd": { pr: "6px" }, "& input": code ? codeStyle : {} }}
          />
          {children}
        </>
      )}
    </StackedField>
  );
}
