import { BracketsAngleIcon } from "@phosphor-icons/react";
import { readRecord, readText } from "#base/json";
import { createCmsDefinition, definitionLists, importAction } from "#content/definitions";
import { loadPages, removeContent, useContentChange } from "#content/objects";
import { notify } from "#shell/context";
import {
  addAction,
  createList,
  DeletionDialog,
  deleteAction,
  FormDialog,
  type FormFields,
  type HeadCell,
  type ListAction,
  ListTable,
  requiredText,
  StackedRow,
  TextInput,
  useForm,
} from "#shell/widgets";

interface NewNamespace {
  name: string;
  display_name: string;
  prefix: string;
}

interface Namespace extends NewNamespace {
  /** Its own address, as the service gives it. */
  href: string;
}

function readNamespace(row: unknown): Namespace {
  const { name, display_name, prefix, _links } = readRecord(row);
  return {
    name: readText(name),
    display_name: readText(display_name),
    prefix: readText(prefix),
    href: readText(readRecord(readRecord(_links).self).href),
  };
}

const headCells: HeadCell<Namespace>[] = [
  { id: "name", label: "Name", sorting: true, filter: true },
  { id: "display_name", label: "Display name", sorting: true, filter: true, filterFunc: "lower" },
  { id: "prefix", label: "Prefix", code: true, sorting: true, filter: true },
];

const list = createList<Namespace>({
  rowKey: "name",
  rowsPerPage: 25,
  sort: "name",
  load: loadPages(definitionLists.namespace, headCells, readNamespace),
});

const actions: ListAction<Namespace>[] = [
  importAction("namespace"),
  addAction((onClose) => <CreateNamespaceDialog onClose={onClose} />),
  {
    ...deleteAction(({ name, href }, onClose) => (
      <DeletionDialog
        title={`Delete ${name}`}
        onDelete={(dialog) => dialog.closeIf(removeContent(href, 204))}
        onClose={onClose}
      >
        <p>Are you sure you want to delete the namespace: {name}?</p>
        <p>Its types and traits must be deleted first.</p>
      </DeletionDialog>
    )),
    off: ({ href }) => (href === "" ? "The service gave no address for it" : undefined),
  },
];

const empty: NewNamespace = { name: "", display_name: "", prefix: "" };

const fields: FormFields<NewNamespace> = {
  name: requiredText("Name"),
  display_name: { label: "Display name" },
  prefix: requiredText("Prefix"),
};

async function createNamespace(
  { name, display_name, prefix }: NewNamespace,
  signal: AbortSignal,
): Promise<boolean> {
  const objJson = { name, display_name: display_name || name, prefix };
  const created = await createCmsDefinition({ objJson }, "namespace", true, signal);
  if (created) notify("success", `Created the namespace ${name}.`);
  return created;
}

function CreateNamespaceDialog({ onClose }: { onClose(): void }) {
  const form = useForm(empty, fields);
  return (
    <FormDialog
      form={form}
      width="small"
      title="Create namespace"
      verb="Create"
      onSave={(entered, dialog) => dialog.closeIf(createNamespace(entered, dialog.signal))}
      onClose={onClose}
    >
      <StackedRow form={form} name="name">
        {(field) => <TextInput {...field} code autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="display_name">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="prefix" help="Begins the system names of its types and traits.">
        {(field) => <TextInput {...field} code />}
      </StackedRow>
    </FormDialog>
  );
}

/** The namespaces in which types and traits are defined. */
export default function Namespaces() {
  useContentChange(list.reload);
  return (
    <ListTable
      list={list}
      headCells={headCells}
      actions={actions}
      names={{ one: "namespace", many: "namespaces" }}
      icon={BracketsAngleIcon}
      emptyHint="Add one, or import it as JSON."
    />
  );
}
