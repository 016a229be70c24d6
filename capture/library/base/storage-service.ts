import type { IDBPDatabase } from "idb";
import type { JsonStore } from "./storage.ts";

const table = "values";

export interface StorageWriter {
  writeText(key: string, text: string): Promise<boolean>;
  writeJson(key: string, json: unknown): Promise<boolean>;
}

/** Texts and JSON values by key, in one IndexedDB database that opens on first use. */
export class PersistentStore implements JsonStore {
  readonly #name: string;
  #database: Promise<IDBPDatabase> | undefined;

  constructor(name: string) {
    this.#name = name;
  }

  /** In ascending order. */
  async getKeys(prefix: string): Promise<string[]> {
    const keys = await (await this.#open()).getAllKeys(table, IDBKeyRange.bound(prefix, `${prefix}\uffff`));
    return keys.map(String);
  }

  /** The value as it was written, also a text; undefined when there is none. */
  async readJson(key: string): Promise<unknown> {
    return (await this.#open()).get(table, key);
  }

  async writeJson(key: string, json: unknown): Promise<boolean> {
    await (await this.#open()).put(table, json, key);
    return true;
  }

  getWriter(): StorageWriter {
    const write = (key: string, value: unknown) => this.writeJson(key, value);
    return { writeText: write, writeJson: write };
  }

  async remove(key: string): Promise<void> {
    await (await this.#open()).delete(table, key);
  }

  #open(): Promise<IDBPDatabase> {
    this.#database ??= import("idb").then(({ openDB }) =>
      openDB(this.#name, 1, { upgrade: (database) => database.createObjectStore(table) }),
    );
    return this.#database;
  }
}

export class StorageService {
  /** Outlasts the page and its sessions. */
  readonly persistentEnv: PersistentStore;

  constructor(databaseName = "zr-persistent") {
    this.persistentEnv = new PersistentStore(databaseName);
  }
}
