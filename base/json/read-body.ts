import { readJson } from "./json-readers.ts";

/** The body of a response as parsed JSON, or else the text. */
export async function readBody(response: Response): Promise<unknown> {
  const text = await response.text().catch(() => "");
  const value = readJson(text);
  return value === undefined ? text : value;
}
