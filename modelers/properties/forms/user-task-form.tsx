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
import {
  type Form,
  formConditions,
  hasOwnVariables,
  isSameForm,
  missingFields,
  updateFormData,
} from "./form-data.ts";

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
  const keepsData = form && hasOwnVariables(shape, form);
  if (answer) write(form?.id ?? "", (edit) => keepsData || updateFormData(edit, shape, form, answer.content));
  else modeler.showProblem(`The form ${form?.name} couldn't be loaded. The task keeps its current form.`);
}

function FormCombobox({ entry, id }: FieldProps) {
  const modeler = useModeler();
  const [pending, setPending] = useState<Form>();
  const namespace = readText(entry.editor.diagram.canvas.properties.get("diagram-process_namespace"));
  const list = useHostList("getFormsList", namespace);
  const forms = (list.rows ?? []).map(readForm).filter((form) => form.id !== "");
  const labelOf = ({ id, name, namespace }: Form): string => {
    const isShared = forms.some((form) => form.name === name && form.namespace !== namespace);
    return isShared && namespace ? `${name} (${namespace})` : name || id;
  };
  const select = async (value: string) => {
    const form = forms.find((each) => each.id === value);
    // The present form isn't listed, and was selected again.
    if (value !== "" && !form) return;
    setPending(form);
    await assignForm(entry, form, modeler);
    setPending((latest) => (latest === form ? undefined : latest));
  };
  const condition = formConditions(entry.editor.diagram.canvas).find(({ formId }) => formId === entry.value);
  const missing = missingFields(entry.editor.diagram.canvas, entry.value);
  const value = pending?.id ?? readText(entry.value);
  // Only the latest version of each form is listed.
  const isListed = forms.some((form) => form.id === value);
  const latest = isListed ? undefined : forms.find((form) => isSameForm(form.id, value));
  const isOlder = latest !== undefined && value.includes("|");
  return (
    <>
      <HostCombobox
        id={id}
        list={list}
        options={[
          { value: "", label: "No form" },
          ...forms.map((form) => ({ value: form.id, label: labelOf(form) })),
          ...(latest
            ? [{ value, label: `${labelOf(latest)} (${isOlder ? "older" : "latest"} version)` }]
            : []),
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
      {isOlder && (
        <p className="field-note">
          {labelOf(latest)} has a newer version. Choose it in each task that shows it, and deploy the process.
        </p>
      )}
      {missing.length > 0 && (
        <p className="field-note">
          <strong>
            Conditions or steps ask for fields that this form doesn't have: {missing.join(", ")}
          </strong>
        </p>
      )}
      {condition && <ConditionExample condition={condition} gateway="A gateway behind the task" />}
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
