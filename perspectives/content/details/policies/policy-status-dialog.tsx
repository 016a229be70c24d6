import { Typography } from "@mui/material";
import { type ContentObject, changeContent, readMeantVersion } from "#content/objects";
import { expectStatus } from "#shell/net";
import { ConfirmationDialog } from "#shell/widgets";
import { approval, type Policy, policyPath } from "./policy.ts";

interface PolicyStatusDialogProps {
  object: ContentObject;
  policy: Policy;
  onClose(): void;
}

/** Asks before a retention policy is approved, or sent back to review. */
export default function PolicyStatusDialog({ object, policy, onClose }: PolicyStatusDialogProps) {
  const isApproved = policy.approved_state === "approved";
  const change = async (done: (succeeded: boolean) => void, signal: AbortSignal) => {
    const version = await readMeantVersion(object);
    if (!version || signal.aborted) return done(false);
    const path = `${policyPath(version, policy)}/approver`;
    done((await changeContent("put", path, approval(policy), expectStatus(201))).ok);
  };
  return (
    <ConfirmationDialog
      dialogOpen
      title="Update policy status"
      buttonCaption={isApproved ? "Send to review" : "Approve"}
      callbackFunction={change}
      onDialogClose={onClose}
    >
      <p>
        Are you sure you want to change the policy status to {isApproved ? "REVIEW" : "APPROVED"} on the{" "}
        {object.category} {object.name}?
      </p>
      <Typography sx={{ color: "soft" }}>{policy.title}</Typography>
    </ConfirmationDialog>
  );
}
