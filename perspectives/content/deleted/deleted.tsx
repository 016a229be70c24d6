/*
 * Shows the recycle bin as a list with a details panel, from which objects can be restored or
 * deleted for good. The actions only open dialogs, and these make the requests. The list reloads
 * when content changes, which is how a restored or deleted object leaves it. The details start
 * with what the list row knows and are completed by a request for the whole object.
 */
import { ArrowUUpLeftIcon, RecycleIcon, TrashIcon } from "@phosphor-icons/react";
import { loadPages, ObjectName, objectIcon, principalName, useContentChange } from "#content/objects";
import {
  createList,
  type HeadCell,
  type ListAction,
  ListScreen,
  LoadStatus,
  onDemandDialog,
  openDialog,
} from "#shell/widgets";
import { ObjectFacts } from "../details/properties/object-facts.tsx";
import { useWholeObject } from "../details/properties/use-whole-object.ts";
import { type DeletedObject, readDeletedObject } from "./deleted-object.ts";

/**
 * Both dialogs are imported dynamically, so their code is not among the static imports of the
 * list.
 */
const RestoreDialog = onDemandDialog(() => import("./restore-dialog.tsx"));
const DeleteForeverDialog = onDemandDialog(() => import("./delete-forever-dialog.tsx"));

const columns: HeadCell<DeletedObject>[] = [
  {
    id: "name",
    label: "Name",
    sorting: true,
    filter: true,
    filterFunc: "lower",
    renderItem: (object) => <ObjectName object={object} />,
  },
  { id: "type", label: "Type", code: true, secondary: true, sorting: true, filter: true },
  { id: "content_size", label: "Content size", numeric: true, sorting: true },
  { id: "delete_time", label: "Deleted", date: true, sorting: true, filter: true, utcDays: true },
  { id: "deleted_by", label: "Deleted by", renderItem: ({ deleted_by }) => principalName(deleted_by) },
];

/**
 * The latest deletions come first, 25 to a page.
 */
const list = createList<DeletedObject>({
  rowsPerPage: 25,
  sort: "delete_time",
  order: "desc",
  load: loadPages("/cms/deleted", columns, readDeletedObject),
});

const actions: ListAction<DeletedObject>[] = [
  {
    id: "restoreObject",
    label: "Restore",
    icon: ArrowUUpLeftIcon,
    place: "row",
    opens: true,
    // `recursive` is passed as true, so the dialog's option starts ticked.
    run: (object) => openDialog((onClose) => <RestoreDialog object={object} recursive onClose={onClose} />),
  },
  {
    id: "deleteObject",
    label: "Delete",
    icon: TrashIcon,
    place: "row",
    tone: "danger",
    key: "Delete",
    run: (object) => openDialog((onClose) => <DeleteForeverDialog object={object} onClose={onClose} />),
  },
];

/**
 * Objects in the bin are addressed below their own path, with the id encoded as one segment.
 */
const deletedPath = ({ id }: DeletedObject): string => `/cms/deleted/${encodeURIComponent(id)}`;

/**
 * Used with the object's id as its key, so choosing another row mounts it anew and no state of the
 * previous object is carried over.
 */
function DeletedFacts({ object }: { object: DeletedObject }) {
  // Until the whole object has arrived, and also if loading it fails, the facts of the list row
  // are shown.
  const whole = useWholeObject(object, deletedPath(object));
  return (
    <>
      <LoadStatus load={whole} name="properties" />
      <ObjectFacts object={whole.data ?? object} />
    </>
  );
}

/** The recycle bin. */
export default function Deleted() {
  // The list lives outside the component, so it has to be told to reload when content changes
  // elsewhere.
  useContentChange(list.reload);
  return (
    <ListScreen
      list={list}
      headCells={columns}
      actions={actions}
      names={{ one: "deleted object", many: "deleted objects" }}
      icon={RecycleIcon}
      emptyHint="What you recycle in the library can be restored here."
      details={(object) => ({
        icon: objectIcon(object),
        title: object.name,
        tabs: [{ label: "Properties", content: <DeletedFacts key={object.id} object={object} /> }],
      })}
    />
  );
}
