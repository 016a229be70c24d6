export interface ScriptError {
  name: string;
  message: string;
  stack: string;
}

const escaped = (text: string) =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;").replaceAll('"', "&quot;");

/** The answer that the record of a failed script call holds: an HTML fragment with what the error says. */
export function errorFragment(error: unknown): string {
  const { name, message, stack } = (error ?? {}) as Partial<ScriptError>;
  const heading = (level: number, text: string) =>
    `<h${level} style="font-weight: bold; color: #BC2A22">${escaped(text)}</h${level}>`;
  const trace = stack ? `<h4 style="white-space: pre-wrap">${escaped(stack)}</h4>` : "";
  return `<div>${heading(2, name || "ERROR")}${heading(3, message || "Check console")}${trace}</div>`;
}

/** What an error fragment says, or null for any other answer. */
export function readErrorFragment(response: unknown): ScriptError | null {
  if (typeof response !== "string" || !response.startsWith("<div><h2 ")) return null;
  const fragment = new DOMParser().parseFromString(response, "text/html");
  const text = (tag: string) => fragment.querySelector(tag)?.textContent ?? "";
  return { name: text("h2"), message: text("h3"), stack: text("h4") };
}
