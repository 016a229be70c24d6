/*
 * Two dialogs that change stored business models: one saves a definition from pasted JSON, the
 * other deletes a model. Each hands an async handler to a shared dialog, and the handler answers
 * with stay() when it stops before the request, or with closeIf() and the outcome after it.
 * Questions to the user come before the request that changes anything. onChanged is called only
 * after a success, so the list behind the dialog reloads only when there is something new.
 */
import { Box, Typography } from "@mui/material";
import { useState } from "react";
import { readRecord } from "#base/json";
import { success } from "#base/result";
import { confirmNewer, confirmReplacement, findModel, type ModelVersion } from "#perspectives/process/models";
import { notify } from "#shell/context";
import {
  DeletionDialog,
  type Ending,
  ImportJsonDialog,
  type RunningDialog,
  StackedField,
  TextInput,
} from "#shell/widgets";
import {
  businessSource,
  deleteDefinition,
  findReplaced,
  flowOf,
  saveDefinition,
} from "./business-requests.ts";

interface DialogProps {
  onChanged(): void;
  onClose(): void;
}

/** Saves a definition from pasted JSON. Name and category default to those in the JSON. */
export function ImportDefinitionDialog({ onChanged, onClose }: DialogProps) {
  const [name, setName] = useState("");
  const [category, setCategory] = useState("");
  const [nameError, setNameError] = useState<string>();
  async function save(json: object, { signal, stay, closeIf }: RunningDialog): Promise<Ending> {
    const own = flowOf(readRecord(json));
    // A blank field falls back to the JSON, which is why this trims and uses || instead of ??.
    // With "Orders" in the JSON, typing spaces gives "Orders", and typing " Bills " gives "Bills".
    const flow = { ...own, name: name.trim() || own.name, category: category.trim() || own.category };
    // Set on each attempt, so that the message of an earlier one goes away once there is a name.
    setNameError(flow.name === "" ? "Enter a name. The JSON has none." : undefined);
    if (flow.name === "") return stay();
    const replaced = await findReplaced(flow);
    // The search takes time. If the dialog's run was aborted meanwhile, no question may open and
    // nothing may be saved.
    if (signal.aborted) return stay();
    if (replaced.ok && replaced.data.length > 0 && !(await confirmReplacement(replaced.data))) return stay();
    // A failed search stands in for the result of saving. So nothing is saved without knowing what
    // it would replace, and both kinds of failure end in the same message below.
    const saved = replaced.ok ? await saveDefinition(flow) : replaced;
    if (saved.ok) {
      notify("success", "The model is imported.");
      onChanged();
    } else notify("error", `The model could not be imported.|${saved.reason}`);
    return closeIf(saved.ok);
  }
  const placeholder = "As in the JSON";
  return (
    <ImportJsonDialog
      open
      onSave={save}
      onClose={onClose}
      extraFields={
        <Box sx={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: 3, mb: 3 }}>
          <StackedField label="Name" error={nameError}>
            {(field) => <TextInput {...field} placeholder={placeholder} value={name} onChange={setName} />}
          </StackedField>
          <StackedField label="Category">
            {(field) => (
              <TextInput {...field} placeholder={placeholder} value={category} onChange={setCategory} />
            )}
          </StackedField>
        </Box>
      }
    />
  );
}

interface DeleteDefinitionDialogProps extends DialogProps {
  model: ModelVersion;
  all: boolean;
}

export function DeleteDefinitionDialog({ model, all, onChanged, onClose }: DeleteDefinitionDialogProps) {
  async function remove({ signal, stay, closeIf }: RunningDialog): Promise<Ending> {
    // Deleting all versions first looks up the latest one, since the row may be out of date. For a
    // single version, success(null) means there is nothing to compare, and the steps below stay
    // the same for both cases.
    const latest = await (all ? findModel(businessSource, model.key) : success(null));
    if (!latest.ok || signal.aborted || (latest.data && !(await confirmNewer(model, [latest.data]))))
      return stay();
    // The listed version may have been deleted, while others are left.
    const isGone = await deleteDefinition(latest.data ?? model, all);
    if (isGone) onChanged();
    return closeIf(isGone);
  }
  return (
    <DeletionDialog title={`Delete ${model.name}`} onDelete={remove} onClose={onClose}>
      <p>Are you sure you want to delete the business model: {model.name}?</p>
      <Typography sx={{ color: "soft" }}>
        {all
          ? "All its versions are deleted, with what was published of them and their running instances."
          : "Its latest version is deleted. Other versions and what was published are kept."}
      </Typography>
    </DeletionDialog>
  );
}
