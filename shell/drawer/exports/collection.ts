import type { AppContext } from "#shell/context";
import type { ApiCallRecord } from "#shell/net";
import { bodyText } from "../draft.ts";
import { buildExportUrl, platformHosts, withoutScheme } from "./export-url.ts";
import { type AuthenticationKind, buildExportMarkdown } from "./markdown.ts";
import { accountOf } from "./service-auth.ts";
import { platformToken, serviceToken, type TokenSource } from "./token-source.ts";

export interface CollectionOptions {
  /** Hosts and tokens stand once, as variables of the collection, and not in each call. */
  useVariables: boolean;
  tokenVariable: string;
  /** Adds what gets new tokens. It needs variables. */
  withAuthentication: boolean;
  kind: AuthenticationKind;
}

export interface NamedValue {
  name: string;
  value: string;
}

export type CollectionBody =
  | { kind: "none" | "multipart" | "file" }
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
}

/** Sign-in in a browser window, for all requests without an Authorization header of their own. */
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

export function buildCollection(
  records: readonly ApiCallRecord[],
  wanted: CollectionOptions,
  appCtx: AppContext,
  pageOrigin: string,
): Collection {
  const options = { ...wanted, withAuthentication: wanted.useVariables && wanted.withAuthentication };
  const ownToken = platformToken(options, appCtx, pageOrigin);
  const sources = new Map<string | null, TokenSource>([[null, ownToken]]);

  const authorization = (record: ApiCallRecord, present: string) => {
    const account = record.usesAppToken ? null : accountOf(record.service);
    const source = sources.get(account) ?? serviceToken(account ?? "", present, options, appCtx);
    sources.set(account, source);
    return source.authorization;
  };

  const calls = records.map((record): CollectionRequest => {
    const body = collectionBody(record);
    const headers = Object.entries(record.header).flatMap(([name, present]) => {
      // Tools write the type of a form themselves, with the boundary that belongs to it.
      if (body.kind === "multipart" && name.toLowerCase() === "content-type") return [];
      const value = name.toLowerCase() === "authorization" ? authorization(record, present) : present;
      return value === null ? [] : [{ name, value }];
    });
    const method = record.method.toLowerCase();
    const { raw: url } = buildExportUrl(record, options.useVariables, appCtx);
    return { name: `${method.toUpperCase()} ${record.url}`, method, url, headers, body };
  });

  const tokens = [...sources.values()];
  const requests = [...tokens.flatMap((source) => source.requests), ...calls];
  const addresses = [...requests.map(({ url }) => url), ownToken.signIn?.tokenUrl ?? ""];
  const hosts = Object.entries(platformHosts(appCtx))
    .filter(([name]) => addresses.some((address) => address.includes(`{{${name}}}`)))
    .map(([name, address]) => ({ name, value: withoutScheme(address) }));
  return {
    name: "Lumetry",
    description: buildExportMarkdown(
      options.useVariables,
      options.tokenVariable,
      options.withAuthentication,
      options.kind,
    ),
    variables: [...hosts, ...tokens.flatMap((source) => source.variables)],
    signIn: ownToken.signIn,
    requests,
  };
}

function collectionBody({ data, header }: ApiCallRecord): CollectionBody {
  if (data === "form-data") return { kind: "multipart" };
  if (data === "file-content") return { kind: "file" };
  const text = bodyText(data);
  if (text === "") return { kind: "none" };
  const type = Object.entries(header).find(([name]) => name.toLowerCase() === "content-type")?.[1] ?? "";
  return { kind: typeof data === "object" || type.includes("json") ? "json" : "text", text };
}
