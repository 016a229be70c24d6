/*
 * Asks before deleting one version or all versions of a model, deletes them and tells the user how
 * it went. The dialog hands its running state to `remove`, which chooses the request by `all`; the
 * outcome goes first to `report` and then to the caller's `onDeleted`. The number of running
 * instances is loaded separately, and only for kinds with a service family.
 */
import { Typography } from "@mui/material";
import { countInstances, type ServiceFamily } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { DeletionDialog, type RunningDialog, useLoad } from "#shell/widgets";
import { confirmNewer, confirmShared } from "./confirm-deletion.ts";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { type Deletion, deleteAllVersions, deleteVersions } from "./model-requests.ts";

interface DeleteDialogProps {
  kind: ModelKind;
  model: ModelVersion;
  /** Also deletes the older versions. */
  all: boolean;
  /** Called after every attempt, since some versions may have been deleted. */
  onDeleted(): void;
  onClose(): void;
}

/** Asks before a model, or one version of it, is deleted. */
export default function DeleteDialog({ kind, model, all, onDeleted, onClose }: DeleteDialogProps) {
  const { id, key, name, version } = model;
  const remove = async ({ signal, closeIf }: RunningDialog) => {
    // The checks stop at the first no: an aborted dialog asks nothing, and `confirmShared` is
    // reached only after `confirmNewer` agreed. Deleting a single version asks neither.
    const deletion = all
      ? await deleteAllVersions(
          kind,
          key,
          async (versions) =>
            !signal.aborted && (await confirmNewer(model, versions)) && confirmShared(model, versions),
        )
      : await deleteVersions(kind, key, [id]);
    // Without a deletion there is no notice and no `onDeleted`. With one, both happen even if
    // `deleted` is 0.
    if (deletion) {
      report(deletion, key);
      onDeleted();
    }
    // A missing deletion gives `undefined === 0`, so `closeIf` gets false after it, just as after
    // a deletion with problems.
    return closeIf(deletion?.problems.length === 0);
  };
  return (
    <DeletionDialog title={`Delete ${name}`} onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete the model: {name}?</p>
      <Typography sx={{ color: "soft" }}>
        {all
          ? "All its versions are deleted."
          : `${version === null ? "This version" : `Version ${version}`} is deleted. Any other versions are kept.`}
      </Typography>
      {kind.family && (
        <RunningInstances
          family={kind.family}
          modelKey={key}
          definitionId={all ? undefined : model.definitionId}
        />
      )}
    </DeletionDialog>
  );
}

interface RunningInstancesProps {
  family: ServiceFamily;
  modelKey: string;
  /** That of the deleted version; none if all are deleted. */
  definitionId?: string;
}

/** Says how many instances may end with the deletion. */
function RunningInstances({ family, modelKey, definitionId }: RunningInstancesProps) {
  const { data: count } = useLoad(modelKey, (signal) =>
    countInstances(family, modelKey, definitionId, signal),
  );
  // The count is undefined until it has loaded, so only a real 0 may claim that nothing is
  // running.
  if (count === 0) return <Typography sx={{ color: "soft" }}>No instance is running on it.</Typography>;
  // For an undefined count this reads "undefined running instances", which is never shown because
  // the markup tests `count` again.
  const instances = count === 1 ? "One running instance" : `${count} running instances`;
  return (
    <Typography sx={{ color: count ? "failed" : "soft" }}>
      {count ? instances : "Running instances"} may end with it.
    </Typography>
  );
}

function report({ deleted, problems }: Deletion, key: string): void {
  const text = `Deleted ${deleted} version${deleted > 1 ? "s" : ""} of the model ${key}`;
  // Used only when there are problems: 2 deleted and 1 problem give "Deleted 2 versions of the
  // model … Others could not be deleted.", followed by the problem.
  const title =
    deleted > 0 ? `${text}. Others could not be deleted.` : `The model ${key} could not be deleted.`;
  // Nothing deleted and no problem counts as success, since the model was already gone.
  if (problems.length === 0) notify("success", deleted > 0 ? text : "It has already been deleted.");
  else notify("error", [title, ...problems].join("|"));
}
