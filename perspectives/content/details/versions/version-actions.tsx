/*
 * Supplies the toolbar action that adds a version and the row actions that view, download and
 * delete one. The first is built for each object, as it needs that object and a callback for the
 * created version. The others are constants, which get their version from the row when they run.
 */
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type ContentObject, deleteRefusal } from "#content/objects";
import { downloadObject } from "#content/transfers";
import { downloadAction, viewAction } from "#perspectives/content/actions";
import { openPanel } from "#shell/perspective";
import type { RowAction, ToolbarAction } from "#shell/widgets";
import { onDemandDialog, openDialog } from "#shell/widgets";
import { editRefusal } from "../properties/edit-refusal.ts";

const NewVersionDialog = onDemandDialog(() => import("./new-version-dialog.tsx"));
const DeleteVersionDialog = onDemandDialog(() => import("./delete-version-dialog.tsx"));

export const newVersionAction = (
  object: ContentObject,
  onCreated: (version: ContentObject) => void,
): ToolbarAction => ({
  id: "newVersion",
  label: "New version",
  icon: PlusIcon,
  place: "toolbar",
  tone: "main",
  off: () => editRefusal(object),
  run: () =>
    openDialog((onClose) => <NewVersionDialog object={object} onCreated={onCreated} onClose={onClose} />),
});

/** Unlike the actions of a file, these are for the very version that the row names. */
export const viewVersionAction: RowAction<ContentObject> = {
  ...viewAction,
  place: "row",
  run: (object) => openPanel("viewDocument", { object }),
};

/**
 * The order matters, since later properties win: `place` and `run` replace those of the shared
 * action, and everything else is taken over from it.
 */
export const downloadVersionAction: RowAction<ContentObject> = {
  ...downloadAction,
  place: "row",
  run: downloadObject,
};

export const deleteVersionAction: RowAction<ContentObject> = {
  id: "deleteVersion",
  label: "Delete version",
  icon: TrashIcon,
  place: "row",
  tone: "danger",
  key: "Delete",
  off: deleteRefusal,
  run: (version) => openDialog((onClose) => <DeleteVersionDialog version={version} onClose={onClose} />),
};
