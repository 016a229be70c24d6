import { styled } from "@mui/material";
import { type ReactNode, useId } from "react";
import { FieldNotes } from "./field-notes.tsx";
import { describedBy, type FieldProps, labelIdOf } from "./field-props.ts";

const Stack = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  gap: 4,
  minWidth: 0,
  "& > label, & > p": { ...theme.typography.caption, margin: 0, color: theme.vars.palette.soft },
  "& > p[role=alert]": { display: "flex", gap: 4, color: theme.vars.palette.failed },
  "& .required": { color: theme.vars.palette.failed },
}));

interface StackedFieldProps {
  label: string;
  required?: boolean;
  error?: string;
  hint?: string;
  /** Id of the field, if other elements refer to it. */
  id?: string;
  /** Renders the field, which must receive the given props. */
  children(field: Pick<FieldProps<never>, "id" | "error" | "aria-describedby">): ReactNode;
}

/** A field with its label on top, as dialogs have them. */
export function StackedField({ label, required, error, hint, id: given, children }: StackedFieldProps) {
  const own = useId();
  const id = given ?? own;
  return (
    <Stack>
      <label id={labelIdOf(id)} htmlFor={id}>
        {label}
        {required && (
          <span className="required" aria-hidden>
            {" *"}
          </span>
        )}
      </label>
      {children({
        id,
        error: error !== undefined,
        "aria-describedby": describedBy(id, (error ?? hint) !== undefined, required),
      })}
      <FieldNotes id={id} required={required} error={error} hint={hint} />
    </Stack>
  );
}
