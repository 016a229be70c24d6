import { ArchiveIcon, ArrowUUpLeftIcon, CheckIcon, HandPalmIcon, TrashIcon } from "@phosphor-icons/react";
import { formatDateTimes } from "#base/date";
import type { ContentObject } from "#content/objects";
import { useAppContext } from "#shell/context";
import {
  BorderedPanel,
  divider,
  type FooterButton,
  NameValueRow,
  onDemandDialog,
  openDialog,
  Tag,
} from "#shell/widgets";
import type { Policy } from "./policy.ts";
import { nameWidth, PolicyDetails } from "./policy-details.tsx";

const DeletePolicyDialog = onDemandDialog(() => import("./delete-policy-dialog.tsx"));
const PolicyStatusDialog = onDemandDialog(() => import("./policy-status-dialog.tsx"));

const remove: FooterButton = { color: "error", title: "Delete", icon: TrashIcon };
const approve: FooterButton = { color: "primary", title: "Approve", icon: CheckIcon };
const review: FooterButton = { color: "inherit", title: "Send to review", icon: ArrowUUpLeftIcon };

/** A retention policy or a hold on an object, with what can be done about it. */
export function PolicyPanel({ object, policy }: { object: ContentObject; policy: Policy }) {
  const people = useAppContext((appCtx) => appCtx.cmsUsers);
  const { kind, title, approved_state, approved_date, approver } = policy;
  const isApproved = approved_state === "approved";
  const by = people.find(({ id }) => id === approver)?.email ?? approver;
  return (
    <BorderedPanel
      icon={kind === "retention" ? ArchiveIcon : HandPalmIcon}
      title={title}
      footerButtons={kind === "retention" ? [remove, isApproved ? review : approve] : [remove]}
      outAction={(button) => {
        const Dialog = button === remove ? DeletePolicyDialog : PolicyStatusDialog;
        openDialog((onClose) => <Dialog object={object} policy={policy} onClose={onClose} />);
      }}
    >
      <PolicyDetails inObject={policy} />
      {kind === "retention" && (
        <>
          <NameValueRow inName={divider} />
          <NameValueRow
            inName="Status"
            inMinWidth={nameWidth}
            inValue={<Tag tone={isApproved ? "done" : "warn"}>{isApproved ? "Approved" : "In review"}</Tag>}
          />
          {isApproved && (
            <>
              <NameValueRow inName="Approved by" inValue={by} inMinWidth={nameWidth} />
              <NameValueRow
                inName="Approved"
                inValue={formatDateTimes(approved_date, false)}
                inMinWidth={nameWidth}
              />
            </>
          )}
        </>
      )}
    </BorderedPanel>
  );
}
