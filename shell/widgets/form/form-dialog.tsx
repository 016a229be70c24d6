import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { DialogFrame, type DialogWidth } from "../dialog/dialog-frame.tsx";
import type { Form } from "./use-form.ts";

/** Stacked fields in equal columns. A child with the class "whole" takes a line by itself. */
export const FieldGrid = styled("div", { shouldForwardProp: (prop) => prop !== "columns" })<{
  columns: number;
}>(({ columns }) => ({
  display: "grid",
  gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
  alignItems: "start",
  gap: 12,
  "& > .whole": { gridColumn: "1 / -1" },
}));

const columnsByWidth = { small: 1, medium: 2, large: 3 };

interface FormDialogProps<Values extends object> {
  form: Form<Values>;
  title: string;
  /** Label of the main button. */
  verb: string;
  width?: DialogWidth;
  draggable?: boolean;
  /** Answers true when the values are stored, which closes the dialog. The signal aborts when it closes before. */
  onSave(values: Values, signal: AbortSignal): Promise<boolean>;
  onClose(): void;
  children: ReactNode;
}

/** A form in a dialog. It keeps its entries until they are stored, and asks before Esc discards them. */
export function FormDialog<Values extends object>(props: FormDialogProps<Values>) {
  const { form, title, verb, width = "medium", draggable, onSave, onClose, children } = props;
  const save = async (values: Values, signal: AbortSignal) => {
    const saved = await onSave(values, signal);
    if (saved) onClose();
    return saved;
  };
  return (
    <DialogFrame
      open
      title={title}
      width={width}
      draggable={draggable}
      hasEntries={form.changed.length > 0}
      onClose={onClose}
      main={{ label: verb, run: (signal) => form.submit((values) => save(values, signal)) }}
    >
      <FieldGrid columns={columnsByWidth[width]}>{children}</FieldGrid>
    </DialogFrame>
  );
}
