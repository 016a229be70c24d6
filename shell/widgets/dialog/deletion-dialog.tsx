import type { ReactNode } from "react";
import { DialogFrame } from "./dialog-frame.tsx";
import type { DialogAction } from "./running-dialog.ts";

interface DeletionDialogProps {
  title: string;
  verb?: string;
  disabled?: boolean;
  onDelete: DialogAction;
  onClose(): void;
  /** The question, and what is deleted along with it. */
  children: ReactNode;
}

/** Asks before something is deleted. */
export const DeletionDialog = ({
  title,
  verb = "Delete",
  disabled,
  onDelete,
  onClose,
  children,
}: DeletionDialogProps) => (
  <DialogFrame
    open
    title={title}
    width="small"
    onClose={onClose}
    main={{ label: verb, run: onDelete, disabled, danger: true }}
  >
    {children}
  </DialogFrame>
);
