import { type ReactNode, useEffect, useId } from "react";
import { ConfirmationDialog } from "../dialog/confirmation-dialog.tsx";
import { addEditor, cancelLeave, continueLeave, useUnsavedWork } from "./unsaved-work.ts";

interface UnsavedGuardProps {
  hasChanges: boolean;
  onDiscard(): void;
  /** Says what would be lost. */
  children: ReactNode;
}

/**
 * Put it into an editor: while there are changes, every way of leaving the screen asks first.
 * @public
 */
export function UnsavedGuard({ hasChanges, onDiscard, children }: UnsavedGuardProps) {
  const id = useId();
  const isAsking = useUnsavedWork(({ editors, pending }) => pending !== null && editors[0] === id);
  useEffect(() => (hasChanges ? addEditor(id) : undefined), [hasChanges, id]);
  const answer = (discard: boolean) => {
    if (!discard) return cancelLeave();
    onDiscard();
    continueLeave(id);
  };
  return (
    <ConfirmationDialog
      danger
      dialogOpen={isAsking}
      onDialogClose={answer}
      title="Discard changes"
      buttonCaption="Discard"
    >
      {children}
    </ConfirmationDialog>
  );
}
