/*
 * Offers a row action, on cases only, that opens the workspace dialog for the row's object; the
 * dynamic import defers loading the dialog's module until it is needed.
 */
import { BriefcaseIcon } from "@phosphor-icons/react";
import type { ObjectAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const WorkspaceDialog = onDemandDialog(() => import("./workspace-dialog.tsx"));

export const viewWorkspaceAction: ObjectAction = {
  id: "viewWorkspace",
  label: "View workspace",
  icon: BriefcaseIcon,
  place: "row",
  show: ({ category }) => category === "case",
  run: (object) => openDialog((onClose) => <WorkspaceDialog object={object} onClose={onClose} />),
};
