import { type Answer, type Call, HttpError } from "#sandbox/kernel";
import type { Files, StoredFile } from "./files.ts";
import { readRange } from "./range.ts";

export function download(files: Files, file: StoredFile, { headers }: Call): Answer {
  const { size } = file;
  const range = readRange(headers.range, size);
  if (range === null) {
    throw new HttpError(416, `The file has ${size} bytes`, { errorCode: "RANGE_NOT_SATISFIABLE" });
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  return {
    status: range ? 206 : 200,
    headers: {
      "accept-ranges": "bytes",
      "content-type": file.mimeType,
      "content-length": String(end - start + 1),
      "content-disposition": disposition(file.name),
      ...(range && { "content-range": `bytes ${start}-${end}/${size}` }),
    },
    body: size ? files.read(file, start, end) : Buffer.alloc(0),
  };
}

/** The platform writes no blank after the semicolon, and callers cut the name out accordingly. */
function disposition(name: string): string {
  const ascii = name.replace(/[^\x20-\x7e]|["\\]/g, "_");
  const extended = /^[\x20-\x7e]*$/.test(name) ? "" : `;filename*=UTF-8''${encodeURIComponent(name)}`;
  return `attachment;filename="${ascii}"${extended}`;
}
