import { ShieldCheckIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { ObjectAction } from "#perspectives/content/actions";
import { changeRefusal } from "#perspectives/content/objects";
import { openDialog } from "#shell/widgets";

const AssignAclDialog = lazy(() => import("./assign-acl-dialog.tsx"));

export const assignAclAction: ObjectAction = {
  id: "assignAcl",
  label: "Assign ACL",
  icon: ShieldCheckIcon,
  place: "details",
  off: changeRefusal,
  run: (object) =>
    openDialog((onClose) => <AssignAclDialog target={{ mode: "instance", object }} onClose={onClose} />),
};
