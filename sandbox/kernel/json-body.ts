import { text } from "node:stream/consumers";
import { parseJson } from "./exact-number.ts";
import { type Call, HttpError } from "./service.ts";

export type Fields = Record<string, unknown>;

/** Reads a body whose long numbers must keep all their digits. */
export async function jsonBody({ request, headers }: Call): Promise<unknown> {
  const body = await text(request);
  if (!body.trim()) return {};
  if (!headers["content-type"]?.includes("json")) {
    throw new HttpError(415, "The content type must be application/json", {
      errorCode: "UNSUPPORTED_MEDIA_TYPE",
    });
  }
  try {
    return parseJson(body);
  } catch (error) {
    throw new HttpError(400, `The request body is not JSON: ${(error as Error).message}`, {
      errorCode: "MALFORMED_JSON",
    });
  }
}

export async function bodyFields(call: Call): Promise<Fields> {
  return asFields(await jsonBody(call), "The body");
}

export function asFields(value: unknown, what: string): Fields {
  if (isFields(value)) return value;
  throw malformed(`${what} must be an object`);
}

export function isFields(value: unknown): value is Fields {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export function requireText(fields: Fields, name: string): string {
  const value = fields[name];
  if (typeof value === "string" && value.trim()) return value;
  throw malformed(`${name} must be a text that isn't empty`);
}

export function optionalText(fields: Fields, name: string): string | null {
  const value = fields[name] ?? null;
  if (value === null || typeof value === "string") return value;
  throw malformed(`${name} must be a text`);
}

export function optionalList(fields: Fields, name: string): unknown[] {
  const value = fields[name] ?? [];
  if (Array.isArray(value)) return value;
  throw malformed(`${name} must be a list`);
}

export function readBase64(fields: Fields, name: string): Buffer {
  const value = fields[name];
  if (typeof value === "string" && !/[^\w+/=\r\n]/.test(value)) return Buffer.from(value, "base64");
  throw malformed(`${name} must be base64`);
}

export function refuseUnknown(fields: Fields, known: string[]): void {
  const unknown = Object.keys(fields).find((name) => !known.includes(name));
  if (unknown) throw malformed(`The field ${unknown} is unknown here; known are ${known.join(", ")}`);
}

export function malformed(message: string): HttpError {
  return new HttpError(400, message, { errorCode: "INVALID_REQUEST" });
}
