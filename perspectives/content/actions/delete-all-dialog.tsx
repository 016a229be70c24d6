import { Typography } from "@mui/material";
import { type ContentObject, emptyFolder } from "#content/objects";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";

/** Asks before everything in a folder is deleted. */
export default function DeleteAllDialog({ folder, onClose }: { folder: ContentObject; onClose(): void }) {
  const empty = async (done: (succeeded: boolean) => void) => {
    const succeeded = await emptyFolder(folder);
    if (succeeded) notify("success", `${folder.name} is empty.`);
    done(succeeded);
  };
  return (
    <ConfirmationDialog
      dialogOpen
      danger
      title={`Delete all in ${folder.name}`}
      buttonCaption="Delete all"
      callbackFunction={empty}
      onDialogClose={onClose}
    >
      <p>Are you sure you want to delete all objects in the folder: {folder.name}?</p>
      <Typography sx={{ color: "soft" }}>
        Folders go with all that lies in them, files with all versions. This can't be undone.
      </Typography>
    </ConfirmationDialog>
  );
}
