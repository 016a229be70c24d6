import type { IncomingMessage } from "node:http";
import { buffer } from "node:stream/consumers";
import { parseJson } from "./exact-number.ts";
import { malformed } from "./json-body.ts";
import { type Call, HttpError } from "./service.ts";

/** Reads a request's body and parses it by its media type. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const text = Buffer.concat(chunks).toString();
  if (!text.trim()) return {};
  const type = request.headers["content-type"] ?? "";
  if (type.includes("json")) return readJson(text);
  if (type.includes("x-www-form-urlencoded")) return Object.fromEntries(new URLSearchParams(text));
  return text;
}

/** Reads a multipart form, with its files, into memory. */
export async function formBody({ request, headers }: Call): Promise<FormData> {
  const body = new Response(await buffer(request), {
    headers: { "content-type": headers["content-type"] ?? "" },
  });
  return body.formData().catch(() => {
    throw malformed("The body must be a multipart form");
  });
}

function readJson(text: string): unknown {
  try {
    return parseJson(text);
  } catch (error) {
    throw new HttpError(400, `The request body is not JSON: ${(error as Error).message}`, {
      errorCode: "MALFORMED_JSON",
    });
  }
}
