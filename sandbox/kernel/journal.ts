import {
  closeSync,
  existsSync,
  fchmodSync,
  fstatSync,
  ftruncateSync,
  openSync,
  readFileSync,
  writeSync,
} from "node:fs";
import { replaceFile } from "./whole-file.ts";

/** A record as it now is; without `record` it was deleted. */
export interface Entry {
  collection: string;
  id: string;
  record?: unknown;
}

const LINE_END = 0x0a;
const WRITE_SIZE = 1 << 20;

/** Bytes. A smaller file isn't worth rewriting while it is in use. */
const LARGE_FILE = 1 << 28;

/** An append-only file of JSON lines. The last line for a record wins. */
export class Journal {
  readonly #path: string;
  #file: number | undefined;
  #lines = 0;
  #damaged = false;
  /** Bytes after the last rewriting. */
  #compactSize = 0;

  constructor(path: string, onEntry: (entry: Entry) => void) {
    this.#path = path;
    if (existsSync(path)) this.#read(onEntry);
    this.#file = openPrivate(path, "a");
  }

  /** Rewrites the file with only the current records, if it contains anything else. */
  compact(entries: Iterable<Entry>): void {
    const current = [...entries];
    if (current.length === this.#lines && !this.#damaged) return;
    // Windows can't replace an open file.
    this.close();
    try {
      replaceFile(this.#path, (file) => write(file, current));
      this.#lines = current.length;
      this.#damaged = false;
    } finally {
      this.#file = openPrivate(this.#path, "a");
      this.#compactSize = fstatSync(this.#file).size;
    }
  }

  /** Writes all entries, or none. */
  append(entries: Iterable<Entry>): void {
    if (this.#file === undefined) return;
    const { size } = fstatSync(this.#file);
    try {
      this.#lines += write(this.#file, entries);
    } catch (error) {
      ftruncateSync(this.#file, size);
      throw error;
    }
  }

  /** Whether most of a large file no longer holds. */
  get isBloated(): boolean {
    if (this.#file === undefined) return false;
    return fstatSync(this.#file).size > Math.max(LARGE_FILE, 4 * this.#compactSize);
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

/** Returns the number of lines. */
function write(file: number, entries: Iterable<Entry>): number {
  let text = "";
  let lines = 0;
  for (const { collection, id, record } of entries) {
    text += `${JSON.stringify(record === undefined ? [collection, id] : [collection, id, record])}\n`;
    lines++;
    if (text.length > WRITE_SIZE) {
      writeAll(file, text);
      text = "";
    }
  }
  if (text) writeAll(file, text);
  return lines;
}

function writeAll(file: number, text: string): void {
  const bytes = Buffer.from(text);
  let written = 0;
  while (written < bytes.length) written += writeSync(file, bytes, written);
}
