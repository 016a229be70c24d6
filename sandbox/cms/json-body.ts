/*
 * Reads the body of a request as JSON and turns a wrong content type or a syntax error into a
 * refusal.
 */
import { text } from "node:stream/consumers";
import { type Call, Refusal } from "#sandbox/kernel";
import { parseJson } from "./exact-number.ts";

/** Reads a body whose long numbers must keep all their digits. */
export async function jsonBody({ request, headers }: Call): Promise<unknown> {
  const body = await text(request);
  // This comes before the check of the content type, so a request without a body needs no such
  // header.
  if (!body.trim()) return {};
  if (!headers["content-type"]?.includes("json")) {
    throw new Refusal(415, "The content type must be application/json", {
      errorCode: "UNSUPPORTED_MEDIA_TYPE",
    });
  }
  try {
    return parseJson(body);
  } catch (error) {
    throw new Refusal(400, `The request body is not JSON: ${(error as Error).message}`, {
      errorCode: "MALFORMED_JSON",
    });
  }
}
