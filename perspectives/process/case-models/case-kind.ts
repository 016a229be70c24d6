/*
 * Describes case models to the shared model code: their names, filters, file types, permissions
 * and conversion. The list and the edited model are built from this one description, and both are
 * single instances shared by their importers.
 */
import { BriefcaseIcon } from "@phosphor-icons/react";
import { readRecord, readText } from "#base/json";
import {
  convertDocument,
  createEditedModel,
  createModelList,
  type ModelKind,
} from "#perspectives/process/models";
import { caseFamily } from "#perspectives/process/services";
import { nameFilter } from "#shell/widgets";

export const conversionPath = "/workflow/v1/case/models/conversion";
export const validationPath = "/workflow/v1/case/models/validate";

/** The service stores a case as the modeler gives it. */
export const caseKind: ModelKind = {
  names: { one: "case model", many: "case models" },
  icon: BriefcaseIcon,
  ...caseFamily.models,
  family: caseFamily,
  filters: { name: nameFilter("name"), key: nameFilter("key") },
  // Only an explicit false forbids the import.
  canImport: (config) => config.case.allow_case_model_import !== false,
  fileTypes: ".json,.cmmn,.xml",
  recordsDeletion: true,
  // The case editor compares this with listed keys to leave out the open case.
  keyOf: ({ properties }) => readText(readRecord(properties).case_id),
  open: (model) => model,
  import: (model) => model,
  convert: (document, signal) => convertDocument(conversionPath, document, signal),
};

export const caseList = createModelList(caseKind);

export const editedCase = createEditedModel(caseKind);
