import type { BrowseAction } from "./actions/index.ts";
import { deleteAllAction } from "./actions/removal-actions.tsx";
import { newDocumentAction } from "./library/new-document-action.tsx";
import { newFolderAction, newObjectAction } from "./library/new-object-actions.tsx";
import { newWorkspaceAction } from "./workspaces/new-workspace-action.tsx";

/** The actions on the open folder. The first creating action is the screen's main button. */
export const folderActions: readonly BrowseAction[] = [
  deleteAllAction,
  newDocumentAction,
  newFolderAction,
  newWorkspaceAction,
  newObjectAction,
];
