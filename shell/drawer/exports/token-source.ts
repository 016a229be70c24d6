/*
 * Decides what the Authorization header of exported calls holds and what the collection must
 * contain for it. platformToken covers the developer's own token, serviceToken that of a service
 * account. Both go through the same steps as the options allow: the token written into the header,
 * then a variable, then a request or sign-in that gets a new one. A header that names a variable
 * comes with that variable in the same source.
 */
import type { AppContext } from "#shell/context";
import { readLoginSettings } from "#shell/settings";
import type {
  CollectionBody,
  CollectionOptions,
  CollectionRequest,
  CollectionSignIn,
  NamedValue,
} from "./collection.ts";
import { hostAddress } from "./export-url.ts";
import { buildServiceAuthSettings } from "./service-auth.ts";

/** The source of a token, with the variables and requests that it adds to the collection. */
export interface TokenSource {
  /** The value of the Authorization header; null leaves the header to the collection. */
  authorization: string | null;
  variables: NamedValue[];
  /** Gets a new token. */
  requests: CollectionRequest[];
  /**
   * Set for the "pkce" kind of the platform token, where the collection itself signs in.
   */
  signIn: CollectionSignIn | null;
}

const inBraces = (variable: string) => `{{${variable}}}`;

/** The developer's own token, which most services take. */
export function platformToken(
  options: CollectionOptions,
  appCtx: AppContext,
  callbackUrl: string,
): TokenSource {
  const { useVariables, tokenVariable, withAuthentication, kind } = options;
  // Each return below starts from this and overrides what its case adds.
  const nothing = { variables: [], requests: [], signIn: null };
  if (!useVariables) return { ...nothing, authorization: `Bearer ${appCtx.token}` };

  const authorization = `Bearer ${inBraces(tokenVariable)}`;
  if (!withAuthentication)
    return { ...nothing, authorization, variables: [{ name: tokenVariable, value: appCtx.token }] };

  const oauth = `${hostAddress("la_host", useVariables, appCtx)}/tenants/${appCtx.tenantId}/oauth2`;
  const { clientId } = readLoginSettings();
  if (kind === "pkce") {
    const addresses = { authorizationUrl: `${oauth}/auth`, tokenUrl: `${oauth}/token`, callbackUrl };
    // The null header makes the calls rely on the sign-in, so neither a token variable nor a
    // request is needed.
    return { ...nothing, authorization: null, signIn: { ...addresses, clientId, scope: "openid" } };
  }
  // These names serve twice: as variables and as form fields that refer to them. The field
  // client_id has the value {{client_id}}. Secret and password are prompts that the user replaces.
  const account = [
    { name: "client_id", value: clientId },
    { name: "client_secret", value: "<enter client secret>" },
    { name: "username", value: appCtx.email },
    { name: "password", value: "<enter password>" },
  ];
  const fields = [
    { name: "grant_type", value: "password" },
    ...account.map(({ name }) => ({ name, value: inBraces(name) })),
    { name: "scope", value: "openid" },
  ];
  // The token variable starts empty, so get-access-token has to run before any call that uses it.
  return {
    ...nothing,
    authorization,
    variables: [{ name: tokenVariable, value: "" }, ...account],
    requests: [tokenRequest("get-access-token", `${oauth}/token`, { kind: "form", fields }, tokenVariable)],
  };
}

/** The token of a service that has accounts of its own. `present` is the header as it was sent. */
export function serviceToken(
  account: string,
  present: string,
  { useVariables, withAuthentication }: CollectionOptions,
  appCtx: AppContext,
): TokenSource {
  if (!useVariables) return { authorization: present, variables: [], requests: [], signIn: null };

  // The account is part of each variable name, which keeps several services apart in one
  // collection: bir gives bir_token.
  const variable = `${account}_token`;
  // The scheme is cut off here because the header below puts it in front of the variable again.
  const variables = [{ name: variable, value: present.replace(/^Bearer /, "") }];
  const source = { authorization: `Bearer ${inBraces(variable)}`, variables, requests: [], signIn: null };
  const settings = buildServiceAuthSettings(account, appCtx);
  // Without an address there is nothing to request, so the token that was sent remains the only
  // source.
  if (!withAuthentication || !settings.authenticationUrl) return source;

  const entries = {
    client_id: settings.clientId,
    client_secret: settings.clientSecret,
    username: settings.username,
    password: settings.password,
  };
  // Drops what the grant doesn't use: username and password are undefined unless it is "password".
  // The variables and the fields both come from this list, so they can't disagree.
  const given = Object.entries(entries).flatMap(([name, value]) =>
    value === undefined ? [] : [{ name, value }],
  );
  // The field keeps the plain name while its variable has the prefix: client_id takes
  // {{bir_client_id}} for the account bir. Grant type and scope are no variables but fixed values.
  const fields = [
    { name: "grant_type", value: settings.grantType },
    ...given.map(({ name }) => ({ name, value: inBraces(`${account}_${name}`) })),
    ...(settings.scope ? [{ name: "scope", value: settings.scope }] : []),
  ];
  const body: CollectionBody = settings.contentType.includes("json")
    ? {
        kind: "json",
        text: JSON.stringify(Object.fromEntries(fields.map(({ name, value }) => [name, value])), null, 2),
      }
    : { kind: "form", fields };
  return {
    ...source,
    variables: [...variables, ...given.map(({ name, value }) => ({ name: `${account}_${name}`, value }))],
    requests: [tokenRequest(`get-${account}-token`, settings.authenticationUrl, body, variable)],
  };
}

/**
 * Sets no usesSignIn, so postmanItem gives the request "noauth": it must work before there is a
 * token. Only JSON needs a content type here, as tools write that of a form themselves.
 */
const tokenRequest = (
  name: string,
  url: string,
  body: CollectionBody,
  storesToken: string,
): CollectionRequest => ({
  name,
  method: "post",
  url,
  headers: body.kind === "json" ? [{ name: "Content-Type", value: "application/json" }] : [],
  body,
  storesToken,
});
