/*
 * Asks for confirmation and restores an object from the recycle bin. Files and folders get a
 * checkbox for how much comes back with them, and its state goes to `restoreObject`. The outcome
 * is passed on to the confirmation dialog through its callback.
 */
import { Checkbox, FormControlLabel } from "@mui/material";
import { useState } from "react";
import { type ContentObject, restoreObject } from "#content/objects";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";
import { forgetUndoable } from "../actions/undo.ts";

/** What can come back with an object, by its category. */
const options: Record<string, string> = { file: "All versions", folder: "Recursive" };

interface RestoreDialogProps {
  object: ContentObject;
  /** Whether the option is on at first. */
  recursive: boolean;
  onClose(): void;
}

/** Asks before an object comes back from the recycle bin. */
export default function RestoreDialog({ object, recursive, onClose }: RestoreDialogProps) {
  const { category, name } = object;
  const [whole, setWhole] = useState(recursive);
  // Undefined for a category other than file or folder. No checkbox is shown then, and `whole`
  // keeps the value of `recursive`.
  const option = options[category];
  const restore = async (done: (succeeded: boolean) => void) => {
    const { ok } = await restoreObject(object, whole);
    // Once the object is back, its undo entry has nothing left to restore. After a failure the
    // entry stays.
    if (ok) {
      forgetUndoable(object.id);
      notify("success", `${name} was restored.`);
    }
    // Called after success and failure alike, so the dialog learns in both cases that the request
    // has ended.
    done(ok);
  };
  return (
    <ConfirmationDialog
      dialogOpen
      undoable
      title={`Restore ${category}`}
      buttonCaption="Restore"
      callbackFunction={restore}
      onDialogClose={onClose}
    >
      <p>
        Are you sure you want to restore the {category}: {name}?
      </p>
      {option && (
        <FormControlLabel
          label={option}
          control={<Checkbox checked={whole} onChange={(_, checked) => setWhole(checked)} />}
        />
      )}
    </ConfirmationDialog>
  );
}
