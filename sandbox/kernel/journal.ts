import {
  closeSync,
  existsSync,
  fchmodSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  writeSync,
} from "node:fs";

/** A record as it now is; without `record` it was deleted. */
export interface Entry {
  collection: string;
  id: string;
  record?: unknown;
}

const LINE_END = 0x0a;
const WRITE_SIZE = 1 << 20;

/** An append-only file of JSON lines. The last line for a record wins. */
export class Journal {
  readonly #path: string;
  #file: number | undefined;
  #lines = 0;
  #damaged = false;

  constructor(path: string, onEntry: (entry: Entry) => void) {
    this.#path = path;
    if (existsSync(path)) this.#read(onEntry);
    this.#file = openPrivate(path, "a");
  }

  /** Rewrites the file with only the current records, if it contains anything else. */
  compact(entries: Iterable<Entry>): void {
    const current = [...entries];
    if (current.length === this.#lines && !this.#damaged) return;
    const path = `${this.#path}.new`;
    const file = openPrivate(path, "w");
    write(file, current);
    fsyncSync(file);
    closeSync(file);
    this.close();
    renameSync(path, this.#path);
    this.#file = openPrivate(this.#path, "a");
  }

  append(entries: Iterable<Entry>): void {
    if (this.#file !== undefined) write(this.#file, entries);
  }

  close(): void {
    if (this.#file !== undefined) closeSync(this.#file);
    this.#file = undefined;
  }

  #read(onEntry: (entry: Entry) => void): void {
    const content = readFileSync(this.#path);
    let start = 0;
    while (start < content.length) {
      const end = content.indexOf(LINE_END, start);
      const entry = end < 0 ? undefined : parse(content.toString("utf8", start, end));
      if (entry) onEntry(entry);
      else this.#damaged = true;
      this.#lines++;
      start = end < 0 ? content.length : end + 1;
    }
  }
}

/** The records hold sessions and what processes keep encrypted, so no other user of the machine may read them. */
function openPrivate(path: string, flags: string): number {
  const file = openSync(path, flags, 0o600);
  fchmodSync(file, 0o600);
  return file;
}

/** Undefined for a line that was cut when the process was killed. */
function parse(line: string): Entry | undefined {
  try {
    const [collection, id, record] = JSON.parse(line);
    return { collection, id, record };
  } catch {
    return undefined;
  }
}

function write(file: number, entries: Iterable<Entry>): void {
  let text = "";
  for (const { collection, id, record } of entries) {
    text += `${JSON.stringify(record === undefined ? [collection, id] : [collection, id, record])}\n`;
    if (text.length > WRITE_SIZE) {
      writeAll(file, text);
      text = "";
    }
  }
  if (text) writeAll(file, text);
}

function writeAll(file: number, text: string): void {
  const bytes = Buffer.from(text);
  let written = 0;
  while (written < bytes.length) written += writeSync(file, bytes, written);
}
