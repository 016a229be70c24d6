import { Typography } from "@mui/material";
import {
  type ContentObject,
  emptyFolder,
  objectPath,
  readCmsPage,
  readContentObject,
} from "#content/objects";
import { filesIn, useRemoval } from "#content/removal";
import { notify } from "#shell/context";
import { DeletionDialog, LoadStatus, type RunningDialog, useLoad } from "#shell/widgets";

/** Asks before everything in a folder is deleted. */
export default function DeleteAllDialog({ folder, onClose }: { folder: ContentObject; onClose(): void }) {
  const readCount = (signal?: AbortSignal) =>
    readCmsPage(
      `${objectPath(folder)}/items`,
      { page: 0, rowsPerPage: 1, sort: "", order: "asc", signal },
      readContentObject,
    );
  const deleteForGood = useRemoval();
  const count = useLoad(folder.id, readCount);
  const total = count.data?.total;
  const empty = async ({ signal, stay, closeIf }: RunningDialog) => {
    const latest = await readCount(signal);
    if (signal.aborted) return stay();
    if (!latest.ok) {
      notify("error", latest.reason);
      return stay();
    }
    if (Number(latest.data.total) > Number(total)) {
      count.set(latest.data);
      notify(
        "warning",
        `Somebody has added objects to ${folder.name} meanwhile. Look before you delete them.`,
      );
      return stay();
    }
    const all = {
      name: `all in ${folder.name}`,
      findFiles: () => filesIn(folder, signal),
      remove: () => emptyFolder(folder),
    };
    return closeIf(deleteForGood(all, signal));
  };
  return (
    <DeletionDialog
      title={`Delete all in ${folder.name}`}
      verb="Delete all"
      disabled={!total}
      onDelete={empty}
      onClose={onClose}
    >
      <p>Are you sure you want to delete all objects in the folder: {folder.name}?</p>
      <LoadStatus load={count} name="number of objects" skeleton />
      {total === 0 && <p>The folder is empty.</p>}
      {!!total && (
        <p>
          <b>
            This deletes {total.toLocaleString()} {total === 1 ? "object" : "objects"}.
          </b>{" "}
          Filters on the list don't apply.
        </p>
      )}
      <Typography sx={{ color: "soft" }}>
        Folders are deleted with their contents, files with all versions. This can't be undone.
      </Typography>
    </DeletionDialog>
  );
}
