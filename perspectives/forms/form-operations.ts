/** The steps that the list and the modeler take with the forms client. */
import { saveFile } from "#base/file";
import type { JsonRecord } from "#base/json";
import { dataOr, failure, mapResult, type Result } from "#base/result";
import { callForms } from "#content/forms";
import type { FormExportFile, FormIdentity } from "#forms/client";
import type { FormDefinition } from "#forms/definition";
import { notify } from "#shell/context";
import { confirmReplaceForm } from "./replace-form-dialog.tsx";

/** Makes a version the form's draft, unless the user keeps the present one. Resolves with the draft's reference. */
export async function loadDraft(version: FormIdentity): Promise<string | undefined> {
  const loaded = await callForms("loadForm", version, { quiet: true });
  if (!loaded.ok) notify("error", `Form not found!|loadForm: ${loaded.reason}`);
  return dataOr(loaded, undefined);
}

/** A copy to read or export, which leaves the form's draft alone. */
export const loadCopy = async (version: FormIdentity): Promise<string | undefined> =>
  dataOr(await callForms("loadForm", { ...version, readOnly: true }), undefined);

/** The content of a version. The caller reports a failure. */
export async function readCopy(version: FormIdentity): Promise<Result<FormDefinition>> {
  const copy = await callForms("loadForm", { ...version, readOnly: true }, { quiet: true });
  if (!copy.ok) return copy;
  const form = await callForms("getForm", { localReference: copy.data }, { quiet: true });
  return mapResult(form, ({ data }) => data);
}

export async function downloadForm(localReference: string): Promise<void> {
  const exported = await callForms("exportForm", { localReference });
  if (!exported.ok) return;
  const { namespace, name } = exported.data.data;
  const fileName = namespace && name ? `${namespace}_${name}` : "form_model";
  saveFile(`${fileName}.json`, JSON.stringify(exported.data, null, 2), "text/plain");
}

/** The properties that a draft requires without a field for them, so that nobody can fill them in. */
export async function findRequiredWithoutField(localReference: string): Promise<string[]> {
  const draft = await callForms("getForm", { localReference }, { quiet: true });
  const shown = await callForms("getIncludedFields", { localReference }, { quiet: true });
  if (!draft.ok || !shown.ok) return [];
  const { schema, formSchema } = draft.data.data.content;
  const fields = new Set(shown.data.includedFields.map(({ propertyName }) => propertyName));
  const required = new Set([...(schema?.required ?? []), ...(formSchema?.required ?? [])]);
  return [...required].filter((name) => !fields.has(name));
}

/** The user has chosen to keep the service's form. */
export const keptForm = failure("Not imported. The present form stays as it is.");

/**
 * Saves an exported form to the service. It never replaces a draft with unsaved changes, and asks before it replaces
 * a form of the service. The caller reports a failure.
 */
export async function importForm(json: JsonRecord, signal?: AbortSignal): Promise<Result<string>> {
  // The browser's store for drafts takes only plain numbers.
  const parameters = { form: JSON.parse(JSON.stringify(json)) as FormExportFile };
  const report = await callForms("preImportFormCheck", parameters, { quiet: true });
  if (signal?.aborted) return keptForm;
  if (!report.ok) return report;
  if (report.data.localFormHasUnsavedChanges && !report.data.localFormIsSame)
    return failure("This form has a draft with unsaved changes. Save or discard the draft first.");
  const { remoteFormExists, isImportedFormValid, remoteFormStatus, remoteFormUpdatedBy } = report.data;
  if (remoteFormExists && isImportedFormValid) {
    const { namespace, name } = parameters.form.data;
    const present = {
      name: `${namespace}_${name}`,
      status: remoteFormStatus,
      updatedBy: remoteFormUpdatedBy,
    };
    if (!(await confirmReplaceForm(present))) return keptForm;
  }
  return callForms("importForm", parameters, { quiet: true });
}

/** A form as the JSON views show it. */
export function toViewRecord(form: FormDefinition) {
  const { name, namespace, status, displayName = "", description = "", content } = form;
  const { defaultLocale = "en", versionLabels = [], localizations = {} } = form;
  return {
    name,
    namespace,
    status,
    defaultLocale,
    displayName,
    versionLabels,
    description,
    content,
    localizations,
  };
}
