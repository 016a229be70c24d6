import { FlowArrowIcon } from "@phosphor-icons/react";
import { type JsonRecord, readRecord, readText } from "#base/json";
import {
  convertDocument,
  createModelList,
  deployEdited,
  type MayReplace,
  type ModelKind,
} from "#perspectives/process/models";
import {
  fromRuntimeModelJson,
  importedModelJson,
  processFamily,
  toRuntimeModelJson,
} from "#perspectives/process/services";
import { nameFilter } from "#shell/widgets";
import { adoptForms } from "./adopt-forms.ts";
import type { OpenModel } from "./stored-model.ts";

export const conversionPath = "/workflow/v1/models/conversion";
export const validationPath = "/workflow/v1/models/validation";

export const processKind: ModelKind = {
  names: { one: "process model", many: "process models" },
  icon: FlowArrowIcon,
  ...processFamily.models,
  family: processFamily,
  filters: { name: nameFilter("name"), key: nameFilter("key") },
  canImport: ({ process }) => process.allow_process_model_import !== false,
  fileTypes: ".json,.bpmn,.bpmn2,.xml",
  keyOf: ({ properties }) => readText(readRecord(properties).process_id),
  open: fromRuntimeModelJson,
  import: importedModelJson,
  adopt: adoptForms,
  convert: (document, signal) => convertDocument(conversionPath, document, signal),
};

export const processList = createModelList(processKind);

/** Stores what the modeler holds as the next version of its key, and selects it in the list. See `deployEdited`. */
export function deployProcess(
  model: OpenModel,
  edited: JsonRecord,
  mayReplace: MayReplace,
  signal?: AbortSignal,
) {
  const json = toRuntimeModelJson(edited);
  if (model.category) json.properties = { ...readRecord(json.properties), category: model.category };
  return deployEdited(processKind, processList, model, json, mayReplace, signal);
}
