import { useState } from "react";
import { readRecord, readText } from "#base/json";
import type { AbstractShape } from "#diagram/shapes";
import {
  askHost,
  type FieldProps,
  HostChoice,
  type PropertyEditor,
  type PropertyEntry,
  useHostList,
  useModeler,
} from "#modelers/frame";
import { StringField } from "../simple/text-fields.tsx";
import { type Form, updateFormData } from "./form-data.ts";

const readForm = (row: unknown): Form => {
  const { id, name, namespace } = readRecord(row);
  return { id: readText(id), name: readText(name), namespace: readText(namespace) };
};

/** Nothing if the host fails to give it. */
async function contentOf({ id }: Form): Promise<{ content: unknown } | undefined> {
  try {
    return { content: (await askHost("getFormContentById", id)) ?? "" };
  } catch {
    return undefined;
  }
}

/** The latest choice for each task: the host may answer an earlier one later. */
const choices = new WeakMap<AbstractShape, symbol>();

/** Waits for the form's content, then gives the form to the task in one step. Until then nothing changes. */
async function choose(
  { editor, shape, write }: PropertyEntry,
  form: Form | undefined,
  showProblem: (text: string) => void,
): Promise<void> {
  const choice = Symbol();
  choices.set(shape, choice);
  const answer = form ? await contentOf(form) : { content: "" };
  const isThere = !editor.signal.aborted && editor.diagram.shapes.find(shape.resourceId) === shape;
  if (!isThere || choices.get(shape) !== choice) return;
  if (answer) write(form?.id ?? "", (edit) => updateFormData(edit, shape, form, answer.content));
  else showProblem(`The form ${form?.name} couldn't be loaded. The task keeps the one that it has.`);
}

function FormChoice({ entry, id }: FieldProps) {
  const modeler = useModeler();
  const [awaited, setAwaited] = useState<Form>();
  const namespace = entry.editor.diagram.canvas.properties.get("diagram-process_namespace");
  const list = useHostList("getFormsList", readText(namespace));
  const forms = (list.rows ?? []).map(readForm).filter((form) => form.id !== "");
  const take = async (value: string) => {
    const form = forms.find((each) => each.id === value);
    // The one that the host no longer knows was chosen again.
    if (value !== "" && !form) return;
    setAwaited(form);
    await choose(entry, form, (text) => modeler.showProblem(text));
    setAwaited((latest) => (latest === form ? undefined : latest));
  };
  return (
    <HostChoice
      id={id}
      list={list}
      options={[
        { value: "", label: "No form" },
        ...forms.map((form) => ({ value: form.id, label: form.name || form.id })),
      ]}
      what="forms"
      isBusy={awaited !== undefined}
      value={awaited?.id ?? readText(entry.value)}
      onChoose={take}
    />
  );
}

/** The form that a user task shows: one of the host's, or any id where the host offers none. */
export const userTaskForm: PropertyEditor = {
  type: "user-task-form",
  edit: {
    place: "panel",
    Field: (props) =>
      props.entry.config.showFormsList ? <FormChoice {...props} /> : <StringField {...props} />,
  },
};
