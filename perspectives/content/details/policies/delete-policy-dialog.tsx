import { Typography } from "@mui/material";
import { type ContentObject, sendRemoval } from "#content/objects";
import { DeletionDialog } from "#shell/widgets";
import { type Policy, policyPath } from "./policy.ts";

interface DeletePolicyDialogProps {
  object: ContentObject;
  policy: Policy;
  onClose(): void;
}

/** Asks before a retention policy or a hold is taken off an object. */
export default function DeletePolicyDialog({ object, policy, onClose }: DeletePolicyDialogProps) {
  const { kind, title } = policy;
  return (
    <DeletionDialog
      title={`Delete ${kind}`}
      onDelete={() => sendRemoval(policyPath(object, policy), 204)}
      onClose={onClose}
    >
      <p>
        Are you sure you want to delete the {kind} policy on the {object.category} {object.name}?
      </p>
      <Typography sx={{ color: "soft" }}>{title}</Typography>
    </DeletionDialog>
  );
}
