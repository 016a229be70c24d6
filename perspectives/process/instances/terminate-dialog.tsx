import { Typography } from "@mui/material";
import type { ServiceFamily } from "#perspectives/process/services";
import { DeletionDialog, type DialogAction, focusListIfLost } from "#shell/widgets";

interface TerminateDialogProps {
  instance: { id: string; name: string };
  family: ServiceFamily;
  onTerminate: DialogAction;
  onClose(): void;
}

/** Asks before an instance is ended. */
export const TerminateDialog = ({
  instance: { id, name },
  family,
  onTerminate,
  onClose,
}: TerminateDialogProps) => (
  <DeletionDialog
    title={`Terminate ${name || id}`}
    verb="Terminate"
    onDelete={onTerminate}
    onClose={() => {
      onClose();
      // The row whose button opened the dialog may be gone.
      focusListIfLost();
    }}
  >
    <p>
      Are you sure you want to terminate the {family.wfService} instance: {name || id}?
    </p>
    <Typography sx={{ color: "soft" }}>Its open tasks are canceled. Its history is kept.</Typography>
  </DeletionDialog>
);
