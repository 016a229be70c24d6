import { type JsonRecord, readNumber, readRecord, readText } from "#base/json";

/** A model that is open in the modeler. */
export interface OpenModel {
  /** As the modeler takes it, with all changes. */
  json: JsonRecord;
  deploymentSpace: string;
  sourceType: string | null;
  /** The modeler doesn't show it, and forgets it with a model that is imported in place of this one. */
  category: string;
  /** Null for a model that isn't stored yet. */
  version: number | null;
  isChanged: boolean;
  /** Where it was opened; it must not be saved elsewhere. */
  baseUrl: string;
  tenantId: string;
}

const recordKey = "lib-openmodel";
const copyKey = "lib-openmodelcopy";

/** The model that was open when the page was left. */
export function readStoredModel(): OpenModel | null {
  const record = localStorage.getItem(recordKey);
  if (record === null) return null;
  const copy = localStorage.getItem(copyKey);
  try {
    if (copy !== null) return readOpenModel(JSON.parse(record), JSON.parse(copy));
    console.warn("No model definition found in session storage");
  } catch (error) {
    console.error("Error parsing model from session storage", error);
  }
  forgetStoredModel();
  return null;
}

function readOpenModel(record: unknown, copy: unknown): OpenModel {
  const { modelSpace, modelSourceType, ...about } = readRecord(record);
  return {
    json: readRecord(copy),
    deploymentSpace: readText(modelSpace) || "TENANT",
    sourceType: readText(modelSourceType) || null,
    category: readText(about.category),
    version: readNumber(about.version),
    isChanged: about.isChanged === true,
    baseUrl: readText(about.baseUrl),
    tenantId: readText(about.tenantId),
  };
}

/** The latest state that isn't written yet. */
let waiting: OpenModel | null = null;

/** Keeps the model for the next load of the page. A large one takes a while to write, so the page does it at leisure. */
export function storeOpenModel(model: OpenModel): void {
  if (!waiting) requestIdleCallback(write, { timeout: 1000 });
  waiting = model;
}

window.addEventListener("pagehide", write);

function write(): void {
  if (!waiting) return;
  const { json, deploymentSpace, sourceType, ...about } = waiting;
  const record = { modelSpace: deploymentSpace, modelSourceType: sourceType, openIn: "model", ...about };
  waiting = null;
  try {
    localStorage.setItem(recordKey, JSON.stringify(record));
    localStorage.setItem(copyKey, JSON.stringify(json));
  } catch (error) {
    console.error("Error saving model to session storage:", error);
  }
}

export function forgetStoredModel(): void {
  waiting = null;
  localStorage.removeItem(recordKey);
  localStorage.removeItem(copyKey);
}
