import { Box } from "@mui/material";
import {
  ArrowSquareOutIcon,
  BracketsCurlyIcon,
  ExportIcon,
  PlayIcon,
  PlusIcon,
  TextboxIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { readRecord } from "#base/json";
import { createTurns } from "#base/load";
import { mapResult } from "#base/result";
import { callForms } from "#content/forms";
import type { FormMetadata } from "#forms/client";
import { appContext, notify } from "#shell/context";
import {
  createList,
  type HeadCell,
  ImportJsonDialog,
  importToolbar,
  type ListAction,
  ListTable,
  onDemandDialog,
  openDialog,
  type RowAction,
  type RunningDialog,
  readJsonFile,
} from "#shell/widgets";
import { downloadForm, importForm, keptForm, loadCopy, loadDraft } from "../form-operations.ts";
import { StatusTag } from "../status-tag.tsx";
import { DeleteFormDialog, FormJsonDialog, InstantiateDialog, type JsonView } from "./form-dialogs.tsx";
import { toListParameters } from "./parameters.ts";
import { UnsavedDrafts } from "./unsaved-drafts.tsx";

const CreateFormDialog = onDemandDialog(() => import("./create-form-dialog.tsx"));

/** With the members of its version beside its own, where the columns find them. */
type FormRow = FormMetadata & Omit<FormMetadata["version"], "id">;

const forms = createList<FormRow>({
  load: async (query) =>
    mapResult(
      await callForms("listRemoteForms", toListParameters(query), { quiet: true }),
      ({ forms, total }) => ({
        rows: forms.map((form) => ({ ...form.version, ...form })),
        total,
      }),
    ),
});

const searchable = { sorting: true, filter: true, filterOperators: ["eq"] };

const headCells: HeadCell<FormRow>[] = [
  { id: "name", label: "Name", code: true, ...searchable },
  { id: "namespace", label: "Namespace", code: true, ...searchable },
  { id: "displayName", label: "Display name", sorting: true },
  {
    id: "status",
    label: "Status",
    ...searchable,
    filterValues: [
      { val: "DRAFT", label: "Draft" },
      { val: "PUBLISHED", label: "Published" },
    ],
    renderItem: ({ status }) => <StatusTag status={status} />,
  },
  { id: "versionLabels", label: "Version labels", repeating: true, secondary: true, ...searchable },
  { id: "updatedBy", label: "Updated by", sorting: true, secondary: true },
  { id: "updateTime", label: "Updated", date: true, sorting: true },
];

/** The forms of the service, below the local drafts that have unsaved changes. */
export function FormsModelerList({ onOpen }: { onOpen(localReference: string): void }) {
  const answer = forms.useState((state) => state.answer);
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <UnsavedDrafts version={answer} onOpen={onOpen} />
      <Box sx={{ display: "flex", flex: 1, minHeight: 0 }}>
        <ListTable
          list={forms}
          headCells={headCells}
          actions={[...toolbarActions(onOpen), ...rowActions(onOpen)]}
          icon={TextboxIcon}
          names={{ one: "form", many: "forms" }}
          emptyHint="Add one, or import it from a file."
        />
      </Box>
    </Box>
  );
}

function toolbarActions(onOpen: (localReference: string) => void): ListAction<FormRow>[] {
  const importJson = async (json: object, dialog: RunningDialog) => {
    const imported = await importForm(readRecord(json), dialog.signal);
    if (!imported.ok && imported !== keptForm) notify("error", `importForm|${imported.reason}`);
    void forms.reload();
    return dialog.closeIf(imported.ok);
  };
  const imports = importToolbar({
    show: () => appContext().config.forms.allow_form_model_import !== false,
    jsonDialog: (close) => <ImportJsonDialog open onSave={importJson} onClose={close} />,
    fileTypes: ".json",
    read: readJsonFile,
    store: importForm,
    onImported: forms.reload,
  });
  return imports.toSpliced(1, 0, {
    id: "addNew",
    label: "Add new",
    icon: PlusIcon,
    place: "toolbar",
    tone: "main",
    show: () => appContext().config.forms.allow_form_model_save !== false,
    run: () => openDialog((onClose) => <CreateFormDialog onCreated={onOpen} onClose={onClose} />),
  });
}

const startOpening = createTurns();

const rowActions = (onOpen: (localReference: string) => void): RowAction<FormRow>[] => [
  {
    id: "modelerView",
    label: "Open",
    icon: ArrowSquareOutIcon,
    place: "row",
    opens: true,
    async run(row) {
      const isLast = startOpening();
      const localReference = await loadDraft(versionOf(row));
      if (localReference && isLast()) onOpen(localReference);
    },
  },
  {
    id: "instantiateForm",
    label: "Fill in",
    icon: PlayIcon,
    place: "row",
    run: (row) =>
      openDialog((onClose) => <InstantiateDialog name={row.name} form={versionOf(row)} onClose={onClose} />),
  },
  {
    id: "exportForm",
    label: "Export",
    icon: ExportIcon,
    place: "row",
    async run(row) {
      const localReference = await loadCopy(versionOf(row));
      if (localReference) await downloadForm(localReference);
    },
  },
  jsonAction("schemaJson", "Schema"),
  jsonAction("designJson", "Design"),
  jsonAction("formJson", "Form"),
  deleteAction(false),
  deleteAction(true),
];

const jsonAction = (id: string, view: JsonView): RowAction<FormRow> => ({
  id,
  label: `${view} JSON`,
  icon: BracketsCurlyIcon,
  place: "menu",
  run: (row) =>
    openDialog((onClose) => (
      <FormJsonDialog name={row.name} version={versionOf(row)} view={view} onClose={onClose} />
    )),
});

const deleteAction = (allVersions: boolean): RowAction<FormRow> => ({
  id: allVersions ? "deleteAllForm" : "deleteForm",
  label: allVersions ? "Delete all versions" : "Delete version",
  icon: TrashIcon,
  place: allVersions ? "menu" : "row",
  tone: "danger",
  key: allVersions ? undefined : "Delete",
  run: (row) =>
    openDialog((onClose) => (
      <DeleteFormDialog form={row} allVersions={allVersions} onDeleted={forms.reload} onClose={onClose} />
    )),
});

const versionOf = ({ id, version }: FormMetadata) => ({ definitionId: id, versionId: version.id });
