import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type ContentObject, deleteRefusal } from "#content/objects";
import { downloadAction, viewAction } from "#perspectives/content/actions";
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

export const viewVersionAction: RowAction<ContentObject> = { ...viewAction, place: "row" };

export const downloadVersionAction: RowAction<ContentObject> = { ...downloadAction, place: "row" };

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
