import { LinkBreakIcon, RecycleIcon, TrashIcon } from "@phosphor-icons/react";
import { deleteRefusal, linkObject, readMeantVersion, unlinkObject } from "#content/objects";
import { onDemandDialog, openDialog } from "#shell/widgets";
import type { BrowseAction, ObjectAction } from "./object-action.ts";
import { recordUndoable } from "./undo.ts";

const DeleteDialog = onDemandDialog(() => import("./delete-dialog.tsx"));
const DeleteAllDialog = onDemandDialog(() => import("./delete-all-dialog.tsx"));

export const recycleAction: ObjectAction = {
  id: "recycleObject",
  label: "Recycle",
  icon: RecycleIcon,
  place: "row",
  key: "Delete",
  off: deleteRefusal,
  run: (object) => openDialog((onClose) => <DeleteDialog object={object} recycle onClose={onClose} />),
};

export const deleteObjectAction: ObjectAction = {
  id: "deleteObject",
  label: "Delete",
  icon: TrashIcon,
  place: "row",
  tone: "danger",
  off: deleteRefusal,
  run: (object) =>
    openDialog((onClose) => <DeleteDialog object={object} recycle={false} onClose={onClose} />),
};

/** Takes an object out of the open folder, which it is only linked into. */
export const unlinkAction = (openFolder: () => { id: string; name: string } | null): ObjectAction => ({
  id: "unlinkObject",
  label: "Unlink",
  icon: LinkBreakIcon,
  place: "row",
  show: ({ linked_parent_folder_ids }) => linked_parent_folder_ids.includes(openFolder()?.id ?? ""),
  async run(object) {
    const folder = openFolder();
    const version = folder && (await readMeantVersion(object));
    if (!version || !(await unlinkObject(version, folder.id))) return;
    recordUndoable(`${object.name} is no longer linked to ${folder.name}.`, {
      name: object.name,
      undo: () => linkObject(version, folder.id),
    });
  },
});

export const deleteAllAction: BrowseAction = {
  id: "deleteAll",
  label: "Delete all",
  icon: TrashIcon,
  place: "bar",
  show: ({ category }) => category === "folder",
  run: (folder) => openDialog((onClose) => <DeleteAllDialog folder={folder} onClose={onClose} />),
};
