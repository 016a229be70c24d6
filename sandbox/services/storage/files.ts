import { randomUUID } from "node:crypto";
import { createReadStream, existsSync, rmSync, writeFileSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";
import { writeTiff } from "#sandbox/documents";
import { damagePhoto, type Sample, sampleContent } from "#sandbox/files";
import type { Collection, Store } from "#sandbox/kernel";
import type { Generation } from "./address.ts";

/** A file of the content storage. Its content is stored in the blob folder under its id. */
export interface StoredFile {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  generation: Generation;
  /** Set until the last part has arrived. */
  upload?: Upload;
  /** Says how to make the content of a sample file, which happens when it is first read. */
  sample?: Sample;
}

export interface Upload {
  numberOfParts: number;
  partSize: number;
  lastPartSize: number;
  /** Numbers of the parts that are there, from 0. */
  arrived: number[];
  startTime: string;
}

const ABANDONED_AFTER_MS = 24 * 60 * 60 * 1000;

export class Files {
  readonly #records: Collection<StoredFile>;
  readonly #folder: string;

  constructor(store: Store) {
    this.#records = store.collection("storage/files");
    this.#folder = store.blobFolder;
  }

  /** A complete file; undefined for an unfinished upload. */
  get(id: string): StoredFile | undefined {
    const file = this.#records.get(id);
    return file?.upload ? undefined : file;
  }

  getUpload(id: string): StoredFile | undefined {
    return this.#records.get(id);
  }

  put(file: StoredFile): void {
    this.#records.put(file.id, file);
  }

  path(id: string): string {
    return join(this.#folder, id);
  }

  /** Stores content as a new file. */
  async add(
    content: Uint8Array,
    details: Pick<StoredFile, "name" | "mimeType" | "generation"> & { id?: string },
  ): Promise<StoredFile> {
    const file = { id: randomUUID(), size: content.length, ...details };
    await writeFile(this.path(file.id), content);
    this.put(file);
    return file;
  }

  /** The path of a file's content, which is made first if it is a sample. */
  async locate({ id, sample }: StoredFile): Promise<string> {
    const path = this.path(id);
    if (!sample || existsSync(path)) return path;
    const content = await makeSample(sample);
    // Another reader may have been faster.
    if (!existsSync(path)) writeFileSync(path, content);
    return path;
  }

  /** Reads from `start` up to and including `end`. */
  read(file: StoredFile, start: number, end: number): Readable {
    const locate = () => this.locate(file);
    async function* chunks() {
      yield* createReadStream(await locate(), { start, end });
    }
    return Readable.from(chunks(), { objectMode: false });
  }

  remove(id: string): void {
    rmSync(this.path(id), { force: true });
    this.#records.delete(id);
  }

  removeAbandoned(now = Date.now()): void {
    for (const { id, upload } of [...this.#records.values()]) {
      if (upload && now - Date.parse(upload.startTime) >= ABANDONED_AFTER_MS) this.remove(id);
    }
  }
}

/** A picture is padded with zeros behind its end, where no reader looks. */
async function makeSample({ format, ...sample }: Sample): Promise<Buffer> {
  if (format !== "tif" && format !== "jpg" && format !== "png") return sampleContent({ ...sample, format });
  const picture = format === "tif" ? await scan(sample) : await damagePhoto(sample.variant, format);
  return Buffer.concat([picture, Buffer.alloc(sample.size - picture.length)]);
}

/** A black-and-white scan of the PDF of the same sample. */
const scan = (sample: Omit<Sample, "format">): Promise<Buffer> =>
  writeTiff(sampleContent({ ...sample, format: "pdf" }), { dpi: 300, color: "bitonal" });
