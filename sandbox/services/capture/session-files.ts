import { randomUUID } from "node:crypto";
import { appendFileSync } from "node:fs";
import { buffer } from "node:stream/consumers";
import {
  asFields,
  type Call,
  HttpError,
  malformed,
  optionalText,
  requireText,
  type Store,
} from "#sandbox/kernel";
import { Files, type StoredFile } from "#sandbox/services/storage";

/** A file as requests and answers name it. */
export interface FileReference {
  name: string;
  /** The file's id, or its content in base64. */
  value: string;
  contentType: string;
  fileType: string;
}

/** Callers tell a file's format by the end of its id. */
const EXTENSIONS = new Map([
  ["image/tiff", "TIF"],
  ["image/jpeg", "JPG"],
  ["image/png", "PNG"],
  ["application/pdf", "PDF"],
]);
const FILE_ID = /^[\w-]+\.[A-Z]{3}$/;

export const extensionOf = (mimeType: string): string => EXTENSIONS.get(mimeType) ?? "DAT";

/** The files of capture sessions. They lie in the content storage, and differ from its other files by their ids. */
export class SessionFiles {
  readonly storage: Files;
  /** Files that have been read may be cached, so they take no further pieces. */
  readonly #sealed = new Set<string>();

  constructor(store: Store) {
    this.storage = new Files(store);
  }

  get(id: string): StoredFile | undefined {
    return FILE_ID.test(id) ? this.storage.get(id) : undefined;
  }

  add(
    content: Uint8Array,
    mimeType: string,
    id = `${randomUUID()}.${extensionOf(mimeType)}`,
  ): Promise<StoredFile> {
    return this.storage.add(content, { id, name: id, mimeType, generation: "v3" });
  }

  locate(file: StoredFile): Promise<string> {
    this.#sealed.add(file.id);
    return this.storage.locate(file);
  }

  /** Stores a piece of an upload. Pieces must arrive in order. */
  async upload(call: Call): Promise<StoredFile> {
    const { bytes, offset, mimeType } = await readPiece(call);
    const { id } = call.params;
    const file = id === undefined ? undefined : this.get(id);
    if (id !== undefined && !file) throw new HttpError(404, `There is no file ${id}`);
    const size = file?.size ?? 0;
    if (offset !== size) throw malformed(`The next piece must begin at offset ${size}`);
    if (!file) return this.add(bytes, mimeType);
    if (file.sample || this.#sealed.has(file.id))
      throw new HttpError(409, `The file ${id} is in use and can't be continued`);
    appendFileSync(this.storage.path(file.id), bytes);
    const grown = { ...file, size: size + bytes.length };
    this.storage.put(grown);
    return grown;
  }
}

async function readPiece(call: Call): Promise<{ bytes: Buffer; offset: unknown; mimeType: string }> {
  const { "content-range": range, "content-type": mimeType = "" } = call.headers;
  if (range !== undefined) {
    const bytes = await buffer(call.request);
    const [, first, last] = /^bytes (\d+)-(\d+)\/\d+$/.exec(range) ?? [];
    if (Number(last) - Number(first) + 1 !== bytes.length)
      throw malformed("Content-Range doesn't fit the body");
    return { bytes, offset: Number(first), mimeType };
  }
  const body = asFields(await call.body(), "The body");
  const data = requireText(body, "data");
  if (/[^\w+/=\s-]/.test(data)) throw malformed("data must be base64 text");
  return {
    bytes: Buffer.from(data, "base64"),
    offset: body.offset ?? 0,
    mimeType: optionalText(body, "contentType") || "application/octet-stream",
  };
}
