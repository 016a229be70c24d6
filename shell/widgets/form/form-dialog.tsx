import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { DialogFrame, type DialogWidth } from "../dialog/dialog-frame.tsx";
import type { Ending, RunningDialog } from "../dialog/running-dialog.ts";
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

/** Saves a form by a dialog's action. While it has errors, it isn't saved and the dialog stays open. */
export async function submitInDialog<Values extends object>(
  form: Pick<Form<Values>, "submit">,
  dialog: RunningDialog,
  save: (values: Values, dialog: RunningDialog) => Promise<Ending>,
): Promise<Ending> {
  let ending = dialog.stay();
  await form.submit(async (values) => {
    ending = await save(values, dialog);
    return ending.isDone;
  });
  return ending;
}

interface FormDialogProps<Values extends object> {
  form: Form<Values>;
  title: string;
  /** Label of the main button. */
  verb: string;
  width?: DialogWidth;
  draggable?: boolean;
  onSave(values: Values, dialog: RunningDialog): Promise<Ending>;
  onClose(): void;
  children: ReactNode;
}

/** A form in a dialog. It keeps its entries until they are stored, and asks before Esc discards them. */
export function FormDialog<Values extends object>(props: FormDialogProps<Values>) {
  const { form, title, verb, width = "medium", draggable, onSave, onClose, children } = props;
  return (
    <DialogFrame
      open
      title={title}
      width={width}
      draggable={draggable}
      hasEntries={form.changed.length > 0}
      onClose={onClose}
      main={{ label: verb, run: (dialog) => submitInDialog(form, dialog, onSave) }}
    >
      <FieldGrid columns={columnsByWidth[width]}>{children}</FieldGrid>
    </DialogFrame>
  );
}
