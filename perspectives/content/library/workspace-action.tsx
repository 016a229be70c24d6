import { BriefcaseIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { ObjectAction } from "#perspectives/content/actions";
import { openDialog } from "#shell/widgets";

const WorkspaceDialog = lazy(() => import("./workspace-dialog.tsx"));

export const viewWorkspaceAction: ObjectAction = {
  id: "viewWorkspace",
  label: "View workspace",
  icon: BriefcaseIcon,
  place: "row",
  show: ({ category }) => category === "case",
  run: (object) => openDialog((onClose) => <WorkspaceDialog object={object} onClose={onClose} />),
};
