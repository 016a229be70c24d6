import { FlowArrowIcon } from "@phosphor-icons/react";
import { readRecord, readText } from "#base/json";
import { createModelList, type ModelKind } from "#perspectives/process/models";
import { fromRuntimeModelJson, importedModelJson, nameFilter } from "#perspectives/process/services";
import { convertDocument } from "./model-services.ts";

export const processKind: ModelKind = {
  names: { one: "process model", many: "process models" },
  icon: FlowArrowIcon,
  path: "/workflow/v1/runtime/models",
  listName: "models",
  filters: { name: nameFilter("name"), key: nameFilter("key") },
  canImport: ({ process }) => process.allow_process_model_import !== false,
  fileTypes: ".json,.bpmn,.xml",
  keyOf: ({ properties }) => readText(readRecord(properties).process_id),
  open: fromRuntimeModelJson,
  import: importedModelJson,
  convert: convertDocument,
};

export const processList = createModelList(processKind);
