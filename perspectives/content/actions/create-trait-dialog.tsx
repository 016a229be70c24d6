import { styled } from "@mui/material";
import { useState } from "react";
import { memberOf } from "#base/json";
import { FieldRow, TraitChoice, useObjectForm } from "#content/attributes";
import { type ContentObject, changeObject, readStoredObject } from "#content/objects";
import { notify } from "#shell/context";
import {
  DialogFrame,
  LoadStatus,
  type RunningDialog,
  StackedField,
  submitInDialog,
  TextInput,
} from "#shell/widgets";

const Fields = styled("div")({
  display: "grid",
  gridTemplateColumns: "repeat(2, minmax(0, 1fr))",
  gap: "12px 16px",
  alignItems: "start",
});

/** Stands for the instance until its name is known. */
const unnamed = "";

interface CreateTraitInstanceDialogProps {
  object: ContentObject;
  onClose(): void;
}

/** Gives an object a trait. */
export default function CreateTraitInstanceDialog({ object, onClose }: CreateTraitInstanceDialogProps) {
  const [definition, setDefinition] = useState("");
  const [typedName, setName] = useState("");
  const name = typedName.trim();
  const traits = definition ? { [definition]: { [unnamed]: {} } } : {};
  const form = useObjectForm({ type: "", object: { traits }, isNew: true });
  const exists = memberOf(object.traits[definition], name) !== undefined;

  const create = (dialog: RunningDialog) =>
    submitInDialog(form, dialog, async () => {
      const properties = form.members().traits?.[definition]?.[unnamed];
      const stored = await readStoredObject(object);
      if (!stored.ok || dialog.signal.aborted) return dialog.stay();
      const latest = stored.data ?? object;
      if (memberOf(latest.traits[definition], name)) {
        notify("error", `${latest.name} has the trait ${definition} / ${name} already. Enter another name.`);
        return dialog.stay();
      }
      const created = await changeObject(latest, {
        name: latest.name,
        traits: { [definition]: { [name]: properties } },
      });
      if (created.ok) notify("success", `${object.name} has the trait ${definition} / ${name}.`);
      return dialog.closeIf(created.ok);
    });

  return (
    <DialogFrame
      open
      title="Create new trait instance"
      onClose={onClose}
      main={{
        label: "Create",
        run: create,
        disabled: definition === "" || name === "" || exists || !form.isReady,
      }}
    >
      <Fields>
        <StackedField label="Trait" required>
          {(field) => <TraitChoice {...field} value={definition} onChange={setDefinition} />}
        </StackedField>
        <StackedField
          label="Instance name"
          required
          error={exists ? "The object has this trait already. Enter another name." : undefined}
        >
          {(field) => <TextInput {...field} value={typedName} onChange={setName} />}
        </StackedField>
        {[...form.model.keys()].map((key) => (
          <FieldRow key={key} form={form} name={key} stacked />
        ))}
        {form.failedLoad && <LoadStatus load={form.failedLoad} name="attributes" />}
      </Fields>
    </DialogFrame>
  );
}
