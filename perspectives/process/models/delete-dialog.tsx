import { Typography } from "@mui/material";
import { notify } from "#shell/context";
import { askToConfirm, DeletionDialog } from "#shell/widgets";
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
  const remove = async () => {
    const deletion = all
      ? await deleteAllVersions(kind, key, (versions) => confirmNewer(model, versions))
      : await deleteVersions(kind, [id]);
    if (deletion) {
      report(deletion, key);
      onDeleted();
    }
    return deletion?.problems.length === 0;
  };
  return (
    <DeletionDialog title={`Delete ${name}`} onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete the model: {name}?</p>
      <Typography sx={{ color: "soft" }}>
        {all
          ? "All its versions are deleted."
          : `${version === null ? "This version" : `Version ${version}`} is deleted. Other versions are kept.`}{" "}
        {!kind.hasNoInstances &&
          `Running instances of ${all ? "the model" : "this version"} may end with it.`}
      </Typography>
    </DeletionDialog>
  );
}

/** Asks if somebody has added a version since the list was loaded. */
async function confirmNewer({ name, version }: ModelVersion, all: readonly ModelVersion[]): Promise<boolean> {
  const newest = Math.max(...all.map((other) => other.version ?? 0));
  if (version === null || newest <= version) return true;
  return askToConfirm({
    title: `Delete version ${newest} of ${name}`,
    verb: "Delete",
    danger: true,
    content: `Your list shows version ${version}. Version ${newest} is newer, and is deleted with the others.`,
  });
}

function report({ deleted, problems }: Deletion, key: string): void {
  const text = `Deleted ${deleted} version${deleted > 1 ? "s" : ""} of the model ${key}`;
  const title =
    deleted > 0 ? `${text}. Others could not be deleted.` : `The model ${key} could not be deleted.`;
  if (problems.length === 0) notify("success", deleted > 0 ? text : "It has already been deleted.");
  else notify("error", [title, ...problems].join("|"));
}
