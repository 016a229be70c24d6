import { PlusIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { ContentObject } from "#content/objects";
import type { BrowseAction } from "#perspectives/content/actions";
import { openDialog } from "#shell/widgets";

const NewDocumentDialog = lazy(() => import("./new-document-dialog.tsx"));

const open = (folder: ContentObject, files?: File[]): void =>
  openDialog((onClose) => <NewDocumentDialog folder={folder} files={files} onClose={onClose} />);

export const newDocumentAction: BrowseAction = {
  id: "newDocument",
  label: "New document",
  icon: PlusIcon,
  place: "new",
  run: (folder) => open(folder),
  takeFiles: open,
};
