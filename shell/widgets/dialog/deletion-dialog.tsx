import type { ReactNode } from "react";
import { ConfirmationDialog } from "./confirmation-dialog.tsx";

interface DeletionDialogProps {
  title: string;
  verb?: string;
  disabled?: boolean;
  /** Answers true when it is deleted. Otherwise the dialog stays open. The signal aborts when the dialog closes before. */
  onDelete(signal: AbortSignal): Promise<boolean>;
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
  <ConfirmationDialog
    dialogOpen
    danger
    title={title}
    buttonCaption={verb}
    inDisabled={disabled}
    callbackFunction={(done, signal) => onDelete(signal).then(done)}
    onDialogClose={onClose}
  >
    {children}
  </ConfirmationDialog>
);
