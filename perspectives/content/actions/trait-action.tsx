import { StampIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { changeRefusal } from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { openDialog } from "#shell/widgets";

const CreateTraitInstanceDialog = lazy(() => import("./create-trait-dialog.tsx"));

export const newTraitAction: ObjectAction = {
  id: "newTrait",
  label: "Add trait",
  icon: StampIcon,
  place: "menu",
  off: changeRefusal,
  run: (object) => openDialog((onClose) => <CreateTraitInstanceDialog object={object} onClose={onClose} />),
};
