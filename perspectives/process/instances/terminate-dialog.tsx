import { Typography } from "@mui/material";
import { listText } from "#base/intl";
import { readOpenTasks, type ServiceFamily } from "#perspectives/process/services";
import { DeletionDialog, focusListIfLost, useLoad } from "#shell/widgets";
import { addTypedComment } from "./comment-list.tsx";

interface TerminateDialogProps {
  instance: { id: string; name: string };
  family: ServiceFamily;
  /** False leaves the dialog open. */
  onTerminate(): Promise<boolean>;
  onClose(): void;
}

/** Asks before an instance is ended. The comment that is still being typed is added first, as it often says why. */
export const TerminateDialog = ({
  instance: { id, name },
  family,
  onTerminate,
  onClose,
}: TerminateDialogProps) => (
  <DeletionDialog
    title={`Terminate ${name || id}`}
    verb="Terminate"
    onDelete={(dialog) =>
      dialog.closeIf(addTypedComment(family, id).then((isAdded) => isAdded && onTerminate()))
    }
    onClose={() => {
      onClose();
      // The row whose button opened the dialog may be gone.
      focusListIfLost();
    }}
  >
    <p>
      Are you sure you want to terminate the {family.wfService} instance: {name || id}?
    </p>
    <OpenTasksNote id={id} family={family} />
  </DeletionDialog>
);

/** Names the open tasks, since by them people recognize an instance without a name. */
function OpenTasksNote({ id, family }: { id: string; family: ServiceFamily }) {
  const { data = [] } = useLoad(id, (signal) => readOpenTasks(family, id, signal));
  const names = listText(data.map((task) => task.name || task.id));
  return (
    <Typography sx={{ color: "soft" }}>
      Its open tasks are canceled{names && ` (${names})`}, as are those of all processes and cases that it has
      called. Its history is kept.
    </Typography>
  );
}
