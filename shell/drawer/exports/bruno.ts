import { newId } from "#base/id";
import type {
  Collection,
  CollectionBody,
  CollectionRequest,
  CollectionSignIn,
  NamedValue,
} from "./collection.ts";

/** Bruno's IDs are 21 letters and digits. */
const uid = () => newId().replaceAll("-", "").slice(0, 21);

const pairs = (values: readonly NamedValue[]) =>
  values.map(({ name, value }) => ({ uid: uid(), name, value, enabled: true }));

/** A collection as Bruno imports it. */
export const brunoCollection = ({ name, description, variables, signIn, requests }: Collection) => ({
  version: "1",
  uid: uid(),
  name,
  items: withFileNames(requests).map(brunoItem),
  environments: [],
  brunoConfig: { version: "1", name, type: "collection" },
  root: {
    request: {
      auth: signIn ? brunoSignIn(signIn) : { mode: "none" },
      vars: { req: pairs(variables) },
    },
    docs: description,
  },
});

/** Bruno stores each request in a file of its name, so names must be short, valid and distinct in any case. */
function withFileNames(requests: readonly CollectionRequest[]): CollectionRequest[] {
  const taken = new Set<string>();
  return requests.map((request) => {
    const base = request.name
      .replace(/[^\w.-]+/g, " ")
      .slice(0, 120)
      .replace(/^[ .-]+|[ .]+$/g, "");
    let name = base;
    for (let count = 2; taken.has(name.toLowerCase()); count++) name = `${base} (${count})`;
    taken.add(name.toLowerCase());
    return { ...request, name };
  });
}

const brunoItem = (
  { name, method, url, headers, body, storesToken, usesSignIn }: CollectionRequest,
  index: number,
) => ({
  uid: uid(),
  type: "http-request",
  name,
  seq: index + 1,
  request: {
    url,
    method: method.toUpperCase(),
    headers: pairs(headers),
    params: queryOf(url),
    auth: { mode: usesSignIn ? "inherit" : "none" },
    body: brunoBody(body),
    script: storesToken ? { res: `bru.setVar(${JSON.stringify(storesToken)}, res.body.access_token);` } : {},
  },
});

const queryOf = (url: string) =>
  (url.split("?")[1] ?? "")
    .split("&")
    .filter(Boolean)
    .map((part) => {
      const [name, ...value] = part.split("=");
      return { uid: uid(), name, value: value.join("="), type: "query", enabled: true };
    });

function brunoBody(body: CollectionBody) {
  switch (body.kind) {
    case "none":
      return { mode: "none" };
    case "multipart":
      return {
        mode: "multipartForm",
        multipartForm: body.parts.map(({ name, value, isFile, type }) => ({
          uid: uid(),
          name,
          enabled: true,
          ...(type && { contentType: type }),
          ...(isFile ? { type: "file", value: [value] } : { type: "text", value }),
        })),
      };
    case "file":
      return {
        mode: "file",
        file: [{ uid: uid(), filePath: body.fileName, contentType: body.type, selected: true }],
      };
    case "form":
      return { mode: "formUrlEncoded", formUrlEncoded: pairs(body.fields) };
    default:
      return { mode: body.kind, [body.kind]: body.text };
  }
}

const brunoSignIn = ({ authorizationUrl, tokenUrl, clientId, callbackUrl, scope }: CollectionSignIn) => ({
  mode: "oauth2",
  oauth2: {
    grantType: "authorization_code",
    pkce: true,
    authorizationUrl,
    accessTokenUrl: tokenUrl,
    callbackUrl,
    clientId,
    clientSecret: "",
    scope,
    state: "",
    credentialsPlacement: "body",
    credentialsId: "credentials",
    tokenPlacement: "header",
    tokenHeaderPrefix: "Bearer",
    refreshTokenUrl: "",
    autoFetchToken: true,
    autoRefreshToken: false,
    additionalParameters: { authorization: [], token: [], refresh: [] },
  },
});
