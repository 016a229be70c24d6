/*
 * Shows and changes the folder part of the shared search. Only the folder's id is stored there,
 * and "" stands for all folders; the name to display comes from a separate store that is filled on
 * demand. The button to clear the folder and the choice of subfolders appear only with a folder.
 */
import { Button, Checkbox, FormControlLabel, IconButton, Tooltip } from "@mui/material";
import { FolderIcon, XIcon } from "@phosphor-icons/react";
import { useEffect } from "react";
import { onDemandDialog, openDialog } from "#shell/widgets";
import { loadFolderNames, loadPathNames, useFolderNames } from "../browser/folder-names.ts";
import { changeSearch, useShownSearch } from "./search-store.ts";

const SelectFolderDialog = onDemandDialog(() => import("./select-folder-dialog.tsx"));

/** The folder that is searched, with or without the folders in it. */
export function FolderScope() {
  const { folderId, folderRecursive } = useShownSearch();
  // Undefined until the name is loaded; the button shows "…" for that time.
  const name = useFolderNames((names) => names[folderId]);
  // Runs for each new id, so a folder that was set elsewhere, as by an opened search, gets its
  // name too.
  useEffect(() => {
    void loadFolderNames([folderId]);
  }, [folderId]);
  const choose = () =>
    openDialog((onClose) => (
      <SelectFolderDialog
        folderId={folderId}
        onClose={onClose}
        onSelect={(folder) => {
          // Not awaited: the folder is set at once, and the names may follow.
          void loadPathNames(folder);
          changeSearch({ folderId: folder.id });
        }}
      />
    ));
  return (
    <>
      <Button className="folder" startIcon={<FolderIcon size={16} />} title={name} onClick={choose}>
        <span className="name">{folderId ? (name ?? "…") : "All folders"}</span>
      </Button>
      {folderId && (
        <>
          <Tooltip title="Search all folders">
            <IconButton aria-label="Search all folders" onClick={() => changeSearch({ folderId: "" })}>
              <XIcon />
            </IconButton>
          </Tooltip>
          <FormControlLabel
            label="with subfolders"
            control={
              <Checkbox
                checked={folderRecursive}
                onChange={(_, checked) => changeSearch({ folderRecursive: checked })}
              />
            }
          />
        </>
      )}
    </>
  );
}
