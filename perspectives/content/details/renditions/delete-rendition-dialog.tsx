import { Typography } from "@mui/material";
import { type ContentObject, sendRemoval } from "#content/objects";
import { type Rendition, renditionPath } from "#content/renditions";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";

interface DeleteRenditionDialogProps {
  object: ContentObject;
  rendition: Rendition;
  onClose(): void;
}

/** Asks before a rendition is deleted. */
export default function DeleteRenditionDialog({ object, rendition, onClose }: DeleteRenditionDialogProps) {
  const { name, rendition_type } = rendition;
  const remove = async (done: (succeeded: boolean) => void) => {
    const succeeded = await sendRemoval(renditionPath(object, rendition));
    done(succeeded);
    if (succeeded) notify("success", `Deleted ${name}.`);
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
      <p>Are you sure you want to delete the rendition: {name}?</p>
      <Typography sx={{ color: "soft" }}>
        {rendition_type === "primary" && `It is the content of ${object.name}. `}This can't be undone.
      </Typography>
    </ConfirmationDialog>
  );
}
