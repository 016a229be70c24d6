import { newId } from "#base/id";
import { type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";
import { type AbstractShape, type DiagramJson, type Edit, Shape } from "#diagram/shapes";
import { collectSortedElementsFromPrecedingElements } from "#modelers/graph";

/** A form of the host. The id includes its version. */
export interface Form {
  readonly id: string;
  readonly name: string;
  readonly namespace: string;
}

/** Whether two ids name versions of one form. An id without a version stands for the latest. */
export const isSameForm = (id: string, other: string): boolean => id.split("|")[0] === other.split("|")[0];

const formKey = "diagram-formversionid";
const variableKey = "diagram-formdatavariablename";
const dataKey = "diagram-dataproperties";

/** The variable that holds what users fill in. */
const variableOf = ({ name, namespace }: Form): string => (name && namespace ? `${namespace}$${name}` : "");

const nameOf = (form: Form): string => variableOf(form) || form.name || form.id;

const formsOf = (shapes: readonly AbstractShape[]): Set<string> =>
  new Set(shapes.map(({ properties }) => readText(properties.get(formKey))).filter(Boolean));

/** The ids of the forms that user tasks show, at any depth of the process. */
const usedForms = (canvas: AbstractShape): Set<string> => formsOf(canvas.getChildShapes(true));

/**
 * Whether a task shows an earlier version of a form, and its fields are variables of their own. The process reads them
 * there, so the new version leaves them so.
 */
export const hasOwnVariables = ({ properties }: AbstractShape, form: Form): boolean =>
  isSameForm(readText(properties.get(formKey)), form.id) && readText(properties.get(variableKey)) === "";

/**
 * Updates the process's data objects, one for each form in use, after a task was given another form or none.
 *
 * @param content of the form, for its data object
 */
export function updateFormData(
  edit: Edit,
  task: AbstractShape,
  form: Form | undefined,
  content: unknown,
): void {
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
  // If the list is stored as JSON text, an existing data object is left unchanged.
  if (form && own >= 0 && typeof value !== "string") {
    rest[own] = { ...readRecord(rest[own]), dataproperty_id: newDataId(), dataproperty_name: nameOf(form) };
    for (const shape of canvas.getChildShapes(true)) {
      const isShown = readText(shape.properties.get(formKey)) === form.id;
      if (isShown && !hasOwnVariables(shape, form)) setVariable(shape, variableOf(form));
    }
  }
  edit.setProperty(canvas, dataKey, { items: rest });
}

/** Removes the data object of each form whose last task the edit has deleted, cut or changed to another type. */
export function removeUnusedFormData(edit: Edit): void {
  const removed = [...edit.changes.targets]
    .filter((target) => target instanceof Shape)
    .filter(({ parent }) => !parent);
  const unused = formsOf(removed.flatMap((shape) => [shape, ...shape.getChildShapes(true)]));
  if (unused.size === 0) return;
  for (const id of usedForms(edit.canvas)) unused.delete(id);
  const items = itemsOf(storedValue(edit.canvas.properties.get(dataKey)));
  const rest = items?.filter((item) => !unused.has(formOf(item)));
  if (rest && rest.length !== items?.length) edit.setProperty(edit.canvas, dataKey, { items: rest });
}

/**
 * Copies the data objects that the pasted, now selected shapes need from the model that they were copied from: those of
 * their forms, and those that they name, or all if a shape reads variables without naming them.
 */
export function addPastedData(edit: Edit, source: DiagramJson): void {
  const { canvas, selection } = edit;
  const stored = storedValue(canvas.properties.get(dataKey));
  const items = isEmpty(stored) ? [] : itemsOf(stored);
  if (!items || !canvas.stencil.properties.has(dataKey)) return;
  const forms = formsOf(selection);
  const names = new Set(selection.flatMap((shape) => [...namesInCode(shape), ...namesAsValues(shape)]));
  const needsAll = selection.some(readsUnnamed);
  for (const item of items) forms.delete(formOf(item));
  const present = new Set(items.map(variableIn));
  const added = (itemsOf(storedValue(source.properties?.dataproperties)) ?? []).filter((item) =>
    isFormData(item)
      ? forms.has(formOf(item))
      : !present.has(variableIn(item)) && (needsAll || names.has(variableIn(item))),
  );
  const ids = new Set(items.map(idOf));
  const renewed = added.map((item) =>
    ids.has(idOf(item)) ? { ...readRecord(item), dataproperty_id: newDataId() } : item,
  );
  if (added.length > 0) edit.setProperty(canvas, dataKey, { items: [...items, ...renewed] });
}

/** All words in the shape's expressions, or in its script. */
export const namesInCode = ({ properties }: AbstractShape): string[] =>
  [...properties].flatMap(([key, value]) => {
    const text = typeof value === "string" ? value : JSON.stringify(value ?? "");
    const code = key === "diagram-script" ? [text] : text.match(/[$#]\{[^}]*\}/g);
    return code?.flatMap((part) => part.match(/[\p{L}_][\p{L}\d_]*/gu) ?? []) ?? [];
  });

/** Texts that may stand for a variable as a whole, such as the collection of a repetition or a parameter's source. */
const namesAsValues = ({ properties }: Shape): string[] =>
  [...properties]
    .filter(([key]) => key !== "diagram-name" && key !== "diagram-documentation")
    .flatMap(([, value]) => textsIn(storedValue(value)));

const textsIn = (value: unknown): string[] =>
  typeof value === "string"
    ? [value]
    : Object.values(typeof value === "object" ? (value ?? {}) : {}).flatMap(textsIn);

/** A decision table names its inputs itself, and so does a form whose fields are variables of their own. */
const readsUnnamed = ({ properties }: Shape): boolean =>
  !isEmpty(storedValue(properties.get("diagram-decisiontablereference"))) ||
  (readText(properties.get(formKey)) !== "" && readText(properties.get(variableKey)) === "");

/** A condition on one field of a form whose data the process holds. */
export interface FormCondition {
  readonly formId: string;
  readonly formName: string;
  readonly field: string;
  readonly expression: string;
}

/**
 * For each form of the process. A variable's name may have signs that only `getVariable` understands.
 *
 * @param flow leaves out forms that nobody has filled in before it, but for the one that starts the process: until then,
 * only the variables of its fields have the entries
 */
export function formConditions(canvas: AbstractShape, flow?: AbstractShape): FormCondition[] {
  const filledIn = flow instanceof Shape && formsOf(collectSortedElementsFromPrecedingElements(flow));
  return (itemsOf(storedValue(canvas.properties.get(dataKey))) ?? []).filter(isFormData).flatMap((item) => {
    const { dataproperty_name: variable, dataproperty_value: fields } = readRecord(item);
    // A condition can't compare a table.
    const all = readList(storedValue(fields))
      .map(readRecord)
      .filter(({ type }) => type !== "array");
    const { name, type } = all.find((each) => comparisons[readText(each.type)]) ?? all[0] ?? {};
    const field = readText(name);
    const [, formName = ""] = /(?:.*?\$)?(.*)/s.exec(readText(variable)) ?? [];
    const hasData = !filledIn || filledIn.has(formOf(item));
    if (!field || !(hasData || formName === canvas.properties.get("diagram-process_id"))) return [];
    const isPlain = /^[a-z_]\w*$/i.test(field);
    const read = (name: string) => `execution.getVariable(${JSON.stringify(name)})`;
    const member = isPlain ? `.${field}` : `[${JSON.stringify(field)}]`;
    const value = hasData ? read(readText(variable)) + member : isPlain ? field : read(field);
    const expression = `\${${value} ${comparisons[readText(type)] ?? '== "yes"'}}`;
    return [{ formId: formOf(item), formName, field, expression }];
  });
}

/**
 * What conditions and steps ask the form for although it has no such field, mostly since that was renamed. A gateway finds
 * nothing there, and takes another way without a word.
 */
export function missingFields(canvas: AbstractShape, formId: unknown): string[] {
  const items = (itemsOf(storedValue(canvas.properties.get(dataKey))) ?? []).filter(isFormData);
  const variable = variableIn(items.find((item) => formOf(item) === formId));
  // Another task may still show an earlier version, with that version's fields.
  const fields = items
    .filter((item) => variableIn(item) === variable)
    .flatMap((item) => readList(storedValue(readRecord(item).dataproperty_value)))
    .map((field) => readText(readRecord(field).name));
  if (!variable || fields.length === 0) return [];
  const settings = canvas.getChildShapes(true).map(({ properties }) => [...properties.values()]);
  const [before = "", ...uses] = JSON.stringify(settings).split(variable);
  // A script may give the variable more than the form's fields.
  if ([before, ...uses].some((part) => /setVariable(Local)?\(\s*\\*["']$/.test(part))) return [];
  const asked = uses.flatMap((part) => askedField.exec(part)?.[1] ?? []);
  return [...new Set(asked)].filter((name) => !fields.includes(name));
}

/** What follows the variable's name, as in `getVariable("hr$leave").days`, but no method. */
const askedField = /^(?:\\*["']\s*\))?\??\.([\p{L}\d_$]+)(?![\p{L}\d_$]|\s*\()/u;

const comparisons: Readonly<Record<string, string>> = {
  boolean: "== true",
  integer: "> 100",
  number: "> 100",
};

const isEmpty = (value: unknown) =>
  value === "" ||
  value === null ||
  value === undefined ||
  (typeof value === "object" && !Array.isArray(value) && Object.keys(value).length === 0);

/** Undefined for a value of an unknown format, which is left untouched. */
function itemsOf(value: unknown): unknown[] | undefined {
  const { items } = readRecord(value);
  return Array.isArray(items) ? items : undefined;
}

export const isFormData = (item: unknown) => readRecord(item).property_type === "form";

const idOf = (item: unknown) => readText(readRecord(item).dataproperty_id);

const variableIn = (item: unknown) => readText(readRecord(item).dataproperty_name);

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
