/** The dialogs of a form's row. */
import { Typography } from "@mui/material";
import { useRef, useState } from "react";
import { formatDateTimes } from "#base/date";
import { callForms, type FormChoice, RuntimeForm, type RuntimeFormHandle, wholeList } from "#content/forms";
import type { FormDataResult, FormIdentity, FormMetadata } from "#forms/client";
import type { FormDefinition } from "#forms/definition";
import { JsonViewer } from "#shell/json";
import {
  askToConfirm,
  CheckInput,
  DialogFrame,
  LoadStatus,
  type RunningDialog,
  useLoad,
} from "#shell/widgets";
import { readCopy, toViewRecord } from "../form-operations.ts";

export type JsonView = "Schema" | "Design" | "Form";

interface FormJsonDialogProps {
  name?: string;
  version: FormIdentity;
  view: JsonView;
  onClose(): void;
}

export function FormJsonDialog({ name, version, view, onClose }: FormJsonDialogProps) {
  const form = useLoad("form", () => readCopy(version));
  return (
    <DialogFrame open width="large" title={`${view} JSON of ${name}`} closeLabel="Close" onClose={onClose}>
      <LoadStatus load={form} name="form" skeleton />
      {form.data && <JsonViewer jsonValue={viewOf(form.data, view)} />}
    </DialogFrame>
  );
}

function viewOf(form: FormDefinition, view: JsonView): unknown {
  if (view === "Form") return toViewRecord(form);
  const { schema, additionalSchemas, formSchema, additionalFormSchemas, design } = form.content;
  if (view === "Design") return design;
  const schemas = Object.entries({ schema, additionalSchemas, formSchema, additionalFormSchemas });
  return Object.fromEntries(schemas.filter(([, value]) => value !== undefined));
}

/** Lets the developer fill a form in, and shows the data and the problems that it gives. */
export function InstantiateDialog({
  name,
  form,
  onClose,
}: {
  name?: string;
  form: FormChoice;
  onClose(): void;
}) {
  const handle = useRef<RuntimeFormHandle>(null);
  const [result, setResult] = useState<FormDataResult>();
  const showData = async (dialog: RunningDialog) => {
    const filled = await handle.current?.getFormData();
    return dialog.stay(() => setResult(filled && { formData: filled.formData, problems: filled.problems }));
  };
  return (
    <DialogFrame
      open
      width="large"
      title={`Fill in ${name}`}
      hasEntries={false}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Get form data", run: showData }}
    >
      <RuntimeForm id="instantiated-form" form={form} ref={handle} />
      {result && (
        <section aria-label="Form data" ref={(section) => section?.scrollIntoView({ block: "nearest" })}>
          <Typography variant="h3">Form data</Typography>
          <JsonViewer jsonValue={result} />
        </section>
      )}
    </DialogFrame>
  );
}

interface DeleteFormDialogProps {
  form: FormMetadata;
  allVersions: boolean;
  onDeleted(): void;
  onClose(): void;
}

export function DeleteFormDialog({ form, allVersions, onDeleted, onClose }: DeleteFormDialogProps) {
  const [force, setForce] = useState(false);
  const drafts = useLoad("drafts", () => callForms("listLocalForms", {}, { quiet: true }));
  const losesDraft = drafts.data?.some(
    ({ metadata: { id, version, hasUnsavedChanges } }) =>
      hasUnsavedChanges && id === form.id && (allVersions || version.id === form.version.id),
  );
  const run = async ({ signal, stay, closeIf }: RunningDialog) => {
    if ((allVersions && !(await confirmNewer(form))) || signal.aborted) return stay();
    const versions = allVersions ? { allVersions } : { versionId: form.version.id };
    const deleted = await callForms("deleteRemoteForm", {
      definitionId: form.id,
      force,
      deleteLocal: true,
      ...versions,
    });
    if (deleted.ok) onDeleted();
    return closeIf(deleted.ok);
  };
  return (
    <DialogFrame
      open
      width="small"
      title={`Delete form ${form.name}`}
      onClose={onClose}
      main={{ label: "Delete", danger: true, run, disabled: drafts.status === "loading" }}
    >
      <p>
        Are you sure you want to permanently delete {allVersions ? "all versions" : "the current version"} of
        the form <strong>{form.name}</strong>? If it's state is published, you will need to force the
        deletion.
      </p>
      <p>Tasks that show {allVersions ? "it" : "this version"} lose their form.</p>
      {losesDraft && <p>Your draft of this form is deleted too, with its unsaved changes.</p>}
      <CheckInput label="Force" value={force} onChange={setForce} />
    </DialogFrame>
  );
}

/** Asks if the form has a newer version than the list shows. Somebody may also have given it another name. */
async function confirmNewer({ id, version }: FormMetadata): Promise<boolean> {
  const stored = await callForms("listRemoteForms", { size: wholeList });
  if (!stored.ok) return false;
  const latest = stored.data.forms.find((form) => form.id === id);
  if (!latest || !isNewer(latest.version, version)) return true;
  const { updatedBy, updateTime } = latest.version;
  return askToConfirm({
    title: `Delete the latest version of ${latest.name}`,
    verb: "Delete",
    danger: true,
    content: `Your list shows an older version. ${updatedBy || "Somebody"} saved the latest on ${formatDateTimes(updateTime, false)}. It is deleted with the others.`,
  });
}

const isNewer = (version: FormMetadata["version"], than: FormMetadata["version"]): boolean =>
  Date.parse(version.updateTime ?? "") > Date.parse(than.updateTime ?? "");
