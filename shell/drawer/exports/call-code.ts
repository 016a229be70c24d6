import { type ApiCallRecord, maskAddress, maskHeaders, maskSecrets } from "#shell/net";
import { type Draft, urlOf } from "../draft.ts";
import { encodedAddress, resolvable } from "./export-url.ts";
import { headersFor, type Upload } from "./upload.ts";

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

export const addressOf = (call: Draft): string => encodedAddress(urlOf(call));

/** A call as a shell command. Files of an upload are read from the working directory. */
export function curlCommand(call: Draft, upload?: Upload): string {
  const method = call.method === "head" ? "--head" : `--request ${shellQuoted(call.method.toUpperCase())}`;
  return [
    // Without --globoff, curl reads brackets and braces in an address as ranges.
    `curl --globoff ${method} ${shellQuoted(addressOf(call))}`,
    ...headersFor(call.header, upload).map(([name, value]) => {
      const text = value.trim();
      // With a colon and nothing after it, curl leaves the header out.
      return `--header ${shellQuoted(text ? `${name}: ${text}` : `${name};`)}`;
    }),
    ...curlBody(call.body, upload),
  ].join(" \\\n  ");
}

function curlBody(text: string, upload: Upload | undefined): string[] {
  if (!upload) return text ? [`--data-raw ${shellQuoted(text)}`] : [];
  if (upload.kind === "file") return [`--data-binary ${shellQuoted(`@${upload.fileName}`)}`];
  return upload.parts.map(({ name, value, isFile, type, text }) => {
    if (!isFile) return `--form-string ${shellQuoted(`${name}=${value}`)}`;
    const file = curlQuoted(value);
    const content = text === undefined ? `@${file}` : `${curlQuoted(text)};filename=${file}`;
    return `--form ${shellQuoted(`${name}=${content}${type && `;type=${type}`}`)}`;
  });
}

const curlQuoted = (text: string) => `"${text.replace(/[\\"]/g, "\\$&")}"`;

/** A call as JavaScript for Node and browsers. An upload needs Node, and its files in the working directory. */
export function fetchCode(call: Draft, upload?: Upload): string {
  const headers = Object.fromEntries(headersFor(call.header, upload));
  const options = { method: call.method.toUpperCase(), headers, ...(call.body && { body: call.body }) };
  const optionsCode = JSON.stringify(options, null, 2).replace(/\n}$/, upload ? ",\n  body\n}" : "$&");
  return [
    ...(upload ? uploadCode(upload) : []),
    `const answer = await fetch(${JSON.stringify(resolvable(addressOf(call)))}, ${optionsCode});`,
    "console.log(answer.status, await answer.text());\n",
  ].join("\n");
}

function uploadCode(upload: Upload): string[] {
  const quoted = JSON.stringify;
  const file = (name: string, type = "", text?: string) => {
    const options = type && `, { type: ${quoted(type)} }`;
    return text === undefined
      ? `await openAsBlob(${quoted(name)}${options})`
      : `new Blob([${quoted(text)}]${options})`;
  };
  const body =
    upload.kind === "file"
      ? [`const body = ${file(upload.fileName, upload.type)};`]
      : [
          "const body = new FormData();",
          ...upload.parts.map(
            ({ name, value, isFile, type, text }) =>
              `body.append(${quoted(name)}, ${isFile ? `${file(value, type, text)}, ` : ""}${quoted(value)});`,
          ),
        ];
  return ['import { openAsBlob } from "node:fs";\n', ...body];
}

const fenced = (language: string, text: string) => {
  // Text that holds a fence itself needs a longer one.
  const longest = Math.max(2, ...[...text.matchAll(/`{3,}/g)].map(([fence]) => fence.length));
  const fence = "`".repeat(longest + 1);
  return `${fence}${language}\n${text}\n${fence}\n`;
};

/** A call with its answer, for a ticket or a wiki. Others read it, so the token is masked too. */
export function callMarkdown(draft: Draft, record: ApiCallRecord, upload?: Upload): string {
  const { statusCode, response } = record;
  const header = Object.entries(maskHeaders(draft.header)).map(([name, value]) => [
    name,
    value.replace(/^bearer .*/i, "Bearer <token>"),
  ]);
  const call = {
    ...draft,
    origin: maskAddress(draft.origin),
    address: maskAddress(draft.address),
    header: Object.fromEntries(header),
  };
  const path = call.address.split("?")[0]?.replace(/[\\`*[\]<>]/g, "\\$&");
  const heading = `### ${call.method.toUpperCase()} ${path}\n`;
  const answer =
    typeof response === "object" && !(response instanceof Blob) && !(response instanceof ArrayBuffer)
      ? fenced("json", JSON.stringify(maskSecrets(response), null, 2))
      : typeof response === "string" && response
        ? fenced("", String(maskSecrets(response)))
        : "";
  return [heading, fenced("sh", curlCommand(call, upload)), `Answer: ${statusCode}\n`, answer]
    .filter(Boolean)
    .join("\n");
}
