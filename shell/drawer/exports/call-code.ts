import type { ApiCallRecord } from "#shell/net";
import type { Draft } from "../draft.ts";

const escapes: Record<string, string> = { "'": "\\'", "\\": "\\\\", "\n": "\\n", "\r": "\\r" };

function argumentCode(value: unknown): string {
  if (value === undefined || value === null || value === "") return "null";
  if (typeof value === "object") return JSON.stringify(value, null, 2);
  if (typeof value !== "string") return String(value);
  return `'${value.replace(/['\\\n\r]/g, (character) => escapes[character] ?? character)}'`;
}

/** A script call as the line of code that makes it, such as formsRef.getForm({…}). */
export const scriptCode = ({ service, url, data }: ApiCallRecord): string =>
  `${service}Ref.${url}(${(Array.isArray(data) ? data : []).map(argumentCode).join(",")})`;

const shellQuoted = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;

/** The address with everything escaped: terminals don't forgive a blank. */
function addressOf({ origin, address }: Draft): string {
  const text = origin + address;
  return URL.canParse(text) ? new URL(text).href : text;
}

/** A call as a command for the terminal. */
export function curlCommand(call: Draft): string {
  const { method, header, body } = call;
  return [
    `curl ${method === "head" ? "--head" : `--request ${method.toUpperCase()}`} ${shellQuoted(addressOf(call))}`,
    ...Object.entries(header).map(([name, value]) => `--header ${shellQuoted(`${name}: ${value}`)}`),
    ...(body ? [`--data-raw ${shellQuoted(body)}`] : []),
  ].join(" \\\n  ");
}

/** A call as JavaScript that runs in Node and in browsers. */
export function fetchCode(call: Draft): string {
  const { method, header, body } = call;
  const options = { method: method.toUpperCase(), headers: header, ...(body && { body }) };
  return `const answer = await fetch(${JSON.stringify(addressOf(call))}, ${JSON.stringify(options, null, 2)});
console.log(answer.status, await answer.text());
`;
}

const fenced = (language: string, text: string) => {
  // Text that holds a fence itself needs a longer one.
  const longest = Math.max(2, ...[...text.matchAll(/`{3,}/g)].map(([fence]) => fence.length));
  const fence = "`".repeat(longest + 1);
  return `${fence}${language}\n${text}\n${fence}\n`;
};

/** A call with its answer, for an issue or a wiki. */
export function callMarkdown(call: Draft, { statusCode, response }: ApiCallRecord): string {
  const heading = `### ${call.method.toUpperCase()} ${call.address.split("?")[0]}\n`;
  const answer =
    typeof response === "object" && !(response instanceof Blob) && !(response instanceof ArrayBuffer)
      ? fenced("json", JSON.stringify(response, null, 2))
      : typeof response === "string" && response
        ? fenced("", response)
        : "";
  return [heading, fenced("sh", curlCommand(call)), `Answer: ${statusCode}\n`, answer]
    .filter(Boolean)
    .join("\n");
}
