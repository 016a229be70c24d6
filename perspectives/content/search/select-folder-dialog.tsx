import { Typography } from "@mui/material";
import { FolderIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { type ContentObject, rootFolderId } from "#content/objects";
import { DialogFrame, DialogList, ListTable } from "#shell/widgets";
import { createBrowser } from "../browser/browser.ts";
import { LibraryToolbar } from "../browser/library-toolbar.tsx";
import { objectColumns } from "../browser/object-columns.tsx";

interface SelectFolderDialogProps {
  /** Where the dialog opens; "" for the root folder. */
  folderId: string;
  onSelect(folder: ContentObject): void;
  onClose(): void;
}

/** Picks a folder: the open one, or the one that is selected in it. */
export default function SelectFolderDialog({ folderId, onSelect, onClose }: SelectFolderDialogProps) {
  const [browser] = useState(() =>
    createBrowser({ foldersOnly: true, findStart: async () => ({ folderId: folderId || rootFolderId }) }),
  );
  const open = browser.useFolder(({ root }) => root);
  const folder = browser.list.useState(({ selectedRow }) => selectedRow) ?? open;
  return (
    <DialogFrame
      open
      title="Select folder"
      width="large"
      onClose={onClose}
      main={{
        label: "Select",
        disabled: !folder,
        run() {
          if (!folder) return;
          onSelect(folder);
          onClose();
        },
      }}
    >
      <Typography sx={{ color: folder ? "done" : "failed" }}>
        {folder ? `Selected folder: ${folder.name}` : "Please select a folder below."}
      </Typography>
      <DialogList>
        <ListTable
          list={browser.list}
          headCells={objectColumns.filter(({ id }) => ["name", "type", "update_time"].includes(id))}
          actions={[browser.openAction]}
          icon={FolderIcon}
          names={{ one: "folder", many: "folders" }}
          toolbar={<LibraryToolbar browser={browser} />}
        />
      </DialogList>
    </DialogFrame>
  );
}
