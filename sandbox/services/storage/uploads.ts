/*
 * Writes uploaded content to disk and keeps the records of the files in step with it. A file comes
 * either whole through `storeFile`, or by `openUpload` followed by one `storePart` for each part.
 * Content is written first and recorded afterwards, so a failed transfer is never recorded as
 * arrived. A record carries `upload` as long as parts are missing, and losing that field is what
 * makes the file complete.
 */
import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { rm, writeFile } from "node:fs/promises";
import { Transform } from "node:stream";
import { pipeline } from "node:stream/promises";
import { type Call, HttpError } from "#sandbox/kernel";
import type { Generation } from "./address.ts";
import type { Files, StoredFile, Upload } from "./files.ts";
import { receiveFile } from "./multipart.ts";

/** Takes a whole file in one request. Nothing stays of one that breaks off. */
export function storeFile(files: Files, { request }: Call, generation: Generation): Promise<StoredFile> {
  return receiveFile(request, async ({ name, mimeType, content }) => {
    const id = randomUUID();
    const path = files.path(id);
    const target = createWriteStream(path);
    // Listens before the pipeline starts, since the event could otherwise have passed by the time
    // the error is handled.
    const closed = new Promise<void>((resolve) => target.on("close", resolve));
    try {
      await pipeline(content, target);
      // The pipeline ends only after the whole form proved valid, so the byte count is final here.
      const file = { id, name, mimeType, size: target.bytesWritten, generation };
      files.put(file);
      return file;
    } catch (error) {
      // Content can fail before the file is open, and opening it creates it.
      await closed;
      await rm(path, { force: true });
      throw error;
    }
  });
}

/** Opens an upload in parts. The parts are written to their places, so they may come in any order. */
export async function openUpload(files: Files, body: Record<string, unknown>): Promise<StoredFile> {
  const numberOfParts = count(body, "numberOfParts", 1);
  const partSize = count(body, "partSizeInBytes", 1);
  const lastPartSize = count(body, "lastPartSizeInBytes", 1);
  const { originalFileName: name, mimeType } = body;
  if (typeof name !== "string" || !name) throw invalid("originalFileName is missing");
  if (lastPartSize > partSize) throw invalid("lastPartSizeInBytes is larger than partSizeInBytes");
  const id = randomUUID();
  // All parts but the last have the full size: 3 parts of 70,000 with a last one of 3 give 70,000
  // * 2 + 3 = 140,003.
  const size = partSize * (numberOfParts - 1) + lastPartSize;
  const upload = { numberOfParts, partSize, lastPartSize, arrived: [], startTime: new Date().toISOString() };
  // The file has to exist before the first part comes, because `storePart` opens it with "r+",
  // which doesn't create it.
  await writeFile(files.path(id), "");
  const type = typeof mimeType === "string" && mimeType ? mimeType : "application/octet-stream";
  const file: StoredFile = { id, name, mimeType: type, size, generation: "v3", upload };
  files.put(file);
  return file;
}

/**
 * Parts are numbered from 0. A part that fails is not marked as arrived and can be sent again,
 * which overwrites the same place.
 */
export async function storePart(files: Files, id: string, number: number, { request }: Call): Promise<void> {
  const upload = pendingUpload(files, id);
  if (!Number.isInteger(number) || number < 0 || number >= upload.numberOfParts) {
    throw invalid(`The upload has the parts 0 to ${upload.numberOfParts - 1}`);
  }
  const expected = number === upload.numberOfParts - 1 ? upload.lastPartSize : upload.partSize;
  await receiveFile(request, async ({ content }) => {
    // "r+" keeps what is already in the file, where "w" would empty it and lose the other parts.
    // With parts of 70,000 bytes, part 2 starts at 140,000.
    const target = createWriteStream(files.path(id), { flags: "r+", start: number * upload.partSize });
    await pipeline(content, atMost(expected), target);
    // `atMost` stops content that is too long, but too little can be seen only at the end.
    if (target.bytesWritten < expected) throw wrongSize(expected, target.bytesWritten);
  });
  markArrived(files, id, number);
}

/** Other parts may have arrived since this one began, so the record is read anew. */
function markArrived(files: Files, id: string, number: number): void {
  const { upload, ...file } = files.getUpload(id) as StoredFile;
  // The file is already complete, as when a part was sent twice at once, so there is nothing to
  // mark.
  if (!upload) return;
  // The set counts a repeated part once. Otherwise sending one part twice could complete a file
  // that still has a gap.
  const arrived = [...new Set([...upload.arrived, number])];
  // Nothing is awaited between reading the record and this put, so parts that finish together
  // can't overwrite each other's marks.
  files.put(arrived.length === upload.numberOfParts ? file : { ...file, upload: { ...upload, arrived } });
}

function pendingUpload(files: Files, id: string): Upload {
  const file = files.getUpload(id);
  if (!file) throw new HttpError(404, `There is no file ${id}`, { errorCode: "FILE_NOT_FOUND" });
  if (!file.upload) throw new HttpError(409, `The file ${id} is complete`, { errorCode: "FILE_COMPLETE" });
  return file.upload;
}

/**
 * The chunk that crosses the limit is not passed on, so an oversized part can't run into the place
 * of the next one.
 */
function atMost(size: number): Transform {
  let seen = 0;
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      seen += chunk.length;
      if (seen > size) done(wrongSize(size, seen));
      else done(null, chunk);
    },
  });
}

/**
 * Rejects numbers sent as text, fractions and integers too large to be exact.
 */
function count(body: Record<string, unknown>, field: string, least: number): number {
  const value = body[field];
  if (typeof value !== "number" || !Number.isSafeInteger(value) || value < least) {
    throw invalid(`${field} must be a whole number from ${least}`);
  }
  return value;
}

function wrongSize(expected: number, found: number): HttpError {
  return new HttpError(400, `The part must have ${expected} bytes, but ${found} came`, {
    errorCode: "WRONG_PART_SIZE",
  });
}

function invalid(message: string): HttpError {
  return new HttpError(400, message, { errorCode: "INVALID_UPLOAD" });
}
