import { Box, FormHelperText } from "@mui/material";
import { useState } from "react";
import { isRecord, type JsonRecord, parseExactJson } from "#base/json";
import { mapResult } from "#base/result";
import { readInstanceVariables, writeVariable } from "#perspectives/process/services";
import { CodeEditor, findJsonError } from "#shell/json";
import { DialogFrame, type RunningDialog, StackedField, saveChanges, TextInput } from "#shell/widgets";
import type { OpenTask } from "./completion.ts";
import {
  type FormReference,
  formatFormReference,
  parseFormReference,
  readTaskConfig,
  storedTaskConfig,
  type TaskConfig,
  taskConfigName,
} from "./task-config.ts";

const toText = (config: JsonRecord): string => JSON.stringify(config, null, 2);

/** Edits the configuration of an instance's tasks: its known keys in fields, and the whole as JSON. */
export function TaskConfigEditor({
  family,
  task,
  variables,
  onClose,
}: OpenTask & { onClose(isSaved: boolean): void }) {
  const [text, setText] = useState(() => toText(storedTaskConfig(variables)));
  const parsed: unknown = findJsonError(text) ? undefined : parseExactJson(text);
  const stored = isRecord(parsed) ? parsed : undefined;
  const { type, payload, form, communication } = readTaskConfig(stored ?? {});
  const change = (key: keyof TaskConfig) => (value: string) =>
    setText(toText({ ...stored, [key]: value || undefined }));
  const save = async ({ signal, closeIf }: RunningDialog) => {
    let latest = variables;
    const isSaved = await saveChanges<JsonRecord>({
      name: "the tasks' configuration",
      original: storedTaskConfig(variables),
      edited: stored ?? {},
      fields: {},
      isData: true,
      read: async () =>
        mapResult(await readInstanceVariables(family, task.instanceId), (now) => {
          latest = now;
          return storedTaskConfig(now);
        }),
      write: (values) =>
        writeVariable(
          family,
          task.instanceId,
          { name: taskConfigName, type: "json", value: values },
          latest.find(({ name }) => name === taskConfigName),
        ),
      signal,
    });
    return closeIf(isSaved);
  };
  return (
    <DialogFrame
      open
      title="Configure the instance's tasks"
      onClose={onClose}
      main={{ label: "Save", run: save, disabled: !stored }}
    >
      <Box
        component="fieldset"
        disabled={!stored}
        sx={{ display: "grid", gridTemplateColumns: "repeat(3, 1fr)", gap: 3, m: 0, p: 0, border: 0 }}
      >
        <FormReferenceInput objectId={form} setObjectId={change("form")} />
        <StackedField label="Payload variable" hint="Holds the form's data">
          {(field) => <TextInput {...field} code value={payload} onChange={change("payload")} />}
        </StackedField>
        <StackedField label="Type" hint="Such as capture_file">
          {(field) => <TextInput {...field} code value={type} onChange={change("type")} />}
        </StackedField>
        <StackedField label="Communication ID" hint="Shown in the document editor">
          {(field) => <TextInput {...field} code value={communication} onChange={change("communication")} />}
        </StackedField>
      </Box>
      <Box
        sx={{ height: 160, mt: 3, py: 2, overflow: "auto", border: 1, borderColor: "edge", borderRadius: 1 }}
      >
        <CodeEditor isJson label={taskConfigName} value={text} onChange={setText} />
      </Box>
      <FormHelperText error>{stored ? " " : "Enter a JSON object."}</FormHelperText>
    </DialogFrame>
  );
}

const referenceLabels: [keyof FormReference, string][] = [
  ["namespace", "Form namespace"],
  ["name", "Form name"],
  ["version", "Version (optional)"],
];

interface FormReferenceInputProps {
  objectId: string;
  setObjectId(reference: string): void;
}

/** A field for each part of a form reference. */
function FormReferenceInput({ objectId, setObjectId }: FormReferenceInputProps) {
  // Kept apart while they are typed: in "my___form" the first part's last "_" would pass to the second.
  const [typed, setTyped] = useState(() => parseFormReference(objectId));
  const reference = formatFormReference(typed) === objectId ? typed : parseFormReference(objectId);
  const change = (next: FormReference) => {
    setTyped(next);
    setObjectId(formatFormReference(next));
  };
  return referenceLabels.map(([part, label]) => (
    <StackedField key={part} label={label}>
      {(field) => (
        <TextInput
          {...field}
          code
          value={reference[part]}
          onChange={(value) => change({ ...reference, [part]: value })}
        />
      )}
    </StackedField>
  ));
}
