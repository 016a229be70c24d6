import { assignAclAction } from "./acls/assign-acl-action.tsx";
import { downloadAction } from "./actions/download-action.ts";
import type { ObjectAction } from "./actions/index.ts";
import { panelActions } from "./actions/panel-actions.ts";
import { deleteObjectAction, recycleAction, unlinkAction } from "./actions/removal-actions.tsx";
import { newTraitAction } from "./actions/trait-action.tsx";
import { libraryBrowser } from "./browser/library-browser.ts";
import { openFolder } from "./browser/open-folder.ts";
import {
  editObjectAction,
  infoAction,
  lockAction,
  reindexAction,
  unlockAction,
} from "./details/properties/property-actions.ts";
import { addEventAction, historyAction } from "./history/history-actions.tsx";
import { viewWorkspaceAction } from "./library/workspace-action.tsx";

/** What can be done with an object, in the order in which rows and menus offer it. */
export const objectActions: readonly ObjectAction[] = [
  openFolder,
  viewWorkspaceAction,
  ...panelActions,
  downloadAction,
  infoAction,
  unlinkAction(() => libraryBrowser.useFolder.getState().root),
  recycleAction,
  deleteObjectAction,
  editObjectAction,
  lockAction,
  unlockAction,
  reindexAction,
  assignAclAction,
  newTraitAction,
  historyAction,
  addEventAction,
];
