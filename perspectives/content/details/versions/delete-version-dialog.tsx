import { type ContentObject, deleteObject } from "#content/objects";
import { DeletionDialog } from "#shell/widgets";

interface DeleteVersionDialogProps {
  version: ContentObject;
  onClose(): void;
}

/** Asks before one version of a file is deleted. */
export default function DeleteVersionDialog({ version, onClose }: DeleteVersionDialogProps) {
  return (
    <DeletionDialog
      title="Delete version"
      onDelete={(dialog) => dialog.closeIf(deleteObject(version))}
      onClose={onClose}
    >
      Are you sure you want to delete the version: {version.version_no} from {version.name}?
    </DeletionDialog>
  );
}
