import { BriefcaseIcon } from "@phosphor-icons/react";
import type { BrowseAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const CreateWorkspaceDialog = onDemandDialog(() => import("./create-workspace-dialog.tsx"));

export const newWorkspaceAction: BrowseAction = {
  id: "newWorkspace",
  label: "New workspace",
  icon: BriefcaseIcon,
  place: "new",
  show: ({ category }) => category === "folder",
  run: (folder) => openDialog((onClose) => <CreateWorkspaceDialog folder={folder} onClose={onClose} />),
};
