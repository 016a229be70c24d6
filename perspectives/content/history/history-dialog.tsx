import { CalendarPlusIcon, ClockCounterClockwiseIcon } from "@phosphor-icons/react";
import type { ContentObject } from "#content/objects";
import {
  DialogFrame,
  DialogList,
  type HeadCell,
  ListTable,
  NameValueRows,
  openDialog,
  type ToolbarAction,
  useList,
} from "#shell/widgets";
import AddEventDialog from "./add-event-dialog.tsx";
import { type HistoryEvent, historyPath, loadHistory } from "./history-event.ts";

const columns: HeadCell<HistoryEvent>[] = [
  { id: "action_name", label: "Action", code: true, maxWidth: 180 },
  { id: "event_time", label: "Time", date: true },
  { id: "event_user", label: "User", maxWidth: 180 },
  { id: "event_message", label: "Message" },
  { id: "event_status", label: "Status", maxWidth: 100, secondary: true },
];

interface EventsDialogProps {
  name: string;
  /** Address of the list of events. */
  path: string;
  actions?: readonly ToolbarAction[];
  onClose(): void;
}

/** What happened to an object or a definition, the newest first. */
export function EventsDialog({ name, path, actions, onClose }: EventsDialogProps) {
  const list = useList<HistoryEvent>({ load: (query) => loadHistory(path, query) });
  return (
    <DialogFrame open width="large" title={`History of ${name}`} closeLabel="Close" onClose={onClose}>
      <DialogList>
        <ListTable
          list={list}
          headCells={columns}
          icon={ClockCounterClockwiseIcon}
          names={{ one: "event", many: "events" }}
          actions={actions}
          rowCollapseChildren={({ event_source, event_application, additional_data }) => (
            <NameValueRows
              inMinWidth={110}
              rows={[
                ["Source", event_source],
                ["Application", event_application],
                ["Additional data", additional_data],
              ]}
            />
          )}
        />
      </DialogList>
    </DialogFrame>
  );
}

/** The events of an object, to which the user can add one. */
export default function HistoryDialog({ object, onClose }: { object: ContentObject; onClose(): void }) {
  const addEvent: ToolbarAction = {
    id: "addHistory",
    label: "Add event",
    icon: CalendarPlusIcon,
    place: "toolbar",
    run() {
      onClose();
      openDialog((close) => <AddEventDialog object={object} onClose={close} />);
    },
  };
  return (
    <EventsDialog name={object.name} path={historyPath(object)} actions={[addEvent]} onClose={onClose} />
  );
}
