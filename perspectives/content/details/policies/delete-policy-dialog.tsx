import { Typography } from "@mui/material";
import { type ContentObject, readMeantVersion, removeContent } from "#content/objects";
import { DeletionDialog, type RunningDialog } from "#shell/widgets";
import { type Policy, policyPath } from "./policy.ts";

interface DeletePolicyDialogProps {
  object: ContentObject;
  policy: Policy;
  onClose(): void;
}

/** Asks before a retention policy or a hold is taken off an object. */
export default function DeletePolicyDialog({ object, policy, onClose }: DeletePolicyDialogProps) {
  const { kind, title } = policy;
  const remove = async ({ signal, closeIf }: RunningDialog) => {
    const version = await readMeantVersion(object);
    return closeIf(version !== null && !signal.aborted && removeContent(policyPath(version, policy), 204));
  };
  return (
    <DeletionDialog title={`Delete ${kind}`} onDelete={remove} onClose={onClose}>
      <p>
        Are you sure you want to delete the {kind} policy on the {object.category} {object.name}?
      </p>
      <Typography sx={{ color: "soft" }}>{title}</Typography>
    </DeletionDialog>
  );
}
