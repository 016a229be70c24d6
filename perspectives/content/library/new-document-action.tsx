import { PlusIcon } from "@phosphor-icons/react";
import type { ContentObject } from "#content/objects";
import type { BrowseAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const NewDocumentDialog = onDemandDialog(() => import("./new-document-dialog.tsx"));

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
