/*
 * Describes decision models to the shared model code in one descriptor, from which both the list
 * and the store of the edited model are built, so that the two agree on paths, filters and keys.
 * Opening a model from elsewhere goes through that store first and only then to the tab.
 */
import { TableIcon } from "@phosphor-icons/react";
import { type JsonRecord, readText } from "#base/json";
import {
  convertDocument,
  createEditedModel,
  createModelList,
  type ModelKind,
  modelColumns,
} from "#perspectives/process/models";
import { findTab, openPerspective } from "#shell/perspective";
import { nameFilter } from "#shell/widgets";

export const conversionPath = "/decision/v1/decision-models/conversion";
export const validationPath = "/decision/v1/decision-models/validation";

/**
 * Only the presence of the key counts: even { drd: null } is a diagram, and a model without the
 * key is handled as a table.
 */
export const isDiagram = (model: JsonRecord): boolean => "drd" in model;

/**
 * The keys also become the filter operators of the category column below, so the two can't drift
 * apart.
 */
const categoryOperators = { eq: "category", ne: "categoryNotEquals", like: "categoryLike" };

export const decisionKind: ModelKind = {
  names: { one: "decision model", many: "decision models" },
  icon: TableIcon,
  path: "/decision/v1/runtime/decision-models",
  listName: "decision-models",
  latestParameter: "latest",
  filters: { name: nameFilter("name"), key: nameFilter("key"), category: categoryOperators },
  columns: modelColumns.map((column) => {
    if (column.id === "category") return { ...column, filterOperators: Object.keys(categoryOperators) };
    return column.id === "deploymentSpace" ? { id: "kind", label: "Kind" } : column;
  }),
  describe: ({ kind }) => ({ Kind: kind }),
  isTenantWide: true,
  // Only an explicit false switches importing off; a missing setting allows it.
  canImport: ({ process }) => process.allow_decision_model_import !== false,
  fileTypes: ".json,.dmn,.xml",
  keyOf: ({ key }) => readText(key),
  includedModels: "decisionTables",
  needsOthers: isDiagram,
  open: (model) => model,
  import: (model) => model,
  convert: (document, signal) => convertDocument(conversionPath, document, signal),
};

export const decisionList = createModelList(decisionKind);

export const editedDecision = createEditedModel(decisionKind);

/** Opens a stored model from another tab. */
export async function openDecisionTab(id: string): Promise<void> {
  // Awaited, so a rejection leaves the user on the current tab.
  await editedDecision.openStored({ id });
  const tab = findTab("process", "decision_models");
  if (tab !== undefined) openPerspective("process", tab);
}
