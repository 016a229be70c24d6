import { FormHelperText } from "@mui/material";
import { useState } from "react";
import { callForms, wholeList } from "#content/forms";
import { appContext } from "#shell/context";
import { DialogFrame, FieldGrid, type RunningDialog } from "#shell/widgets";
import { type FormSettings, SettingsFields, splitLabels } from "../form-settings.tsx";
import { SchemaEditor } from "../schema/schema-editor.tsx";
import { createSchemas } from "../schema/schema-edits.ts";
import { toCreateParameters } from "./parameters.ts";

const emptySettings: FormSettings = {
  namespace: "",
  name: "",
  displayName: "",
  description: "",
  versionLabels: "",
  defaultLocale: "en",
};

interface CreateFormDialogProps {
  onCreated(localReference: string): void;
  onClose(): void;
}

/** Makes a form with a control for each property of its schema, and saves it. */
export default function CreateFormDialog({ onCreated, onClose }: CreateFormDialogProps) {
  const [settings, setSettings] = useState(emptySettings);
  const [schemas, setSchemas] = useState(createSchemas);
  const [isSchemaValid, setSchemaValid] = useState(true);
  const [problem, setProblem] = useState("");
  const create = async ({ signal, stay, close }: RunningDialog) => {
    const entered = { ...settings, versionLabels: splitLabels(settings.versionLabels) };
    const parameters = toCreateParameters(entered, schemas, appContext().config.forms);
    const { namespace, name } = parameters;
    if (await isNameTaken({ namespace, name }))
      return stay(() => setProblem(`The namespace ${namespace} already has a form ${name}.`));
    if (signal.aborted) return stay();
    const created = await callForms("createForm", parameters);
    if (!created.ok) return stay();
    // The draft opens also when the service refuses it, and can be saved from there.
    await callForms("saveForm", { localReference: created.data });
    return close(() => onCreated(created.data));
  };
  return (
    <DialogFrame
      open
      width="large"
      title="Create form"
      onClose={onClose}
      main={{ label: "Create", run: create, disabled: !isSchemaValid }}
    >
      <FieldGrid columns={3} sx={{ mb: 3 }}>
        <SettingsFields isNew value={settings} onChange={setSettings} />
        {problem && (
          <FormHelperText error role="alert" className="whole">
            {problem}
          </FormHelperText>
        )}
      </FieldGrid>
      <SchemaEditor value={schemas} onChange={setSchemas} onValidity={setSchemaValid} />
    </DialogFrame>
  );
}

/** A new form would replace the draft of that name, and the service would refuse it. */
async function isNameTaken(identity: { namespace: string; name: string }): Promise<boolean> {
  const [local, remote] = await Promise.all([
    callForms("listLocalForms", identity, { quiet: true }),
    // The service's filter may match more than the exact name.
    callForms("listRemoteForms", { ...identity, size: wholeList }, { quiet: true }),
  ]);
  return (
    (local.ok && local.data.some(({ metadata }) => metadata.hasUnsavedChanges)) ||
    (remote.ok && remote.data.forms.some(({ name }) => name === identity.name))
  );
}
