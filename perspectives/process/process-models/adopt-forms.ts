/*
 * Collects the tasks that have a form, loads the forms that exist here, and swaps the ids that
 * aren't among them for those of forms with the same name. The same swaps are then applied to the
 * model's data objects. When nothing needs a swap, the model is returned just as it came, not in
 * its opened form.
 */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, messageOf, type Result, success } from "#base/result";
import { changeTasks, fromImportedModelJson, toRuntimeModelJson } from "#perspectives/process/services";
import type { Conversion } from "#shell/widgets";
import { loadForms } from "./providers/index.ts";

/**
 * The part before the version: "there|v" gives "there".
 */
const keyOf = (formId: unknown): string => readText(formId).split("|")[0] ?? "";

/**
 * A model names its forms by ids, which differ in each subscription. One from elsewhere gets the forms that have the same
 * names here. A task's variable tells the name.
 */
export async function adoptForms(model: JsonRecord): Promise<Result<Conversion>> {
  const opened = fromImportedModelJson(model);
  const tasks: JsonRecord[] = [];
  // Used only to visit the tasks: each is returned unchanged, and the result is dropped.
  changeTasks(opened, (task) => {
    if (keyOf(task.formversionid)) tasks.push(task);
    return task;
  });
  if (tasks.length === 0) return success({ model, warnings: [] });
  const listed = await loadForms("").then(success, (error) => failure(messageOf(error)));
  if (!listed.ok) return listed;
  const forms = listed.data.map(readRecord);
  // Versions are left out of the comparison, so a form that exists here keeps the version the
  // model names.
  const foreign = tasks.filter((task) => !forms.some(({ id }) => keyOf(id) === keyOf(task.formversionid)));
  if (foreign.length === 0) return success({ model, warnings: [] });

  // From the full old id, version included, to the new one. Data objects are matched by that same
  // text.
  const adopted = new Map<unknown, unknown>();
  for (const { formversionid, formdatavariablename } of foreign) {
    const form = forms.find(({ name, namespace }) => `${namespace}$${name}` === formdatavariablename);
    if (form) adopted.set(formversionid, form.id);
  }
  const adopt = (record: JsonRecord, key: string): JsonRecord =>
    adopted.has(record[key]) ? { ...record, [key]: adopted.get(record[key]) } : record;
  const changed = changeTasks(opened, (task) => adopt(task, "formversionid"));
  const properties = readRecord(changed.properties);
  const data = readRecord(properties.dataproperties);
  const items = readList(data.items).map((item) => adopt(readRecord(item), "dataproperty_formid"));
  // Without a list of items the old value stays, so that a model doesn't gain an empty list.
  const dataproperties = Array.isArray(data.items) ? { ...data, items } : properties.dataproperties;
  return success({
    model: toRuntimeModelJson({ ...changed, properties: { ...properties, dataproperties } }),
    warnings: foreign
      .filter(({ formversionid }) => !adopted.has(formversionid))
      .map(({ name }) => `The form of ${readText(name)} was not found. Open the model and choose it again.`),
  });
}
