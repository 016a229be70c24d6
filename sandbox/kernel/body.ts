import type { IncomingMessage } from "node:http";
import { HttpError } from "./service.ts";

/** Reads a request's body and parses it by its media type. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const text = Buffer.concat(chunks).toString();
  if (!text.trim()) return {};
  const type = request.headers["content-type"] ?? "";
  if (type.includes("json")) return parseJson(text);
  if (type.includes("x-www-form-urlencoded")) return Object.fromEntries(new URLSearchParams(text));
  return text;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    throw new HttpError(400, `The request body is not JSON: ${(error as Error).message}`, {
      errorCode: "MALFORMED_JSON",
    });
  }
}
