/*
 * Asks for confirmation, then gives one version to the function from `useRemoval`, along with a
 * way to find its files and a way to delete it. The dialog's signal goes to both the search and
 * the removal, and `closeIf` gets the outcome.
 */
import { type ContentObject, deleteObject } from "#content/objects";
import { filesOf, useRemoval } from "#content/removal";
import { DeletionDialog, type RunningDialog } from "#shell/widgets";

interface DeleteVersionDialogProps {
  version: ContentObject;
  onClose(): void;
}

/** Asks before one version of a file is deleted. */
export default function DeleteVersionDialog({ version, onClose }: DeleteVersionDialogProps) {
  const { name, version_no } = version;
  const deleteForGood = useRemoval();
  const remove = ({ signal, closeIf }: RunningDialog) => {
    // Both steps are functions, so building this object neither searches nor deletes.
    const deletion = {
      name: `version ${version_no} of ${name}`,
      findFiles: () => filesOf(version, false, signal),
      remove: () => deleteObject(version),
    };
    return closeIf(deleteForGood(deletion, signal));
  };
  return (
    <DeletionDialog title="Delete version" onDelete={remove} onClose={onClose}>
      Are you sure you want to delete the version: {version_no} from {name}? This can't be undone.
    </DeletionDialog>
  );
}
