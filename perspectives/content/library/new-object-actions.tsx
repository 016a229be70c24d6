import { CubeIcon, FolderPlusIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { FolderAction } from "#perspectives/content/actions";
import { openDialog } from "#shell/widgets";

const NewObjectDialog = lazy(() => import("./new-object-dialog.tsx"));

export const newFolderAction: FolderAction = {
  id: "newFolder",
  label: "New folder",
  icon: FolderPlusIcon,
  place: "new",
  run: (folder) => openDialog((onClose) => <NewObjectDialog folder={folder} isFolder onClose={onClose} />),
};

export const newObjectAction: FolderAction = {
  id: "newObject",
  label: "New object",
  icon: CubeIcon,
  place: "new",
  run: (folder) =>
    openDialog((onClose) => <NewObjectDialog folder={folder} isFolder={false} onClose={onClose} />),
};
