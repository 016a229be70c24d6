import { type ContentObject, deleteObject } from "#content/objects";
import { ConfirmationDialog } from "#shell/widgets";

interface DeleteVersionDialogProps {
  version: ContentObject;
  onClose(): void;
}

/** Asks before one version of a file is deleted. */
export default function DeleteVersionDialog({ version, onClose }: DeleteVersionDialogProps) {
  return (
    <ConfirmationDialog
      dialogOpen
      danger
      title="Delete version"
      buttonCaption="Delete"
      callbackFunction={async (done) => done(await deleteObject(version))}
      onDialogClose={onClose}
    >
      Are you sure you want to delete the version: {version.version_no} from {version.name}?
    </ConfirmationDialog>
  );
}
