import { ArrowSquareOutIcon, PencilSimpleIcon, RecycleIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  changeRefusal,
  deleteRefusal,
  joinFilters,
  principalName,
  readCmsPage,
  readContentObject,
  recycleObject,
  useContentChange,
} from "#content/objects";
import {
  DeletionDialog,
  DialogFrame,
  DialogList,
  type HeadCell,
  ListTable,
  type RowAction,
  useList,
  useRunSignal,
} from "#shell/widgets";
import { RenameDialog } from "./rename-dialog.tsx";
import { filesPath, type SavedKind } from "./saved-file.ts";

const columns: HeadCell<ContentObject>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterFunc: "all" },
  { id: "update_time", label: "Updated", date: true, sorting: true },
  { id: "updated_by", label: "Updated by", renderItem: ({ updated_by }) => principalName(updated_by) },
];

interface OpenSavedDialogProps {
  kind: SavedKind;
  /** Answers true when the file is open, which closes the dialog. Once the signal has aborted, it opens nothing. */
  onOpen(id: string, signal: AbortSignal): Promise<boolean>;
  /** The file that is open now. */
  current: ContentObject | null;
  /** Called when that file has another name; with null when it was recycled. */
  onCurrentChange(file: ContentObject | null): void;
  onClose(): void;
}

/** Picks one of the saved files of a kind, which can also be renamed and deleted. */
export function OpenSavedDialog({ kind, onOpen, current, onCurrentChange, onClose }: OpenSavedDialogProps) {
  const { one, many } = kind.names;
  const list = useList<ContentObject>({
    sort: "update_time",
    order: "desc",
    load: ({ filters, ...query }) =>
      readCmsPage(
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
  useContentChange(list.reload);
  const [question, setQuestion] = useState<{ about: "name" | "deletion"; file: ContentObject } | null>(null);
  const selected = list.useState(({ selectedRow }) => selectedRow);
  const runSignal = useRunSignal();
  const open = async ({ id }: ContentObject) => {
    if (await onOpen(id, runSignal())) onClose();
  };
  const actions: RowAction<ContentObject>[] = [
    { id: "open", label: "Open", icon: ArrowSquareOutIcon, place: "row", opens: true, run: open },
    {
      id: "rename",
      label: "Rename",
      icon: PencilSimpleIcon,
      place: "row",
      off: changeRefusal,
      run: (file) => setQuestion({ about: "name", file }),
    },
    {
      id: "recycle",
      label: "Recycle",
      icon: RecycleIcon,
      place: "row",
      key: "Delete",
      off: deleteRefusal,
      run: (file) => setQuestion({ about: "deletion", file }),
    },
  ];
  if (question) {
    const { about, file } = question;
    const close = () => setQuestion(null);
    const follow = (changed: ContentObject | null) => {
      if (file.id === current?.id) onCurrentChange(changed);
    };
    if (about === "name") return <RenameDialog kind={kind} file={file} onRenamed={follow} onClose={close} />;
    return (
      <DeletionDialog
        title={`Recycle ${file.name}`}
        verb="Recycle"
        onDelete={async (dialog) => {
          const isRecycled = await recycleObject(file, true);
          if (isRecycled) follow(null);
          return dialog.closeIf(isRecycled);
        }}
        onClose={close}
      >
        It can be restored from the recycle bin.
      </DeletionDialog>
    );
  }
  return (
    <DialogFrame
      open
      title={`Open ${one}`}
      onClose={onClose}
      main={{
        label: "Open",
        disabled: !selected,
        run: (dialog) => dialog.closeIf(!!selected && onOpen(selected.id, dialog.signal)),
      }}
    >
      <DialogList>
        <ListTable
          list={list}
          headCells={columns}
          actions={actions}
          icon={kind.icon}
          names={{ one: `saved ${one}`, many: `saved ${many}` }}
          emptyHint={`The ${many} that you save appear here.`}
        />
      </DialogList>
    </DialogFrame>
  );
}
