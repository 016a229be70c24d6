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

/** Where a developer is signed in. Each tenant has a model of its own open. */
export type Place = Pick<OpenModel, "baseUrl" | "tenantId">;

const recordPrefix = "lib-openmodel:";
const copyPrefix = "lib-openmodelcopy:";

const nameOf = ({ baseUrl, tenantId }: Place): string => `${tenantId}@${baseUrl}`;

/** The models that were open when the page was left. */
export const readStoredModels = (): OpenModel[] =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(recordPrefix))
    .map((key) => readStoredModel(key.slice(recordPrefix.length)))
    .filter((model) => model !== null);

function readStoredModel(name: string): OpenModel | null {
  const record = localStorage.getItem(recordPrefix + name);
  const copy = localStorage.getItem(copyPrefix + name);
  try {
    if (record !== null && copy !== null) return readOpenModel(JSON.parse(record), JSON.parse(copy));
    console.warn("No model definition found in session storage");
  } catch (error) {
    console.error("Error parsing model from session storage", error);
  }
  forget(name);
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

/** The latest states that aren't written yet. */
const waiting = new Map<string, OpenModel>();

/** Keeps the model for the next load of the page. A large one takes a while to write, so the page does it at leisure. */
export function storeOpenModel(model: OpenModel): void {
  if (waiting.size === 0) requestIdleCallback(writeAll, { timeout: 1000 });
  waiting.set(nameOf(model), model);
}

window.addEventListener("pagehide", writeAll);

function writeAll(): void {
  for (const [name, model] of waiting) write(name, model);
  waiting.clear();
}

function write(name: string, { json, deploymentSpace, sourceType, ...about }: OpenModel): void {
  const record = { modelSpace: deploymentSpace, modelSourceType: sourceType, openIn: "model", ...about };
  try {
    localStorage.setItem(recordPrefix + name, JSON.stringify(record));
    localStorage.setItem(copyPrefix + name, JSON.stringify(json));
  } catch (error) {
    console.error("Error saving model to session storage:", error);
  }
}

export const forgetStoredModel = (place: Place): void => forget(nameOf(place));

function forget(name: string): void {
  waiting.delete(name);
  localStorage.removeItem(recordPrefix + name);
  localStorage.removeItem(copyPrefix + name);
}
