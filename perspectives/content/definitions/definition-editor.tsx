import type { Icon } from "@phosphor-icons/react";
import { useState } from "react";
import {
  confirmLeave,
  DetailsPanel,
  FormRow,
  LoadStatus,
  SaveBar,
  useForm,
  useRunSignal,
} from "#shell/widgets";
import { changeDefinition, type Definition } from "./definition.ts";
import { useDefinition } from "./definition-views.tsx";
import { generalFields, NameFields, SettingFields } from "./general-fields.tsx";
import { PartList } from "./part-list.tsx";
import { attributePart, indexPart, type Part, requiredTraitPart } from "./parts.ts";

interface DefinitionEditorProps {
  row: Definition;
  icon: Icon;
  onClose(): void;
}

/** Edits a type or trait in the widened details panel. */
export function DefinitionEditor({ row, icon, onClose }: DefinitionEditorProps) {
  const load = useDefinition(row);
  const definition = load.data ?? row;
  const form = useForm(definition, generalFields);
  const [open, setOpen] = useState(0);
  const runSignal = useRunSignal();
  const save = async (changed: Definition) => {
    const signal = runSignal();
    const hasChanged = form.changed.length > 0;
    if (hasChanged && !(await changeDefinition(form.began, changed, generalFields, signal))) return false;
    // Another definition may be edited by the time that this one is saved.
    if (!signal.aborted) onClose();
    return true;
  };
  const partTab = <Row extends { id: string }>(part: Part<Row>) => ({
    label: part.title,
    content: (
      <>
        <LoadStatus load={load} name="definition" skeleton />
        {load.data && <PartList part={part} definition={definition} />}
      </>
    ),
  });
  const general = (
    <>
      <NameFields form={form} Row={FormRow} />
      <SettingFields form={form} Row={FormRow} />
    </>
  );
  return (
    <DetailsPanel
      wide
      icon={icon}
      title={definition.name}
      tabs={[
        { label: "General", content: general },
        partTab(attributePart),
        ...(row.kind === "type" ? [partTab(requiredTraitPart)] : []),
        partTab(indexPart),
      ]}
      open={open}
      onOpen={setOpen}
      foot={(open === 0 || form.changed.length > 0) && <SaveBar form={form} onSave={save} />}
      onClose={() => confirmLeave(onClose)}
    />
  );
}
