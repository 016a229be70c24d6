import { Typography } from "@mui/material";
import { type ContentObject, sendChange } from "#content/objects";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";
import { type Rendition, renditionPath } from "./rendition.ts";

interface DeleteRenditionDialogProps {
  object: ContentObject;
  rendition: Rendition;
  onClose(): void;
}

/** Asks before a rendition is deleted. */
export default function DeleteRenditionDialog({ object, rendition, onClose }: DeleteRenditionDialogProps) {
  const { name, rendition_type } = rendition;
  const remove = async (done: (succeeded: boolean) => void) => {
    const { message } = await sendChange("delete", renditionPath(object, rendition));
    done(message === undefined);
    if (message === undefined) notify("success", `Deleted ${name}.`);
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
