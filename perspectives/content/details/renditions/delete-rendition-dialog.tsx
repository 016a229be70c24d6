import { Typography } from "@mui/material";
import { type ContentObject, removeContent } from "#content/objects";
import { type Rendition, renditionPath } from "#content/renditions";
import { notify } from "#shell/context";
import { DeletionDialog, type RunningDialog } from "#shell/widgets";

interface DeleteRenditionDialogProps {
  object: ContentObject;
  rendition: Rendition;
  onClose(): void;
}

/** Asks before a rendition is deleted. */
export default function DeleteRenditionDialog({ object, rendition, onClose }: DeleteRenditionDialogProps) {
  const { name, rendition_type } = rendition;
  const remove = async (dialog: RunningDialog) => {
    const succeeded = await removeContent(renditionPath(object, rendition));
    if (succeeded) notify("success", `Deleted ${name}.`);
    return dialog.closeIf(succeeded);
  };
  return (
    <DeletionDialog title={`Delete ${name}`} onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete the rendition: {name}?</p>
      <Typography sx={{ color: "soft" }}>
        {rendition_type === "primary" && `It is the content of ${object.name}. `}This can't be undone.
      </Typography>
    </DeletionDialog>
  );
}
