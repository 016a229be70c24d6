import { Typography } from "@mui/material";
import { type ContentObject, removeContent } from "#content/objects";
import { notify } from "#shell/context";
import { DeletionDialog, type RunningDialog } from "#shell/widgets";
import { forgetUndoable } from "../actions/undo.ts";

interface DeleteForeverDialogProps {
  object: ContentObject;
  onClose(): void;
}

/** Asks before an object leaves the recycle bin for good. */
export default function DeleteForeverDialog({
  object: { id, name, category },
  onClose,
}: DeleteForeverDialogProps) {
  const remove = async (dialog: RunningDialog) => {
    const succeeded = await removeContent(`/cms/deleted/${encodeURIComponent(id)}`);
    if (succeeded) {
      forgetUndoable(id);
      notify("success", `Deleted ${name}.`);
    }
    return dialog.closeIf(succeeded);
  };
  return (
    <DeletionDialog title={`Delete ${name}`} onDelete={remove} onClose={onClose}>
      <p>
        Are you sure you want to delete the {category}: {name}?
      </p>
      <Typography sx={{ color: "soft" }}>
        {category === "folder" && "Its contents are deleted too. "}This can't be undone.
      </Typography>
    </DeletionDialog>
  );
}
