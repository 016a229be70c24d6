import { readJson } from "#base/json";
import type { AppContext } from "#shell/context";
import { type ApiCallRecord, maskHeaders } from "#shell/net";
import { bodyText } from "../draft.ts";
import { buildExportUrl, platformHosts, resolvable, withoutScheme } from "./export-url.ts";
import { buildExportMarkdown } from "./markdown.ts";
import { accountOf, isForeignCall } from "./service-auth.ts";
import { platformToken, serviceToken, type TokenSource } from "./token-source.ts";
import { headersFor, type Upload, uploadOf } from "./upload.ts";

export interface CollectionOptions {
  /** Hosts and tokens are collection variables instead of being repeated in each call. */
  useVariables: boolean;
  tokenVariable: string;
  /** Adds the requests that fetch tokens. Needs `useVariables`. */
  withAuthentication: boolean;
  kind: "password" | "pkce";
}

export interface NamedValue {
  name: string;
  value: string;
}

export type CollectionBody =
  | { kind: "none" }
  | Upload
  | { kind: "json" | "text"; text: string }
  | { kind: "form"; fields: NamedValue[] };

export interface CollectionRequest {
  name: string;
  method: string;
  url: string;
  headers: NamedValue[];
  body: CollectionBody;
  /** Variable that takes the token of the answer. */
  storesToken?: string;
  /** Takes its token from the collection's sign-in. No other request may inherit that token. */
  usesSignIn?: boolean;
}

/** Sign-in in a browser window. */
export interface CollectionSignIn {
  authorizationUrl: string;
  tokenUrl: string;
  clientId: string;
  callbackUrl: string;
  scope: string;
}

/** What the collections of all tools have in common. */
export interface Collection {
  name: string;
  description: string;
  variables: NamedValue[];
  signIn: CollectionSignIn | null;
  requests: CollectionRequest[];
}

export async function buildCollection(
  records: readonly ApiCallRecord[],
  wanted: CollectionOptions,
  appCtx: AppContext,
  pageOrigin: string,
): Promise<Collection> {
  const options = { ...wanted, withAuthentication: wanted.useVariables && wanted.withAuthentication };
  const ownToken = platformToken(options, appCtx, pageOrigin);
  const serviceTokens = new Map<string, TokenSource>();

  /** A call gets a token of the collection only in place of the same account's token. */
  function authorization(record: ApiCallRecord, sent: string): string | null {
    if (record.usesAppToken) return ownToken.authorization;
    const account = accountOf(record, appCtx);
    if (account === null || !sent.startsWith("Bearer ")) return sent;
    const source = serviceTokens.get(account) ?? serviceToken(account, sent, options, appCtx);
    serviceTokens.set(account, source);
    return source.authorization;
  }

  const uploads = await Promise.all(records.map(uploadOf));
  const calls = records.map((record, index) => {
    const upload = uploads[index];
    const headers = headersFor(maskHeaders(record.header), upload).flatMap(([name, sent]) => {
      const value = name.toLowerCase() === "authorization" ? authorization(record, sent) : sent;
      return value === null ? [] : [{ name, value }];
    });
    const request: CollectionRequest = {
      name: `${record.method.toUpperCase()} ${record.url}`,
      method: record.method.toLowerCase(),
      url: buildExportUrl(record, options.useVariables, appCtx).raw,
      headers,
      body: upload ? withTextParts(upload) : textBody(record),
      usesSignIn: record.usesAppToken === true && ownToken.signIn !== null,
    };
    return isForeignCall(record, appCtx) ? withoutVariables(request) : request;
  });

  const tokens = [ownToken, ...serviceTokens.values()];
  const variables = tokens.flatMap((source) => source.variables);
  const names = new Set([...Object.keys(platformHosts(appCtx)), ...variables.map(({ name }) => name)]);
  const replayed = calls.map((request) => keepingText(request, names));
  const requests = [...tokens.flatMap((source) => source.requests), ...replayed].map((request) => ({
    ...request,
    url: resolvable(request.url),
  }));
  const addresses = [...requests.map(({ url }) => url), ownToken.signIn?.tokenUrl ?? ""];
  const hosts = Object.entries(platformHosts(appCtx))
    .filter(([name]) => addresses.some((address) => address.includes(`{{${name}}}`)))
    .map(([name, address]) => ({ name, value: withoutScheme(resolvable(address)) }));
  return {
    name: "Lumetry",
    description: buildExportMarkdown(options),
    variables: [...hosts, ...variables],
    signIn: ownToken.signIn,
    requests,
  };
}

/** A collection can name a file, but not hold one. */
const withTextParts = (upload: Upload): Upload =>
  upload.kind === "file"
    ? upload
    : {
        ...upload,
        parts: upload.parts.map(({ text, ...part }) =>
          text === undefined ? part : { ...part, value: text, isFile: false },
        ),
      };

function textBody({ data, header }: ApiCallRecord): CollectionBody {
  const text = bodyText(data);
  if (text === "") return { kind: "none" };
  const type = Object.entries(header).find(([name]) => name.toLowerCase() === "content-type")?.[1] ?? "";
  const kind = typeof data === "object" || type.includes("json") ? "json" : "text";
  // Double braces would begin a variable of the tool.
  if (readJson(text) !== undefined) return { kind, text: text.replace(/\{(?=\{)/g, "\\u007b") };
  return { kind, text: type.includes("form-urlencoded") ? text.replace(/[{}]/g, encodeURIComponent) : text };
}

/**
 * Tools have no way to write double braces in a header, a form or a plain text. Where they name a variable that the
 * tool would fill in, they are separated.
 */
function keepingText(request: CollectionRequest, variables: ReadonlySet<string>): CollectionRequest {
  const keep = (text: string) =>
    text.replace(/\{(?=\{\s*([^{}]+?)\s*\}\})/g, (brace, name) =>
      variables.has(name) || /^(\$|process\.env\.)/.test(name) ? "{ " : brace,
    );
  const { body, headers } = request;
  return {
    ...request,
    headers: headers.map((header) =>
      header.name.toLowerCase() === "authorization" ? header : { ...header, value: keep(header.value) },
    ),
    body:
      body.kind === "text" || body.kind === "json"
        ? { ...body, text: keep(body.text) }
        : body.kind === "multipart"
          ? { ...body, parts: body.parts.map((part) => ({ ...part, value: keep(part.value) })) }
          : body,
  };
}

/**
 * Separates all double braces. The tool would replace them with values that a foreign host must not get: those of the
 * collection, of its sign-in, and of the developer's own environment.
 */
const withoutVariables = (request: CollectionRequest): CollectionRequest =>
  JSON.parse(JSON.stringify(request).replace(/\{(?=\{)/g, "{ "));
