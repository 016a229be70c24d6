/*
 * Translates a collection into the object that Postman imports. Requests go through postmanItem,
 * which has the address taken apart by postmanUrl and the body's mode chosen by postmanBody.
 * Optional parts are spread in under a condition, so an absent one leaves no key behind.
 */
import { newId } from "#base/id";
import type {
  Collection,
  CollectionBody,
  CollectionRequest,
  CollectionSignIn,
  NamedValue,
} from "./collection.ts";

const pairs = (values: readonly NamedValue[]) => values.map(({ name, value }) => ({ key: name, value }));

/** A collection in Postman's format, version 2.1. */
export const postmanCollection = ({ name, description, variables, signIn, requests }: Collection) => ({
  info: {
    _postman_id: newId(),
    name,
    description,
    schema: "https://schema.getpostman.com/json/collection/v2.1.0/collection.json",
  },
  item: requests.map(postmanItem),
  variable: pairs(variables),
  ...(signIn && { auth: postmanSignIn(signIn) }),
});

/**
 * A request inherits the collection's auth unless it has its own, so one that doesn't use the
 * sign-in says "noauth". With storesToken, a script runs after the answer and copies its
 * access_token into that variable, where later requests find it.
 */
const postmanItem = ({ name, method, url, headers, body, storesToken, usesSignIn }: CollectionRequest) => ({
  name,
  request: {
    method: method.toUpperCase(),
    header: pairs(headers),
    url: postmanUrl(url),
    ...postmanBody(body),
    ...(!usesSignIn && { auth: { type: "noauth" } }),
  },
  ...(storesToken && {
    event: [
      {
        listen: "test",
        script: {
          type: "text/javascript",
          exec: [
            `pm.collectionVariables.set(${JSON.stringify(storesToken)}, pm.response.json().access_token);`,
          ],
        },
      },
    ],
  }),
  response: [],
});

function postmanUrl(raw: string) {
  // Text that doesn't match yields an empty list, so the defaults apply and just raw keeps the
  // address. A path of /a/b splits into "", "a" and "b", of which slice(1) drops the empty first.
  const [, protocol = "https", host = "", port, path = "", query] =
    /^([a-z]+):\/\/([^/?:]+)(?::(\d+))?([^?]*)\??(.*)$/.exec(raw) ?? [];
  return {
    raw,
    protocol,
    host: host.split("."),
    ...(port && { port }),
    path: path.split("/").slice(1),
    ...(query && {
      query: query.split("&").map((part) => {
        // Only the first equals sign separates: a=b=c gives the key a and the value b=c. A part
        // without one gets an empty value.
        const [key, ...value] = part.split("=");
        return { key, value: value.join("=") };
      }),
    }),
  };
}

/**
 * Callers spread the result, so a request without a body returns an empty object instead of a body
 * key.
 */
function postmanBody(body: CollectionBody) {
  switch (body.kind) {
    case "none":
      return {};
    case "multipart":
      return {
        body: {
          mode: "formdata",
          formdata: body.parts.map(({ name, value, isFile, type }) => ({
            key: name,
            ...(isFile ? { type: "file", src: value } : { type: "text", value }),
            ...(type && { contentType: type }),
          })),
        },
      };
    case "file":
      return { body: { mode: "file", file: { src: body.fileName } } };
    case "form":
      return { body: { mode: "urlencoded", urlencoded: pairs(body.fields) } };
    // The remaining kinds are texts, and their kind doubles as the language: "json" is highlighted
    // as JSON.
    default:
      return { body: { mode: "raw", raw: body.text, options: { raw: { language: body.kind } } } };
  }
}

/**
 * Postman takes these settings as a list of key, value and type, hence the detour over
 * Object.entries.
 */
const postmanSignIn = ({ authorizationUrl, tokenUrl, clientId, callbackUrl, scope }: CollectionSignIn) => ({
  type: "oauth2",
  oauth2: Object.entries({
    grant_type: "authorization_code_with_pkce",
    challengeAlgorithm: "S256",
    authUrl: authorizationUrl,
    accessTokenUrl: tokenUrl,
    clientId,
    scope,
    redirect_uri: callbackUrl,
    client_authentication: "body",
    addTokenTo: "header",
    headerPrefix: "Bearer",
  }).map(([key, value]) => ({ key, value, type: "string" })),
});
