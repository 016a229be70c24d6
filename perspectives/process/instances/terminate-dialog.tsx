import { Typography } from "@mui/material";
import { processFamily, type ServiceFamily } from "#perspectives/process/services";
import { ConfirmationDialog, focusListIfLost } from "#shell/widgets";

interface TerminateDialogProps {
  instance: { id: string; name: string };
  family?: ServiceFamily;
  /** False leaves the dialog open. */
  onTerminate(): Promise<boolean>;
  onClose(): void;
}

/** Asks before an instance is ended. */
export const TerminateDialog = ({
  instance: { id, name },
  family = processFamily,
  onTerminate,
  onClose,
}: TerminateDialogProps) => (
  <ConfirmationDialog
    dialogOpen
    danger
    title={`Terminate ${name || id}`}
    buttonCaption="Terminate"
    callbackFunction={async (done) => done(await onTerminate())}
    onDialogClose={() => {
      onClose();
      // The row whose button opened the dialog may be gone.
      focusListIfLost();
    }}
  >
    <p>
      Are you sure you want to terminate the {family.wfService} instance: {name || id}?
    </p>
    <Typography sx={{ color: "soft" }}>Its open tasks are canceled. Its history is kept.</Typography>
  </ConfirmationDialog>
);
