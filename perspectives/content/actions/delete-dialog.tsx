import { Checkbox, FormControlLabel, Typography } from "@mui/material";
import { useState } from "react";
import {
  type ContentObject,
  confirmDeletion,
  deleteObject,
  isFile,
  recycleObject,
  restoreObject,
} from "#content/objects";
import { filesOf, hasMoreVersions, useRemoval } from "#content/removal";
import { installationSetting } from "#shell/settings";
import { ConfirmationDialog } from "#shell/widgets";
import { recordUndoable } from "./undo.ts";

interface DeleteDialogProps {
  object: ContentObject;
  /** Into the recycle bin, not for good. */
  recycle: boolean;
  onClose(): void;
}

function meaning({ category, name }: ContentObject): string {
  if (category === "folder" || category === "case") return "This includes its contents. ";
  const isConfiguration = name === installationSetting("REACT_APP_CONFIG_FILE");
  return isConfiguration ? "It holds the configuration that the subscription's users share. " : "";
}

function consequence(object: ContentObject, recycle: boolean): string {
  const outcome = recycle
    ? "It can be restored from the recycle bin, and still be read under View until it is deleted there."
    : "This can't be undone.";
  return meaning(object) + outcome;
}

/** Asks before an object is deleted or recycled. */
export default function DeleteDialog({ object, recycle, onClose }: DeleteDialogProps) {
  const { category, name, latest, version_no } = object;
  const offersVersions = hasMoreVersions(object);
  // Somebody may have added a version to a file that was listed with a single one.
  const [allVersions, setAllVersions] = useState(isFile(object) && latest);
  const deleteForGood = useRemoval();

  const remove = async (done: (succeeded: boolean) => void, signal: AbortSignal) => {
    const deleted = recycle || !allVersions || !latest ? object : await confirmDeletion(object);
    if (!deleted || signal.aborted) return done(false);
    if (!recycle) {
      const findFiles = () => filesOf(deleted, allVersions, signal);
      const removal = { name, findFiles, remove: () => deleteObject(object, allVersions) };
      return done(await deleteForGood(removal, signal));
    }
    const succeeded = await recycleObject(object, allVersions);
    done(succeeded);
    if (!succeeded) return;
    recordUndoable(`${name} is in the recycle bin.`, {
      name,
      objectId: object.id,
      undo: () => restoreObject(object, allVersions || category === "folder"),
    });
  };

  const verb = recycle ? "Recycle" : "Delete";
  const versions = allVersions ? "all versions of " : `only version ${version_no} of `;
  const subject = `${offersVersions ? versions : ""}the ${category}`;
  return (
    <ConfirmationDialog
      dialogOpen
      danger={!recycle}
      undoable={recycle}
      title={`${verb} ${name}`}
      buttonCaption={verb}
      callbackFunction={remove}
      onDialogClose={onClose}
    >
      <p>
        Are you sure you want to {verb.toLowerCase()} {subject}: {name}?
      </p>
      <Typography sx={{ color: "soft" }}>{consequence(object, recycle)}</Typography>
      {offersVersions && (
        <FormControlLabel
          label="All versions"
          control={<Checkbox checked={allVersions} onChange={(_, checked) => setAllVersions(checked)} />}
        />
      )}
    </ConfirmationDialog>
  );
}
