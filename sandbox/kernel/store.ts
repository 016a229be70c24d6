import { chmodSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import { Journal } from "./journal.ts";
import type { Collection, Store } from "./service.ts";

/** Changes that no answer flushes, such as those of timers, are written after this delay. */
const WRITE_DELAY_MS = 20;

/** When the disk was full. */
const RETRY_DELAY_MS = 1000;

/** The store in a folder: `records.jsonl` holds the records, `blobs` the files. */
export class FolderStore implements Store {
  readonly blobFolder: string;
  readonly #journal: Journal;
  readonly #collections = new Map<string, Records>();
  #timer: NodeJS.Timeout | undefined;

  constructor(folder: string) {
    this.blobFolder = join(folder, "blobs");
    mkdirSync(this.blobFolder, { recursive: true });
    chmodSync(this.blobFolder, 0o700);
    this.#journal = new Journal(join(folder, "records.jsonl"), ({ collection, id, record }) => {
      const { all } = this.#records(collection);
      if (record === undefined) all.delete(id);
      else all.set(id, record);
    });
    this.#journal.compact(this.#all());
  }

  collection<T>(name: string): Collection<T> {
    return this.#records(name) as Records as Collection<T>;
  }

  /** Writes pending changes. They then survive a killed process, though not a power failure. */
  flush(): void {
    if (!this.#timer) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    try {
      this.#journal.append(this.#changes());
    } catch (error) {
      this.#flushIn(RETRY_DELAY_MS);
      throw error;
    }
    for (const { changed } of this.#collections.values()) changed.clear();
    if (this.#journal.isBloated) this.#journal.compact(this.#all());
  }

  #flushIn(delay: number): void {
    this.#timer ??= setTimeout(() => {
      try {
        this.flush();
      } catch (error) {
        console.error(`Changes can't be written yet: ${(error as Error).message}`);
      }
    }, delay);
  }

  /** Flushes and closes the journal. Later changes stay in memory. */
  close(): void {
    this.flush();
    this.#journal.close();
  }

  #records(name: string): Records {
    let records = this.#collections.get(name);
    if (!records) {
      records = new Records(() => this.#flushIn(WRITE_DELAY_MS));
      this.#collections.set(name, records);
    }
    return records;
  }

  *#all() {
    for (const [collection, { all }] of this.#collections) {
      for (const [id, record] of all) yield { collection, id, record };
    }
  }

  *#changes() {
    for (const [collection, { all, changed }] of this.#collections) {
      for (const id of changed) yield { collection, id, record: all.get(id) };
    }
  }
}

class Records implements Collection<unknown> {
  readonly all = new Map<string, unknown>();
  readonly changed = new Set<string>();
  readonly #onChange: () => void;

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  get size(): number {
    return this.all.size;
  }

  get(id: string): unknown {
    return this.all.get(id);
  }

  values(): IterableIterator<unknown> {
    return this.all.values();
  }

  put(id: string, record: unknown): void {
    this.all.set(id, record);
    this.changed.add(id);
    this.#onChange();
  }

  delete(id: string): boolean {
    const known = this.all.delete(id);
    if (known) {
      this.changed.add(id);
      this.#onChange();
    }
    return known;
  }
}
