import { ChatTextIcon, CheckCircleIcon, InfoIcon, PencilSimpleIcon, PlayIcon } from "@phosphor-icons/react";
import { notify } from "#shell/context";
import { JsonViewer } from "#shell/json";
import {
  createList,
  DialogFrame,
  type HeadCell,
  LabelledSwitch,
  type ListAction,
  ListTable,
  openDialog,
  Tag,
  type TagTone,
} from "#shell/widgets";
import { EditorDialog } from "./editor-dialog.tsx";
import { CommunicationGenerateDialog } from "./generate-dialog.tsx";
import {
  approveResource,
  type DesignResource,
  isCommunication,
  loadResources,
  type ResourceScope,
} from "./resources.ts";

const list = createList<DesignResource, ResourceScope>({
  scope: { justComms: true, latestVersion: true },
  load: loadResources,
});

const stateTones: Record<string, TagTone> = { DRAFT: "neutral", REVIEW: "warn", APPROVED: "done" };

const equalsFilter = { filter: true, filterOperators: ["eq"] };

const headCells: HeadCell<DesignResource>[] = [
  { id: "name", label: "Name", sorting: true, ...equalsFilter },
  {
    id: "state",
    label: "State",
    sorting: true,
    ...equalsFilter,
    filterValues: Object.keys(stateTones).map((val) => ({ val, label: val })),
    renderItem: ({ state }) => <Tag tone={stateTones[state]}>{state}</Tag>,
  },
  { id: "type", label: "Type", code: true, sorting: true, ...equalsFilter },
  { id: "modifiedDate", label: "Updated", date: true, sorting: true, secondary: true },
  { id: "id", label: "ID", code: true, secondary: true, ...equalsFilter },
];

async function approve(resource: DesignResource): Promise<void> {
  const result = await approveResource(resource);
  if (!result.ok) notify("error", result.reason);
  // Also after a failure: a draft may have got as far as its review.
  await list.reload();
}

const actions: ListAction<DesignResource>[] = [
  {
    id: "generate",
    label: "Generate",
    icon: PlayIcon,
    place: "row",
    opens: true,
    show: isCommunication,
    run: (row) => openDialog((close) => <CommunicationGenerateDialog communication={row} onClose={close} />),
  },
  {
    id: "editComm",
    label: "Edit",
    icon: PencilSimpleIcon,
    place: "row",
    show: isCommunication,
    run: (row) =>
      openDialog((close) => (
        <EditorDialog
          communication={row}
          onClose={() => {
            close();
            void list.reload();
          }}
        />
      )),
  },
  { id: "approve", label: "Approve", icon: CheckCircleIcon, place: "row", run: approve },
  {
    id: "info",
    label: "Details",
    icon: InfoIcon,
    place: "row",
    opens: true,
    run: ({ name, json }) =>
      openDialog((close) => (
        <DialogFrame open title={name} closeLabel="Close" onClose={close}>
          <JsonViewer jsonValue={json} />
        </DialogFrame>
      )),
  },
];

/** The design resources of the configured domain. */
export default function DASResources() {
  const scope = list.useState((state) => state.scope);
  return (
    <ListTable
      list={list}
      headCells={headCells}
      actions={actions}
      icon={ChatTextIcon}
      names={
        scope.justComms
          ? { one: "communication", many: "communications" }
          : { one: "resource", many: "resources" }
      }
      toolbar={
        <LabelledSwitch
          labelText="Communications only"
          value={scope.justComms}
          setValue={(justComms) => list.change({ scope: { ...scope, justComms } })}
        />
      }
    />
  );
}
