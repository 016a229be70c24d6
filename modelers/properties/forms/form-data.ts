import { newId } from "#base/id";
import { type JsonRecord, readRecord, readText } from "#base/json";
import type { AbstractShape, Edit } from "#diagram/shapes";
import { storedValue } from "#modelers/values";

/** A form of the host. The id names its version, too. */
export interface Form {
  readonly id: string;
  readonly name: string;
  readonly namespace: string;
}

const formKey = "diagram-formversionid";
const variableKey = "diagram-formdatavariablename";
const dataKey = "diagram-dataproperties";

/** The variable that holds what users fill in. */
const variableOf = ({ name, namespace }: Form): string => (name && namespace ? `${namespace}$${name}` : "");

const nameOf = (form: Form): string => variableOf(form) || form.name || form.id;

/** The forms that user tasks show, wherever in the process they stand. */
export const usedForms = (canvas: AbstractShape): Set<string> =>
  new Set(
    [...canvas.descendants()].map(({ properties }) => readText(properties.get(formKey))).filter(Boolean),
  );

/**
 * The process holds one data object for each form that its tasks show. Puts them in order after a task was given
 * another form, or none.
 *
 * @param content of the form, for its data object
 */
export function followForm(edit: Edit, task: AbstractShape, form: Form | undefined, content: unknown): void {
  const setVariable = (shape: AbstractShape, name: string) => {
    if (shape.stencil.properties.has(variableKey)) edit.setProperty(shape, variableKey, name);
  };
  setVariable(task, form ? variableOf(form) : "");

  const { canvas } = edit;
  if (!canvas.stencil.properties.has(dataKey)) return;
  const value = canvas.properties.get(dataKey);
  const stored = storedValue(value);
  if (isEmpty(stored)) {
    edit.setProperty(canvas, dataKey, form ? { items: [dataObject(form, content)] } : "");
    return;
  }
  const items = itemsOf(stored);
  if (!items) return;
  const forms = usedForms(canvas);
  const rest = items.filter((item) => !isFormData(item) || forms.has(formOf(item)));
  const own = rest.findIndex((item) => form && formOf(item) === form.id);
  if (form && own < 0) rest.push(dataObject(form, content));
  // Where a model holds the list as text, a data object that is there stays as it is.
  if (form && own >= 0 && typeof value !== "string") {
    rest[own] = { ...readRecord(rest[own]), dataproperty_id: newDataId(), dataproperty_name: nameOf(form) };
    for (const shape of canvas.descendants()) {
      if (readText(shape.properties.get(formKey)) === form.id) setVariable(shape, variableOf(form));
    }
  }
  edit.setProperty(canvas, dataKey, { items: rest });
}

/** Takes the data objects of forms away that nothing in the process shows any more. */
export function dropForms(edit: Edit, ids: ReadonlySet<string>): void {
  const items = itemsOf(storedValue(edit.canvas.properties.get(dataKey)));
  const rest = items?.filter((item) => !ids.has(formOf(item)));
  if (rest && rest.length !== items?.length) edit.setProperty(edit.canvas, dataKey, { items: rest });
}

const isEmpty = (value: unknown) =>
  value === "" ||
  value === null ||
  value === undefined ||
  (typeof value === "object" && !Array.isArray(value) && Object.keys(value).length === 0);

/** Nothing for a value of another form, which stays as it is. */
function itemsOf(value: unknown): unknown[] | undefined {
  const { items } = readRecord(value);
  return Array.isArray(items) ? items : undefined;
}

const isFormData = (item: unknown) => readRecord(item).property_type === "form";

const formOf = (item: unknown) => readText(readRecord(item).dataproperty_formid);

const newDataId = () => `sid-${newId()}`;

const dataObject = (form: Form, content: unknown): JsonRecord => ({
  dataproperty_id: newDataId(),
  dataproperty_formid: form.id,
  dataproperty_name: nameOf(form),
  dataproperty_namespace: form.namespace,
  dataproperty_type: "json",
  dataproperty_istransient: false,
  dataproperty_encryptData: false,
  dataproperty_value: content,
  readable: true,
  writable: false,
  property_type: "form",
  formkeydefinition: "",
});
