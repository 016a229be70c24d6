import { ShieldCheckIcon } from "@phosphor-icons/react";
import { type AccessList, Permits, readAccessList } from "#content/acls";
import { AclDeleteDialog, importAction } from "#content/definitions";
import { loadPages, useContentChange } from "#content/objects";
import { JsonViewer } from "#shell/json";
import {
  createList,
  deleteAction,
  type HeadCell,
  type ListAction,
  ListScreen,
  onDemandDialog,
  openDialog,
} from "#shell/widgets";

const AssignToDialog = onDemandDialog(() => import("./assign-to-dialog.tsx"));

const columns: HeadCell<AccessList>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterFunc: "lower" },
  { id: "description", label: "Description", sorting: true, filter: true, filterFunc: "lower" },
  {
    id: "permits",
    label: "Permits",
    secondary: true,
    renderItem: ({ permits }) => permits.map(({ name }) => name).join(", "),
  },
];

const list = createList<AccessList>({
  rowsPerPage: 25,
  sort: "name",
  load: loadPages("/cms/permissions", columns, readAccessList),
});

const actions: ListAction<AccessList>[] = [
  { ...importAction("acl"), tone: "main" },
  {
    id: "assignAcl",
    label: "Assign ACL",
    icon: ShieldCheckIcon,
    place: "row",
    run: (acl) => openDialog((onClose) => <AssignToDialog acl={acl} onClose={onClose} />),
  },
  deleteAction((acl, close) => <AclDeleteDialog open acl={acl} onDeleteSuccess={close} />),
];

/** The access control lists of the subscription. */
export default function Acls() {
  useContentChange(list.reload);
  return (
    <ListScreen
      list={list}
      headCells={columns}
      actions={actions}
      names={{ one: "ACL", many: "ACLs" }}
      icon={ShieldCheckIcon}
      emptyHint="Import one as JSON."
      details={(acl) => ({
        icon: ShieldCheckIcon,
        title: acl.name,
        tabs: [
          { label: "Permits", content: <Permits acl={acl} /> },
          { label: "Definition", content: <JsonViewer jsonValue={acl.definition} /> },
        ],
      })}
    />
  );
}
