import { StampIcon } from "@phosphor-icons/react";
import { changeRefusal } from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const CreateTraitInstanceDialog = onDemandDialog(() => import("./create-trait-dialog.tsx"));

export const newTraitAction: ObjectAction = {
  id: "newTrait",
  label: "Add trait",
  icon: StampIcon,
  place: "menu",
  off: changeRefusal,
  run: (object) => openDialog((onClose) => <CreateTraitInstanceDialog object={object} onClose={onClose} />),
};
