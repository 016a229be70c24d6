/*
 * Asks for confirmation and then deletes an object from the recycle bin for good. The dialog hands
 * `useRemoval` two steps, one that finds the object's files and one that removes the object, and
 * closes according to the outcome.
 */
import { Typography } from "@mui/material";
import { type ContentObject, removeContent } from "#content/objects";
import { filesOfBin, useRemoval } from "#content/removal";
import { DeletionDialog } from "#shell/widgets";
import { forgetUndoable } from "../actions/undo.ts";

interface DeleteForeverDialogProps {
  object: ContentObject;
  onClose(): void;
}

/** Asks before an object leaves the recycle bin for good. */
export default function DeleteForeverDialog({ object, onClose }: DeleteForeverDialogProps) {
  const { id, name, category } = object;
  const deleteForGood = useRemoval();
  const remove = async () => {
    const succeeded = await removeContent(`/cms/deleted/${encodeURIComponent(id)}`);
    // The undo entry goes only after a successful deletion. If the deletion fails, the object is
    // still in the bin and can still be restored.
    if (succeeded) forgetUndoable(id);
    return succeeded;
  };
  return (
    <DeletionDialog
      title={`Delete ${name}`}
      onDelete={({ signal, closeIf }) =>
        closeIf(deleteForGood({ name, findFiles: () => filesOfBin(object, signal), remove }, signal))
      }
      onClose={onClose}
    >
      <p>
        Are you sure you want to delete the {category}: {name}?
      </p>
      <Typography sx={{ color: "soft" }}>
        {category === "folder" && "Its contents are deleted too. "}This can't be undone.
      </Typography>
    </DeletionDialog>
  );
}
