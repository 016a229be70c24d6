import { Checkbox, FormControlLabel, FormHelperText, styled } from "@mui/material";
import { useRef, useState } from "react";
import type { JsonRecord } from "#base/json";
import { type Result, success } from "#base/result";
import { describeProblems, RuntimeForm, type RuntimeFormHandle } from "#content/forms";
import { toWorkflowVariables } from "#content/variables";
import { findFailure, linkToInstance } from "#perspectives/process/instances";
import {
  type Definition,
  findStartForm,
  type ProcessInstance,
  type ServiceFamily,
  startInstance,
} from "#perspectives/process/services";
import { areComplete, VariableRows } from "#perspectives/process/variables";
import { notify } from "#shell/context";
import {
  DialogFrame,
  LoadStatus,
  type RunningDialog,
  StackedField,
  TextInput,
  type TypedValue,
  useLoad,
} from "#shell/widgets";
import type { KnownVariable } from "./known-variables.ts";
import { defaultValuesOf, readStartForm } from "./start-form.ts";

const Fields = styled("div")({
  display: "grid",
  gap: 16,
  "& .options": { display: "flex", gap: 16 },
});

async function reportStart(family: ServiceFamily, instance: ProcessInstance): Promise<void> {
  const failure = await findFailure(family, instance.id);
  const message = `Instance started with id: ${instance.id}`;
  const link = linkToInstance(family, instance);
  if (failure) notify("error", `${message}. It ${failure}`, link);
  else notify("success", message, link);
}

interface StartDialogProps {
  family: ServiceFamily;
  name: string;
  definition: Definition;
  /** Reads the variables that the model names, with their default values. */
  readVariables(): Promise<Result<KnownVariable[]>>;
  /** Shown above the fields. */
  hint?: string;
  onClose(): void;
}

/** Starts an instance with a name, and the data of the start form of a process or else typed variables. */
export default function StartDialog({
  family,
  name,
  definition,
  readVariables,
  hint,
  onClose,
}: StartDialogProps) {
  const [instanceName, setInstanceName] = useState("");
  const [edited, setRows] = useState<TypedValue[]>();
  const [isAsync, setAsync] = useState(false);
  const [isDebugged, setDebugged] = useState(false);
  const [hasEntries, setHasEntries] = useState<true>();
  const [kept, setKept] = useState<JsonRecord>();
  const [problem, setProblem] = useState("");
  const isProcess = family.wfService === "process";
  const { key } = definition;
  const search = useLoad(key, async () => (isProcess ? findStartForm(key) : success({ form: undefined })));
  const model = useLoad(key, readVariables);
  // After a failure, which shows, the process can still be started with typed variables.
  const isLoading = search.status === "loading" || model.status === "loading";
  const variables = model.data ?? [];
  const rows = edited ?? variables;
  const form = search.data?.form;
  const [isFormReady, setFormReady] = useState(false);
  const handle = useRef<RuntimeFormHandle>(null);

  const start = async ({ signal, stay, closeIf }: RunningDialog) => {
    // Conditions, decision tables and texts fail where a variable that they name is missing.
    const [submitted, latest] = await Promise.all([
      handle.current?.getFormData({ withBlanks: true }),
      form && findStartForm(key),
    ]);
    if (signal.aborted) return stay();
    if (form && !submitted) return stay(() => setProblem("Form service did not return payload."));
    // The process starts in its latest version, which may need what only the form's latest version asks for.
    if (submitted && latest?.ok && latest.data.form && latest.data.form.versionId !== form?.versionId)
      return stay(() => {
        setKept(submitted.formData);
        search.set(latest.data);
        setProblem("The form has changed since you opened it. Check it, then start again.");
      });
    if (submitted?.problems.length) return stay(() => setProblem(describeProblems(submitted.problems)));
    setProblem("");
    const entered = submitted && readStartForm(submitted.formData, variables);
    const started = await startInstance(family, definition, {
      variables: toWorkflowVariables(rows),
      ...(isDebugged && { debugMode: true }),
      ...(isAsync && { async: true }),
      ...entered,
      name: instanceName.trim() || entered?.name || "",
    });
    if (started) void reportStart(family, started);
    return closeIf(Boolean(started));
  };
  return (
    <DialogFrame
      open
      title={`Start ${name}`}
      width={form ? "large" : "medium"}
      hasEntries={hasEntries}
      onClose={onClose}
      main={{
        label: "Start",
        run: start,
        disabled: isLoading || (form && !isFormReady) || !areComplete(rows),
        problem,
      }}
    >
      <Fields>
        {hint && <FormHelperText>{hint}</FormHelperText>}
        <StackedField label="Instance name">
          {(field) => <TextInput {...field} autoFocus value={instanceName} onChange={setInstanceName} />}
        </StackedField>
        <LoadStatus load={search} name="start form" skeleton />
        <LoadStatus load={model} name="variables" skeleton={search.status !== "loading"} />
        {!isLoading && !form && <VariableRows rows={rows} onChange={setRows} />}
        {isProcess && search.data && (
          <FormHelperText>
            {form
              ? `The form ${key} starts this process. Each of its fields becomes a variable.`
              : `To start with a form, publish one with the name ${key}.`}
          </FormHelperText>
        )}
        {!isLoading && form && (
          <RuntimeForm
            id="start-form"
            ref={handle}
            form={form}
            formData={kept ?? defaultValuesOf(variables)}
            onReady={setFormReady}
            onChange={() => {
              setProblem("");
              setHasEntries(true);
            }}
          />
        )}
        <div className="options">
          <FormControlLabel
            label="Don't wait for the instance"
            control={<Checkbox checked={isAsync} onChange={(_, checked) => setAsync(checked)} />}
          />
          {isProcess && (
            <FormControlLabel
              label="Debug mode"
              control={<Checkbox checked={isDebugged} onChange={(_, checked) => setDebugged(checked)} />}
            />
          )}
        </div>
      </Fields>
    </DialogFrame>
  );
}
