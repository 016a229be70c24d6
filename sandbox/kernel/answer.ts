import type { ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { writeJson } from "./exact-number.ts";
import type { Answer } from "./service.ts";

/** Sends an answer, encoded by the type of its body. */
export async function send(response: ServerResponse, { status, headers = {}, body }: Answer): Promise<void> {
  response.statusCode = status;
  for (const [name, value] of Object.entries(headers)) response.setHeader(name, value);
  if (body instanceof Readable) {
    await stream(response, body);
    return;
  }
  const content = encode(body);
  if (content) {
    if (!response.hasHeader("content-type")) response.setHeader("content-type", content.type);
    if (!response.hasHeader("content-length")) response.setHeader("content-length", content.bytes.length);
  }
  response.end(content?.bytes);
}

function encode(body: unknown): { type: string; bytes: Uint8Array } | undefined {
  if (body === undefined) return undefined;
  if (body instanceof Uint8Array) return { type: "application/octet-stream", bytes: body };
  if (typeof body === "string") return { type: "text/plain; charset=utf-8", bytes: Buffer.from(body) };
  return { type: "application/json", bytes: Buffer.from(writeJson(body)) };
}

/** A client that disconnects is no error. A failing source aborts the response, so that the client notices. */
async function stream(response: ServerResponse, body: Readable): Promise<void> {
  if (response.req.method === "HEAD") {
    body.destroy();
    response.end();
    return;
  }
  try {
    await pipeline(body, response);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ERR_STREAM_PREMATURE_CLOSE") console.error(error);
  }
}
