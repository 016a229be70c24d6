import { ShieldCheckIcon } from "@phosphor-icons/react";
import { changeRefusal } from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const AclAssignDialog = onDemandDialog(async () => ({
  default: (await import("#content/acls")).AclAssignDialog,
}));

export const assignAclAction: ObjectAction = {
  id: "assignAcl",
  label: "Assign ACL",
  icon: ShieldCheckIcon,
  place: "details",
  off: changeRefusal,
  run: (object) =>
    openDialog((onClose) => <AclAssignDialog target={{ mode: "instance", object }} onClose={onClose} />),
};
