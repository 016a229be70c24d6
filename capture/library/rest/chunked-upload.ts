import { ZRConfig } from "../base/config.ts";
import { ZRError } from "../base/zr-error.ts";
import { CaptureFile } from "../wire/capture-file.ts";
import { RestResponse } from "../wire/rest-response.ts";
import type { UploadChunk } from "../wire/service-request.ts";

/** In bytes. A multiple of 3, so it also suits base64. */
export const defaultChunkSize = 3 * 2 ** 20;

const smallestSizeLimit = 1024;
const largestSizeLimit = 100 * 2 ** 20;

export interface Chunk {
  body: Blob | UploadChunk;
  headers?: Record<string, string>;
}

export function* blobChunks(file: Blob, chunkSize: number): Generator<Chunk> {
  checkFileSize(file.size);
  const type = CaptureFile.fromMimeTypeToRestMimeType(file.type);
  const size = wholeBytes(chunkSize);
  for (let offset = 0; offset < file.size; offset += size) {
    const body = file.slice(offset, offset + size);
    const range = `bytes ${offset}-${offset + body.size - 1}/${file.size}`;
    yield { body, headers: { "Content-Type": type, "Content-Range": range } };
  }
}

/** Four characters are three bytes, so the offsets follow from the characters and not from `chunkSize`. */
export function* base64Chunks(text: string, chunkSize: number, contentType: string): Generator<Chunk> {
  const padding = text.slice(-2).replace(/[^=]/g, "").length;
  checkFileSize((text.length / 4) * 3 - padding);
  const length = 4 * Math.ceil(wholeBytes(chunkSize) / 3);
  for (let position = 0; position < text.length; position += length)
    yield {
      body: { data: text.slice(position, position + length), offset: (position / 4) * 3, contentType },
    };
}

/**
 * Sends the chunks in order, and gives the last answer, completed with what is known of the file. A failure comes with HTTP success, so each answer's status
 * block is checked: the first that fails is thrown, and nothing more is sent.
 */
export async function uploadChunks(
  chunks: Iterable<Chunk>,
  file: Pick<CaptureFile, "name" | "type">,
  post: (chunk: Chunk, path: string) => Promise<RestResponse<CaptureFile>>,
): Promise<RestResponse<CaptureFile>> {
  let answer = new RestResponse<CaptureFile>();
  let fileId: string | undefined;
  for (const chunk of chunks) {
    answer = await post(chunk, fileId ? `/session/files/${encodeURIComponent(fileId)}` : "/session/files");
    const { returnStatus, content } = answer;
    if (!returnStatus || !content)
      throw new ZRError("The capture service didn't confirm a chunk of the file.");
    if (!(returnStatus.status >= 200 && returnStatus.status < 300)) throw answer;
    fileId ||= content.fileId;
    if (!fileId) throw new ZRError("The capture service gave no file id.");
    content.fileId ||= fileId;
    content.name ||= file.name;
    content.type ||= file.type;
  }
  return answer;
}

function wholeBytes(chunkSize: number): number {
  if (chunkSize > 0) return Math.ceil(chunkSize);
  throw new ZRError("The chunk size must be above 0.");
}

function checkFileSize(bytes: number): void {
  const { maxUploadFileSize = largestSizeLimit } = ZRConfig;
  const limit = Math.max(smallestSizeLimit, Math.min(maxUploadFileSize, largestSizeLimit));
  if (bytes > limit) throw new ZRError(`The file is larger than ${limit} bytes.`);
}
