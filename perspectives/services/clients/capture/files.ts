/** The files of the capture session. */
import { fileToBase64 } from "#base/file";
import { type JsonRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { ServiceResult } from "#perspectives/services/clients/tokens";
import { type Expected, expectFile, expectFilledFile, expectJson } from "#shell/net";
import { type CaptureOptions, callCapture, type FileReference, sessionPath } from "./envelope.ts";

type FileTypes = Pick<FileReference, "contentType" | "fileType">;

const tiff = { contentType: "image/tiff", fileType: "tif" };
const jpeg = { contentType: "image/jpeg", fileType: "jpg" };
const typesByExtension = new Map<string, FileTypes>([
  ["png", { contentType: "image/png", fileType: "png" }],
  ["tif", tiff],
  ["tiff", tiff],
  ["jpg", jpeg],
  ["jpeg", jpeg],
  ["pdf", { contentType: "application/pdf", fileType: "pdf" }],
]);

/** The types of a file that the service can read, by the extension of its name. */
export function captureFileTypes(name: string): Result<FileTypes> {
  const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  const types = typesByExtension.get(extension);
  return types
    ? success(types)
    : failure(`Extension not supported:${extension}. Select an image file or pdf`);
}

/** The id of a session file that has pages. */
const documentId = /(TIF|JPG|PNG|PDF)$/;

/** A reference to a session file that has pages. */
export function referenceTo(fileId: string, name: string): Result<FileReference> {
  const types = documentId.test(fileId) && typesByExtension.get(fileId.slice(-3).toLowerCase());
  if (types) return success({ name, value: fileId, ...types });
  return failure(`Could not recognize the extension of the fileId: ${fileId}`);
}

export interface UploadOptions extends CaptureOptions {
  /** Continues this file at the byte `offset`. */
  fileId?: string;
  offset?: number;
}

/** A file of an unsupported kind is uploaded too, with empty types. */
export function uploadCaptureFile(
  base64: string,
  name: string,
  { fileId, offset = 0, ...options }: UploadOptions = {},
): Promise<ServiceResult<{ file: FileReference; answer: JsonRecord }>> {
  const known = captureFileTypes(name);
  if (!known.ok) console.log(known.reason);
  const types = known.ok ? known.data : { contentType: "", fileType: "" };
  return callCapture(
    {
      method: "post",
      url: fileId ? filePath(fileId) : `${sessionPath}/files`,
      data: { data: base64, contentType: types.contentType, offset },
    },
    expectJson((answer) => {
      const value = readText(answer.id);
      return value ? { file: { name, value, ...types }, answer } : null;
    }),
    options,
  );
}

/** Uploads a file in pieces of `pieceSize` bytes. A piece that fails ends the upload. */
export async function uploadInPieces(
  content: Blob,
  name: string,
  { pieceSize = 6 * 1024 * 1024, onProgress, ...options }: CaptureOptions & { pieceSize?: number } = {},
): Promise<Result<FileReference>> {
  let file: FileReference | undefined;
  for (let offset = 0; offset < content.size; offset += pieceSize) {
    const piece = content.slice(offset, offset + pieceSize);
    const base64 = await fileToBase64(piece);
    if (!base64) return failure("Error reading the file, please check the logs");
    const result = await uploadCaptureFile(base64, name, {
      ...options,
      fileId: file?.value,
      offset,
      progressKind: "upload",
      onProgress: (percent) => onProgress?.((offset * 100 + piece.size * percent) / content.size),
    });
    if (!result.ok) return result;
    file = result.data.file;
  }
  return file ? success(file) : failure(`${name} is empty.`);
}

interface FileContents {
  blob: Blob;
  arraybuffer: ArrayBuffer;
  /** A record or a list. */
  json: object;
}

/** A page or a PDF can't be empty, a text can. */
const expectedContents = (
  fileId: string,
): { [Kind in keyof FileContents]: Expected<FileContents[Kind]> } => ({
  blob: documentId.test(fileId) ? expectFilledFile() : expectFile(),
  arraybuffer: { read: ({ data }) => (data instanceof ArrayBuffer ? data : null) },
  json: { read: ({ data }) => (typeof data === "object" ? data : null) },
});

/** Fails with status 500 when the file no longer exists. `query` starts with "?". */
export const getCaptureSessionFile = <Kind extends keyof FileContents>(
  fileId: string,
  responseType: Kind,
  { query = "", ...options }: CaptureOptions & { query?: string } = {},
): Promise<ServiceResult<FileContents[Kind]>> =>
  callCapture(
    { method: "get", url: filePath(fileId) + query, responseType },
    expectedContents(fileId)[responseType],
    options,
  );

const filePath = (fileId: string) => `${sessionPath}/files/${encodeURIComponent(fileId)}`;
