import { ArrowSquareOutIcon } from "@phosphor-icons/react";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  joinFilters,
  principalName,
  readContentObject,
  readPage,
} from "#content/objects";
import { DialogFrame, DialogList, type HeadCell, ListTable, type RowAction, useList } from "#shell/widgets";
import { filesPath, type SavedKind } from "./saved-file.ts";

const columns: HeadCell<ContentObject>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterFunc: "all" },
  { id: "update_time", label: "Updated", date: true, sorting: true },
  { id: "updated_by", label: "Updated by", renderItem: ({ updated_by }) => principalName(updated_by) },
];

interface OpenSavedDialogProps {
  kind: SavedKind;
  /** Answers true when the file is open, which closes the dialog. */
  onOpen(id: string): Promise<boolean>;
  onClose(): void;
}

/** Picks one of the saved files of a kind. */
export function OpenSavedDialog({ kind, onOpen, onClose }: OpenSavedDialogProps) {
  const { one, many } = kind.names;
  const list = useList<ContentObject>({
    sort: "update_time",
    order: "desc",
    load: ({ filters, ...query }) =>
      readPage(
        filesPath,
        {
          ...query,
          filter: joinFilters(
            "latest eq 'true'",
            cmsCondition("description", "eq", kind.description),
            buildCmsFilterExpression(filters, columns),
          ),
        },
        readContentObject,
      ),
  });
  const selected = list.useState(({ selectedRow }) => selectedRow);
  const open = async ({ id }: ContentObject) => {
    if (await onOpen(id)) onClose();
  };
  const openAction: RowAction<ContentObject> = {
    id: "open",
    label: "Open",
    icon: ArrowSquareOutIcon,
    place: "row",
    opens: true,
    run: open,
  };
  return (
    <DialogFrame
      open
      title={`Open ${one}`}
      onClose={onClose}
      main={{ label: "Open", disabled: !selected, run: () => selected && open(selected) }}
    >
      <DialogList>
        <ListTable
          list={list}
          headCells={columns}
          actions={[openAction]}
          icon={kind.icon}
          names={{ one: `saved ${one}`, many: `saved ${many}` }}
          emptyHint={`The ${many} that you save appear here.`}
        />
      </DialogList>
    </DialogFrame>
  );
}
