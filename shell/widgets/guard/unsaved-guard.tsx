import { type ReactNode, useContext, useEffect, useId } from "react";
import { ConfirmationDialog } from "../dialog/confirmation-dialog.tsx";
import { addEditor, cancelLeave, continueLeave, EditorGroupContext, useUnsavedWork } from "./unsaved-work.ts";

interface UnsavedGuardProps {
  hasChanges: boolean;
  onDiscard(): void;
  /** Says what would be lost. */
  children: ReactNode;
}

/** Put it into an editor: while there are changes, every way of leaving the screen asks first. */
export function UnsavedGuard({ hasChanges, onDiscard, children }: UnsavedGuardProps) {
  const id = useId();
  const group = useContext(EditorGroupContext);
  const isAsking = useUnsavedWork(({ pending }) => pending?.editorId === id);
  useEffect(() => (hasChanges ? addEditor(id, group) : undefined), [hasChanges, id, group]);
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
