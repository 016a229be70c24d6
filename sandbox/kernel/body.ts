import type { IncomingMessage } from "node:http";
import { Refusal } from "./service.ts";

/** Reads and parses a request's body after its media type. */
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
    throw new Refusal(400, `The request body is not JSON: ${(error as Error).message}`, {
      errorCode: "MALFORMED_JSON",
    });
  }
}
