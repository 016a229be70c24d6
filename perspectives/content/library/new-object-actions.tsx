import { CubeIcon, FolderPlusIcon } from "@phosphor-icons/react";
import type { BrowseAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const NewObjectDialog = onDemandDialog(() => import("./new-object-dialog.tsx"));

export const newFolderAction: BrowseAction = {
  id: "newFolder",
  label: "New folder",
  icon: FolderPlusIcon,
  place: "new",
  run: (folder) => openDialog((onClose) => <NewObjectDialog folder={folder} isFolder onClose={onClose} />),
};

export const newObjectAction: BrowseAction = {
  id: "newObject",
  label: "New object",
  icon: CubeIcon,
  place: "new",
  run: (folder) =>
    openDialog((onClose) => <NewObjectDialog folder={folder} isFolder={false} onClose={onClose} />),
};
