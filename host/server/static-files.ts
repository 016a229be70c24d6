import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join, resolve, sep } from "node:path";
import { pipeline } from "node:stream";
import { lookup } from "mrmime";

/** Answers with the file that the path names below the folder. False if there is none. */
export async function sendFile(
  folder: string,
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  const file = locate(folder, path);
  if (!file) return false;
  const entry = await stat(file).catch(() => undefined);
  if (!entry?.isFile()) return false;

  const tag = `"${entry.size.toString(36)}-${entry.mtimeMs.toString(36)}"`;
  response.setHeader("etag", tag);
  // The build names the files in assets/ after their content.
  response.setHeader(
    "cache-control",
    path.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-cache",
  );
  if (request.headers["if-none-match"] === tag) {
    response.writeHead(304).end();
    return true;
  }
  response.writeHead(200, { "content-type": mediaType(file), "content-length": entry.size });
  if (request.method === "HEAD") response.end();
  else pipeline(createReadStream(file), response, () => {});
  return true;
}

/** The file's place on disk, unless the path leads out of the folder. */
function locate(folder: string, path: string): string | undefined {
  try {
    const file = join(resolve(folder), decodeURIComponent(path));
    return file.startsWith(resolve(folder) + sep) && !file.includes("\0") ? file : undefined;
  } catch {
    return undefined;
  }
}

function mediaType(file: string): string {
  const type = lookup(file) ?? "application/octet-stream";
  return type.startsWith("text/") || type.endsWith("json") || type.endsWith("javascript")
    ? `${type}; charset=utf-8`
    : type;
}
