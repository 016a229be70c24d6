import type { ReactNode } from "react";
import { DialogFrame, type DialogWidth } from "./dialog-frame.tsx";

interface ConfirmationDialogProps {
  dialogOpen: boolean;
  onDialogClose(confirmed: boolean): void;
  /**
   * The work that a confirmation starts. `done` ends the button's busy state and closes the dialog as confirmed;
   * `done(false)` leaves it open, since the work failed. The signal aborts when the dialog closes before.
   */
  callbackFunction?(done: (succeeded?: boolean) => void, signal: AbortSignal): void;
  title?: string;
  /** The verb of the title. */
  buttonCaption?: string;
  inDisabled?: boolean;
  inMaxWidth?: DialogWidth;
  /** See `DialogFrame`. */
  danger?: boolean;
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
  children,
}: ConfirmationDialogProps) {
  const confirm = async (signal: AbortSignal) => {
    const succeeded = callbackFunction
      ? await new Promise<boolean>((resolve) =>
          callbackFunction((success = true) => resolve(success), signal),
        )
      : true;
    if (succeeded) onDialogClose(true);
  };
  return (
    <DialogFrame
      open={dialogOpen}
      title={title}
      width={inMaxWidth}
      onClose={() => onDialogClose(false)}
      main={{ label: buttonCaption, run: confirm, disabled: inDisabled, danger }}
    >
      {children}
    </DialogFrame>
  );
}
