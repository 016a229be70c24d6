import { isRecord } from "#base/json";
import { type JsonCapable, JsonTarget } from "./json.ts";

/** The library's local store, as the model objects use it. */
export interface JsonStore {
  writeJson(key: string, json: unknown): Promise<unknown>;
  readJson(key: string): Promise<unknown>;
}

type Storable = JsonCapable & { readonly key: string };

export const saveTo = (store: JsonStore, object: Storable): Promise<unknown> =>
  store.writeJson(object.key, object.toJson(JsonTarget.Storage));

/** False when the store holds no object under the key. */
export async function loadFrom(store: JsonStore, object: Storable): Promise<boolean> {
  const json = await store.readJson(object.key);
  if (isRecord(json)) object.fromJson(json, JsonTarget.Storage);
  return isRecord(json);
}

/** Never rejects. Some browsers have the interface but refuse its use, for example in a sandboxed frame. */
export async function checkIndexedDBAvailable(): Promise<boolean> {
  try {
    await indexedDB.databases();
    return true;
  } catch {
    return false;
  }
}
