import { CalendarPlusIcon, ClockCounterClockwiseIcon } from "@phosphor-icons/react";
import type { ObjectAction } from "#perspectives/content/actions";
import { onDemandDialog, openDialog } from "#shell/widgets";

const HistoryDialog = onDemandDialog(() => import("./history-dialog.tsx"));
const AddEventDialog = onDemandDialog(() => import("./add-event-dialog.tsx"));

export const historyAction: ObjectAction = {
  id: "viewHistory",
  label: "History",
  icon: ClockCounterClockwiseIcon,
  place: "menu",
  run: (object) => openDialog((onClose) => <HistoryDialog object={object} onClose={onClose} />),
};

export const addEventAction: ObjectAction = {
  id: "addHistory",
  label: "Add event",
  icon: CalendarPlusIcon,
  place: "menu",
  run: (object) => openDialog((onClose) => <AddEventDialog object={object} onClose={onClose} />),
};
