/** The databases of drafts, one for each tenant, and their tables. */
import { type IDBPDatabase, openDB } from "idb";

/** All are created together, so none can be missing from a database of this version. */
const tableNames = ["forms", "checkpoints", "acls", "registry"] as const;

type TableName = (typeof tableNames)[number];

export interface StoredRecord<Data> {
  localRef: string;
  data: Data;
}

/** By the name of the database. */
const connections = new Map<string, Promise<IDBPDatabase>>();

const DatabaseManager = {
  /** All callers share one connection, on which transactions of a table run in the order of their calls. */
  getDatabase(tenant?: string): Promise<IDBPDatabase> {
    const databaseName = tenant ? `kzr-forms ${tenant}` : "kzr-forms";
    const opening =
      connections.get(databaseName) ??
      openDB(databaseName, 2, {
        upgrade(database) {
          for (const name of tableNames) {
            if (!database.objectStoreNames.contains(name))
              database.createObjectStore(name, { keyPath: "localRef" });
          }
        },
        // Another page deletes or upgrades the database.
        blocking(_current, _blocked, event) {
          (event.target as IDBDatabase).close();
          connections.delete(databaseName);
        },
        terminated() {
          connections.delete(databaseName);
        },
      });
    connections.set(databaseName, opening);
    return opening;
  },
};

/** A table of records by local reference. A write resolves when its transaction is complete. */
export class IndexedDbStore<Data> {
  constructor(
    private readonly table: TableName,
    private readonly tenant?: string,
  ) {}

  openConnection(): Promise<IDBPDatabase> {
    return DatabaseManager.getDatabase(this.tenant);
  }

  async save(record: StoredRecord<Data>): Promise<string> {
    await (await this.openConnection()).put(this.table, record);
    return record.localRef;
  }

  async get(key: string): Promise<StoredRecord<Data> | undefined> {
    return (await this.openConnection()).get(this.table, key);
  }

  async delete(key: string): Promise<void> {
    await (await this.openConnection()).delete(this.table, key);
  }

  async getAll(): Promise<StoredRecord<Data>[]> {
    return (await this.openConnection()).getAll(this.table);
  }

  async getAllKeys(): Promise<string[]> {
    const keys = await (await this.openConnection()).getAllKeys(this.table);
    return keys.filter((key) => typeof key === "string");
  }

  /** Replaces a record's data by what `change` makes of it. No other write, of any page, comes between. */
  modify(localRef: string, change: (data: Data | undefined) => Data): Promise<StoredRecord<Data>> {
    return this.write(localRef, ([record]) => ({ localRef, data: change(record?.data) }));
  }

  /** Reads one record, or all, and stores the record that `create` makes, in one transaction. */
  protected async write(
    key: string | undefined,
    create: (records: StoredRecord<Data>[]) => StoredRecord<Data>,
  ): Promise<StoredRecord<Data>> {
    const { store, done } = (await this.openConnection()).transaction(this.table, "readwrite");
    const put = async () => {
      const record = create(await store.getAll(key));
      await store.put(record);
      return record;
    };
    return (await Promise.all([put(), done]))[0];
  }
}
