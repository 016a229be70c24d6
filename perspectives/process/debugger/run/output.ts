import { readRecord, readText } from "#base/json";

/** What the panel shows of a response. A text is never rendered as markup. */
export interface Output {
  contentType: string;
  content: string | object;
}

/** The output for a response, an error or a plain value; null if it is empty. */
export function showOutput(response: unknown): Output | null {
  const { data, headers } = readRecord(response);
  const payload = data ?? response;
  const contentType = readText(readRecord(headers)["content-type"]);
  if (payload instanceof Error) {
    const { name, message } = payload;
    return { contentType: "application/json", content: JSON.stringify({ name, message }, null, 2) };
  }
  if (payload === undefined || payload === null || payload === "") return null;
  if (typeof payload !== "object") return { contentType, content: String(payload) };
  return Object.keys(payload).length > 0 ? { contentType, content: payload } : null;
}
