import type { ReactNode } from "react";
import { DialogFrame, type DialogWidth } from "./dialog-frame.tsx";
import type { DialogAction } from "./running-dialog.ts";

interface ConfirmationDialogProps {
  dialogOpen: boolean;
  onDialogClose(confirmed: boolean): void;
  /**
   * The work that a confirmation starts. `done` ends the button's busy state and closes the dialog as confirmed;
   * `done(false)` leaves it open, since the work failed. The signal aborts on "Cancel".
   */
  callbackFunction?(done: (succeeded?: boolean) => void, signal: AbortSignal): void;
  title?: string;
  /** The verb of the title. */
  buttonCaption?: string;
  inDisabled?: boolean;
  inMaxWidth?: DialogWidth;
  /** See `DialogFrame`. */
  danger?: boolean;
  undoable?: boolean;
  children: ReactNode;
}

/** Asks before something happens. */
export function ConfirmationDialog({
  dialogOpen,
  onDialogClose,
  callbackFunction,
  title = "Confirmation dialog",
  buttonCaption = "Confirm",
  inDisabled = false,
  inMaxWidth = "small",
  danger = false,
  undoable = false,
  children,
}: ConfirmationDialogProps) {
  const confirm: DialogAction = (dialog) => {
    if (!callbackFunction) return onDialogClose(true);
    const isDone = new Promise<boolean>((resolve) =>
      callbackFunction((succeeded = true) => resolve(succeeded), dialog.signal),
    );
    return dialog.closeIf(isDone);
  };
  return (
    <DialogFrame
      open={dialogOpen}
      title={title}
      width={inMaxWidth}
      onClose={onDialogClose}
      main={{ label: buttonCaption, run: confirm, disabled: inDisabled, danger, undoable }}
    >
      {children}
    </DialogFrame>
  );
}
