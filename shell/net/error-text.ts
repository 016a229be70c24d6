/** Members that hold the error text in the services' answers. */
const wordings = new Set([
  "message",
  "details",
  "exception",
  "defaultDescription",
  "problemDescription",
  "error_description",
  "detail",
  "error_message",
  "faultstring",
  "errorcode",
]);

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;

/**
 * The error lines in a service's answer, each ended by "|". With `takeText`, a plain text counts whatever it
 * begins with.
 */
export function collectErrorText(body: unknown, takeText = false): string {
  if (!body) return "";
  if (typeof body === "string") return takeText || body.startsWith("ERROR") ? `${body}|` : "";
  if (Array.isArray(body)) return body.map((entry) => collectErrorText(entry)).join("");
  if (!isObject(body)) return "";
  return Object.entries(body)
    .map(([name, value]) => {
      const isWording =
        wordings.has(name) && !(Array.isArray(value) ? value.some(isObject) : isObject(value));
      if (!isWording) return collectErrorText(value);
      return value === null || value === undefined ? "" : `${value}|`;
    })
    .join("");
}

/** The API Drawer has the whole answer. */
const maxReasonLength = 2000;

/** A web page, or JSON that couldn't be read. */
const isMarkup = (body: unknown) => typeof body === "string" && /^\s*(<|[[{]\s*["[{])/.test(body);

/** Why a call failed, in the service's own words if it has any; lines are separated by "|". */
export function failureReason(result: { data: unknown; message?: string }): string {
  const lines = isMarkup(result.data) ? [] : collectErrorText(result.data, true).split("|");
  // Services often repeat their message, or parts of it, as details.
  let reason = "";
  for (const line of lines) {
    if (reason.length > maxReasonLength) break;
    if (!reason.includes(line)) reason += reason ? `|${line}` : line;
  }
  if (reason.length > maxReasonLength) return `${reason.slice(0, maxReasonLength)}…`;
  return reason || (result.message ?? "");
}
