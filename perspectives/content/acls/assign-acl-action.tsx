import { ShieldCheckIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { type ObjectAction, openDialog } from "#perspectives/content/actions";
import { changeRefusal } from "#perspectives/content/objects";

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
