import { useState } from "react";
import { readRecord, readText } from "#base/json";
import type { AbstractShape } from "#diagram/shapes";
import {
  callProvider,
  type FieldProps,
  HostCombobox,
  type Modeler,
  type PropertyEditor,
  type PropertyEntry,
  useHostList,
  useModeler,
} from "#modelers/frame";
import { StringField } from "../simple/text-fields.tsx";
import { ConditionExample } from "./condition-example.tsx";
import { type Form, formConditions, updateFormData } from "./form-data.ts";

const readForm = (row: unknown): Form => {
  const { id, name, namespace } = readRecord(row);
  return { id: readText(id), name: readText(name), namespace: readText(namespace) };
};

/** `undefined` if the provider fails. */
async function contentOf(modeler: Modeler, { id }: Form): Promise<{ content: unknown } | undefined> {
  try {
    return { content: (await callProvider(modeler, "getFormContentById", id)) ?? "" };
  } catch {
    return undefined;
  }
}

/** Answers may arrive out of order; only each task's latest request counts. */
const latestRequests = new WeakMap<AbstractShape, symbol>();

/** Loads the form's content, then assigns the form in one undo step. */
async function assignForm(
  { editor, shape, write }: PropertyEntry,
  form: Form | undefined,
  modeler: Modeler,
): Promise<void> {
  const request = Symbol();
  latestRequests.set(shape, request);
  const answer = form ? await contentOf(modeler, form) : { content: "" };
  const stillExists = !editor.signal.aborted && editor.diagram.shapes.find(shape.resourceId) === shape;
  if (!stillExists || latestRequests.get(shape) !== request) return;
  if (answer) write(form?.id ?? "", (edit) => updateFormData(edit, shape, form, answer.content));
  else modeler.showProblem(`The form ${form?.name} couldn't be loaded. The task keeps its current form.`);
}

/** The listed version of a form whose id "<key>|<version>" names another one. */
function newerVersion(forms: readonly Form[], id: string): Form | undefined {
  const [key, version] = id.split("|");
  if (!key || !version || forms.some((form) => form.id === id)) return undefined;
  return forms.find((form) => form.id.startsWith(`${key}|`));
}

function FormCombobox({ entry, id }: FieldProps) {
  const modeler = useModeler();
  const [pending, setPending] = useState<Form>();
  const namespace = readText(entry.editor.diagram.canvas.properties.get("diagram-process_namespace"));
  const list = useHostList("getFormsList", namespace);
  const forms = (list.rows ?? []).map(readForm).filter((form) => form.id !== "");
  const select = async (value: string) => {
    const form = forms.find((each) => each.id === value);
    // "Invalid Selection" was selected.
    if (value !== "" && !form) return;
    setPending(form);
    await assignForm(entry, form, modeler);
    setPending((latest) => (latest === form ? undefined : latest));
  };
  const condition = formConditions(entry.editor.diagram.canvas).find(({ formId }) => formId === entry.value);
  const value = pending?.id ?? readText(entry.value);
  const newer = newerVersion(forms, value);
  return (
    <>
      <HostCombobox
        id={id}
        list={list}
        options={[
          { value: "", label: "No form" },
          ...forms.map((form) => ({ value: form.id, label: form.name || form.id })),
          ...(newer ? [{ value, label: `${newer.name || newer.id} (older version)` }] : []),
        ]}
        itemsName="forms"
        isBusy={pending !== undefined}
        value={value}
        onSelect={select}
      />
      {namespace && list.rows?.length === 0 && (
        <p className="field-note">
          The namespace {namespace} has no forms. Change it in the process's properties.
        </p>
      )}
      {newer && (
        <p className="field-note">
          {newer.name || newer.id} has a newer version. Choose it here, in each task that shows it, and
          deploy.
        </p>
      )}
      {condition && <ConditionExample condition={condition} />}
    </>
  );
}

/** The form of a user task: a dropdown with `showFormsList`, a text field otherwise. */
export const userTaskForm: PropertyEditor = {
  type: "user-task-form",
  edit: {
    place: "panel",
    Field: (props) =>
      props.entry.config.showFormsList ? <FormCombobox {...props} /> : <StringField {...props} />,
  },
};
