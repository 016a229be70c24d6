import { Typography } from "@mui/material";
import { type ContentObject, sendChange } from "#content/objects";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";

interface DeleteForeverDialogProps {
  object: ContentObject;
  onClose(): void;
}

/** Asks before an object leaves the recycle bin for good. */
export default function DeleteForeverDialog({
  object: { id, name, category },
  onClose,
}: DeleteForeverDialogProps) {
  const remove = async (done: (succeeded: boolean) => void) => {
    const { message } = await sendChange("delete", `/cms/deleted/${encodeURIComponent(id)}`);
    if (message === undefined) notify("success", `Deleted ${name}.`);
    done(message === undefined);
  };
  return (
    <ConfirmationDialog
      dialogOpen
      danger
      title={`Delete ${name}`}
      buttonCaption="Delete"
      callbackFunction={remove}
      onDialogClose={onClose}
    >
      <p>
        Are you sure you want to delete the {category}: {name}?
      </p>
      <Typography sx={{ color: "soft" }}>
        {category === "folder" && "All that lies in it goes too. "}This can't be undone.
      </Typography>
    </ConfirmationDialog>
  );
}
