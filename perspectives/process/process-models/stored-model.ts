import { newId } from "#base/id";
import { type JsonRecord, readNumber, readRecord, readText } from "#base/json";
import type { DebugInstanceRecord } from "#perspectives/process/debugger/run";
import { appContext } from "#shell/context";
import { tenantKey } from "#shell/settings";

/** A model that is open in the modeler. */
export interface OpenModel {
  /** As the modeler takes it, with all changes. */
  json: JsonRecord;
  /** The stored version that was opened; null for a new model. */
  id: string | null;
  /** Its key, which an edit may have changed in `json`. */
  key: string;
  deploymentSpace: string;
  sourceType: string | null;
  /** The modeler doesn't show it, and forgets it with a model that is imported in place of this one. */
  category: string;
  /** Null for a model that isn't stored yet, or if the service doesn't tell it. */
  version: number | null;
  isChanged: boolean;
  /** In the modeler alone, or with the debugger beside it. */
  openIn: "model" | "debug";
  /** The running instance that is debugged. Its variables stay out of local storage, so a reload forgets it. */
  instance?: DebugInstanceRecord;
  /** Where and by whom it was opened; it must not be saved elsewhere, or in another's name. */
  baseUrl: string;
  tenantId: string;
  userId: string;
}

/** Where a developer is signed in. Each person has a model of their own open in each tenant. */
export type Place = Pick<OpenModel, "baseUrl" | "tenantId" | "userId">;

/*
 * Each open model has a recovery copy of its own in local storage, which all windows share. The window that shows the
 * model holds a lock of the copy's name, so a copy without a lock was left by a reload or by a window that closed.
 */
const recordPrefix = "lib-openmodel:";
const copyPrefix = "lib-openmodelcopy:";

export const placeKey = (place: Place): string => `${place.userId} ${tenantKey(place)}`;

/** This window's copies, by the key of their place. */
const claims = new Map<string, { name: string; release(): void }>();

/** Takes over a copy of this place that no window has open. One from before a reload comes first. */
export async function restoreModels(): Promise<OpenModel[]> {
  const isOwn = (name: string) => Number(sessionStorage.getItem(recordPrefix + name) !== null);
  const names = Object.keys(localStorage)
    .filter((key) => key.startsWith(recordPrefix))
    .map((key) => key.slice(recordPrefix.length))
    .toSorted((one, other) => isOwn(other) - isOwn(one));
  const models: OpenModel[] = [];
  for (const name of names) {
    const model = readStoredModel(name);
    // A window of another tenant would keep it from those that can show it.
    if (!model || placeKey(model) !== placeKey(appContext()) || claims.has(placeKey(model))) continue;
    if (await claim(model, name)) models.push(model);
  }
  return models;
}

/** Makes a copy this window's. False if another window has it. */
async function claim(place: Place, name: string): Promise<boolean> {
  const released = new Promise<void>((release) => claims.set(placeKey(place), { name, release }));
  const isGranted = await new Promise<boolean>((resolve) =>
    navigator.locks.request(recordPrefix + name, { ifAvailable: true }, (lock) => {
      resolve(lock !== null);
      return lock && released;
    }),
  );
  if (isGranted) sessionStorage.setItem(recordPrefix + name, "");
  else claims.delete(placeKey(place));
  return isGranted;
}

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
    id: readText(about.id) || null,
    key: readText(about.key),
    deploymentSpace: readText(modelSpace) || "TENANT",
    sourceType: readText(modelSourceType) || null,
    category: readText(about.category),
    version: readNumber(about.version),
    isChanged: about.isChanged === true,
    openIn: about.openIn === "debug" ? "debug" : "model",
    baseUrl: readText(about.baseUrl),
    tenantId: readText(about.tenantId),
    // Older copies don't name the person.
    userId: readText(about.userId) || appContext().userId,
  };
}

/** The latest states that aren't written yet. */
const waiting = new Map<string, OpenModel>();

/** Stores the recovery copy. Large models are slow to write, so this waits until the page is idle. */
export function storeOpenModel(model: OpenModel): void {
  if (waiting.size === 0) whenIdle(writeAll);
  const name = claims.get(placeKey(model))?.name ?? newId();
  if (!claims.has(placeKey(model))) void claim(model, name);
  waiting.set(name, model);
}

/** Safari doesn't tell when it is idle. */
function whenIdle(run: () => void): void {
  if ("requestIdleCallback" in globalThis) requestIdleCallback(run, { timeout: 1000 });
  else setTimeout(run, 200);
}

window.addEventListener("pagehide", writeAll);

function writeAll(): void {
  for (const [name, model] of waiting) write(name, model);
  waiting.clear();
}

function write(name: string, { json, deploymentSpace, sourceType, instance: _, ...about }: OpenModel): void {
  const record = { modelSpace: deploymentSpace, modelSourceType: sourceType, ...about };
  try {
    // The copy comes first: another window removes a record that has none.
    localStorage.setItem(copyPrefix + name, JSON.stringify(json));
    localStorage.setItem(recordPrefix + name, JSON.stringify(record));
  } catch (error) {
    console.error("Error saving model to session storage:", error);
  }
}

export function forgetStoredModel(place: Place): void {
  const own = claims.get(placeKey(place));
  if (!own) return;
  forget(own.name);
  claims.delete(placeKey(place));
  own.release();
}

function forget(name: string): void {
  waiting.delete(name);
  sessionStorage.removeItem(recordPrefix + name);
  localStorage.removeItem(recordPrefix + name);
  localStorage.removeItem(copyPrefix + name);
}
