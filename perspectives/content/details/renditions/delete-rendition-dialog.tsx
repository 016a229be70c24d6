/*
 * Asks for confirmation and then deletes one rendition through the shared removal routine. That
 * routine gets a description of the deletion: its name, how to find the affected files, and how to
 * remove the content.
 */
import { Typography } from "@mui/material";
import { success } from "#base/result";
import { type ContentObject, removeContent } from "#content/objects";
import { contentAddress } from "#content/publications";
import { useRemoval } from "#content/removal";
import { type Rendition, renditionPath } from "#content/renditions";
import { DeletionDialog, type RunningDialog } from "#shell/widgets";

interface DeleteRenditionDialogProps {
  object: ContentObject;
  rendition: Rendition;
  onClose(): void;
}

/** Asks before a rendition is deleted. */
export default function DeleteRenditionDialog({ object, rendition, onClose }: DeleteRenditionDialogProps) {
  const { name, rendition_type } = rendition;
  const deleteForGood = useRemoval();
  // Presents the rendition as a content object. Its name and address override the document's, so
  // the removal deals with this file and not with the document's main content.
  const published = { ...object, name, download_url: contentAddress(rendition), isRendition: true };
  const deletion = {
    name,
    // The file is already known, so it is merely wrapped as a successful result.
    findFiles: async () => success([published]),
    remove: () => removeContent(renditionPath(object, rendition)),
  };
  const remove = ({ signal, closeIf }: RunningDialog) => closeIf(deleteForGood(deletion, signal));
  return (
    <DeletionDialog title={`Delete ${name}`} onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete the rendition: {name}?</p>
      <Typography sx={{ color: "soft" }}>
        {rendition_type === "primary" && `It is the content of ${object.name}. `}This can't be undone.
      </Typography>
    </DeletionDialog>
  );
}
