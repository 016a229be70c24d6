import { Checkbox, FormControlLabel, Typography } from "@mui/material";
import { useState } from "react";
import { success } from "#base/result";
import {
  type ContentObject,
  confirmDeletion,
  deleteObject,
  everyVersion,
  objectPath,
  readAllRows,
  readContentObject,
  recycleObject,
  restoreObject,
} from "#content/objects";
import { type ApiCallStep, prepareCleanUpOf, runCleanUpStep } from "#content/publications";
import { notify } from "#shell/context";
import { ConfirmationDialog } from "#shell/widgets";
import { recordUndoable } from "./undo.ts";

interface DeleteDialogProps {
  object: ContentObject;
  /** Into the recycle bin, not for good. */
  recycle: boolean;
  onClose(): void;
}

/** Whether a file has versions besides this one, as far as its number tells. */
const hasMoreVersions = ({ category, latest, version_no }: ContentObject): boolean =>
  category === "file" && !(latest && version_no === "1.0");

function consequence({ category }: ContentObject, recycle: boolean): string {
  const content = category === "folder" || category === "case" ? "This includes its contents. " : "";
  return content + (recycle ? "It can be restored from the recycle bin." : "This can't be undone.");
}

/** The calls that delete what was published for viewing of a file; the deletion of the file leaves it readable. */
async function prepareUnpublishing(file: ContentObject, allVersions: boolean, signal: AbortSignal) {
  const path = `${objectPath(file)}/versions?filter=${everyVersion}`;
  const versions = allVersions ? await readAllRows(path, readContentObject, signal) : success([file]);
  return versions.ok ? prepareCleanUpOf(versions.data, signal) : versions;
}

/** Sends the calls in their order, and gives the first one's problem. */
async function runAll(steps: ApiCallStep[]): Promise<string | undefined> {
  for (const step of steps) {
    const { err } = await runCleanUpStep(step);
    if (err) return err.reason;
  }
}

/** Asks before an object is deleted or recycled. */
export default function DeleteDialog({ object, recycle, onClose }: DeleteDialogProps) {
  const { category, name, latest } = object;
  const offersVersions = hasMoreVersions(object);
  const [allVersions, setAllVersions] = useState(offersVersions && latest);

  const remove = async (done: (succeeded: boolean) => void, signal: AbortSignal) => {
    const isAllowed = recycle || !allVersions || !latest || (await confirmDeletion(object));
    if (!isAllowed || signal.aborted) return done(false);
    const isFile = category === "file" && !recycle;
    const published = isFile ? await prepareUnpublishing(object, allVersions, signal) : success([]);
    if (signal.aborted) return done(false);
    const succeeded = await (recycle ? recycleObject : deleteObject)(object, allVersions);
    done(succeeded);
    if (!succeeded) return;
    if (!recycle) {
      const problem = published.ok ? await runAll(published.data) : published.reason;
      if (problem === undefined) return notify("success", `Deleted ${name}.`);
      return notify("warning", `Deleted ${name}, but it can still be read under View.|${problem}`);
    }
    recordUndoable(`${name} is in the recycle bin.`, {
      name,
      objectId: object.id,
      undo: () => restoreObject(object, allVersions || category === "folder"),
    });
  };

  const verb = recycle ? "Recycle" : "Delete";
  return (
    <ConfirmationDialog
      dialogOpen
      danger={!recycle}
      title={`${verb} ${name}`}
      buttonCaption={verb}
      callbackFunction={remove}
      onDialogClose={onClose}
    >
      <p>
        Are you sure you want to {verb.toLowerCase()} the {category}: {name}?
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
