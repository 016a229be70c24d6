import { StampIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { type ObjectAction, openDialog } from "#perspectives/content/actions";
import { changeRefusal } from "#perspectives/content/objects";

const CreateTraitDialog = lazy(() => import("./create-trait-dialog.tsx"));

export const newTraitAction: ObjectAction = {
  id: "newTrait",
  label: "Add trait",
  icon: StampIcon,
  place: "menu",
  off: changeRefusal,
  run: (object) => openDialog((onClose) => <CreateTraitDialog object={object} onClose={onClose} />),
};
