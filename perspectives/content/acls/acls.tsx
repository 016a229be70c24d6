import { BracketsCurlyIcon, ShieldCheckIcon, TrashIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { type AccessList, Permits, readAccessList } from "#content/acls";
import { AclDeleteDialog, ImportDefinitionDialog } from "#content/definitions";
import { loadPages } from "#content/objects";
import { JsonViewer } from "#shell/json";
import { createList, type HeadCell, type ListAction, ListScreen, openDialog } from "#shell/widgets";

const AssignToDialog = lazy(() => import("./assign-to-dialog.tsx"));

const columns: HeadCell<AccessList>[] = [
  { id: "name", label: "Name", sorting: true, filter: true },
  { id: "description", label: "Description", sorting: true, filter: true },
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
  {
    id: "importJson",
    label: "Import JSON",
    icon: BracketsCurlyIcon,
    place: "toolbar",
    tone: "main",
    run: () =>
      openDialog((close) => <ImportDefinitionDialog open kind="acl" onCreateSuccess={closeAfter(close)} />),
  },
  {
    id: "assignAcl",
    label: "Assign ACL",
    icon: ShieldCheckIcon,
    place: "row",
    run: (acl) => openDialog((onClose) => <AssignToDialog acl={acl} onClose={onClose} />),
  },
  {
    id: "deleteObject",
    label: "Delete",
    icon: TrashIcon,
    place: "row",
    tone: "danger",
    key: "Delete",
    run: (acl) =>
      openDialog((close) => <AclDeleteDialog open acl={acl} onDeleteSuccess={closeAfter(close)} />),
  },
];

const closeAfter = (close: () => void) => (changed: boolean) => {
  close();
  if (changed) list.reload();
};

/** The access control lists of the subscription. */
export default function Acls() {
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
