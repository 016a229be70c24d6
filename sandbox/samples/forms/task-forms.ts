/** How a process model refers to forms, in the way that the modeler writes it. */
import type { Properties } from "#sandbox/models/bpmn";
import { namespace, type SampleForm, typeOf, versionIdOf } from "./form-writer.ts";

/** Processes use the first version of each form. */
const usedVersionOf = (form: SampleForm) => versionIdOf(form, 1);

const variableOf = ({ name }: SampleForm) => `${namespace}$${name}`;

const emptyValues: Record<string, unknown> = { string: "", number: 0, boolean: false };

/** Settings of a user task. Its process needs the form's `formDataObject`. */
export const showsForm = (form: SampleForm): Properties => ({
  formkeydefinition: form.id,
  formversionid: usedVersionOf(form),
  formdatavariablename: variableOf(form),
});

export const formDataObject = (form: SampleForm) => ({
  dataproperty_id: `${form.id}-data`,
  dataproperty_formid: `${form.id}|${usedVersionOf(form)}`,
  dataproperty_name: variableOf(form),
  dataproperty_namespace: namespace,
  dataproperty_type: "json",
  dataproperty_istransient: false,
  dataproperty_encryptData: false,
  dataproperty_value: form.rows
    .flat()
    .map((field) => ({ name: field.name, type: typeOf(field), value: emptyValues[typeOf(field)] })),
  readable: true,
  writable: false,
  property_type: "form",
  formkeydefinition: "",
});
