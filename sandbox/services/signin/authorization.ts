/*
 * Decides from the query and the realm's clients how a sign-in starts: it goes on, stops at an
 * error page, or returns to the client with an error. The client is looked up first, since the
 * redirect address is judged by it, and the other parameters are checked last. A request that
 * passes carries what the later exchange of the code is checked against.
 */
import { isLoopbackAddress } from "#sandbox/kernel";
import type { Client, Realm } from "./realm.ts";

/** An OAuth authorization request. */
export interface AuthorizationRequest {
  client: Client;
  redirectUri: string;
  state?: string;
  scope: string;
  /**
   * The hash that the client's code verifier must match when the code is exchanged for tokens.
   */
  challenge: string;
  /**
   * Comes back in the ID token of the code exchange.
   */
  nonce?: string;
}

/** Errors are shown on a page until the redirect address is validated, and sent to that address afterwards. */
export type Outcome =
  | { kind: "request"; request: AuthorizationRequest }
  | { kind: "page"; title: string; message: string }
  | { kind: "redirect"; location: string };

const ONCE = ["client_id", "redirect_uri", "response_type", "code_challenge", "code_challenge_method"];

export function readAuthorization(query: URLSearchParams, realm: Realm): Outcome {
  const clientId = query.get("client_id") ?? "";
  const redirectUri = query.get("redirect_uri") ?? "";
  const state = query.get("state") ?? undefined;
  const client = realm.clients.find(({ consumerKey }) => consumerKey === clientId);
  if (!client) {
    return {
      kind: "page",
      title: "This client is not known",
      message: `${realm.name} has no client with the ID "${clientId}".`,
    };
  }
  if (!isRegistered(client, redirectUri)) {
    return {
      kind: "page",
      title: "This address can't receive a sign-in",
      message: `The client "${clientId}" has not registered the redirect address "${redirectUri}".`,
    };
  }
  const fault = findFault(query, realm);
  if (fault) {
    const [error, error_description] = fault;
    // The state goes back with errors too, so that the client can match the reply to its request;
    // extend leaves it out if none was given.
    return { kind: "redirect", location: extend(redirectUri, { error, error_description, state }) };
  }
  return {
    kind: "request",
    request: {
      client,
      redirectUri,
      state,
      scope: query.get("scope") ?? "",
      challenge: query.get("code_challenge") ?? "",
      nonce: query.get("nonce") ?? undefined,
    },
  };
}

/** Public clients run on developers' machines, on whatever port is free. Others have no page to return to. */
export function isRegistered(client: Client, address: string): boolean {
  // A fragment is refused because parameters that extend appends would land behind the # and
  // become part of it.
  return !client.confidential && isLoopbackAddress(address) && !address.includes("#");
}

/** Adds parameters to an address that may have a query of its own, which stays as it is written. */
export function extend(address: string, parameters: Record<string, string | undefined>): string {
  const given = Object.entries(parameters).filter(
    (entry): entry is [string, string] => entry[1] !== undefined,
  );
  if (!given.length) return address;
  // For example, /cb becomes /cb?error=x, and /cb?a=1 becomes /cb?a=1&error=x.
  return `${address}${address.includes("?") ? "&" : "?"}${new URLSearchParams(given)}`;
}

function findFault(query: URLSearchParams, { partitionIds }: Realm): [string, string] | undefined {
  // get returns only the first of several values, so repetition is ruled out before the checks
  // below rely on it.
  const repeated = ONCE.find((name) => query.getAll(name).length > 1);
  if (repeated) return ["invalid_request", `${repeated} is given more than once`];
  if (query.get("response_type") !== "code") {
    return ["unsupported_response_type", "Only the response type code is supported"];
  }
  if (query.get("code_challenge_method") !== "S256") {
    return ["invalid_request", "A code challenge by the method S256 is required"];
  }
  // A SHA-256 value has 32 bytes, which take 43 characters in base64url without padding.
  if (!/^[\w-]{43}$/.test(query.get("code_challenge") ?? "")) {
    return ["invalid_request", "The code challenge is not a SHA-256 value in base64url"];
  }
  const scopes = (query.get("scope") ?? "").split(" ");
  if (!scopes.includes("openid")) return ["invalid_scope", "The scope openid is missing"];
  // Two spaces in a row yield an empty scope, which is reported as unknown. The result is
  // therefore compared with undefined, as an empty string would otherwise pass for no fault.
  const unknown = scopes.find((scope) => scope !== "openid" && !isPartition(scope, partitionIds));
  return unknown === undefined ? undefined : ["invalid_scope", `The scope "${unknown}" is not known here`];
}

function isPartition(scope: string, partitionIds: string[]): boolean {
  return partitionIds.some((id) => scope === `rgpartition:${id}`);
}
