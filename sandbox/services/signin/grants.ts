/*
 * Answers token requests with one function per grant type. Three of them establish a session, from
 * a code, a refresh token or a password, and pass it to a common step that signs an access token
 * and an ID token and adds a new refresh token. The fourth lets a confidential client act for
 * itself and yields an access token only. Failures are thrown as OAuthError, so a returned object
 * means success.
 */
import type { Claims, Tokens } from "#sandbox/kernel";
import type { Directory } from "#sandbox/services/admin";
import { type Person, samplePassword } from "#sandbox/tenant";
import { identify, identifyService } from "./claims.ts";
import { type Codes, isVerified } from "./codes.ts";
import { OAuthError } from "./oauth-error.ts";
import type { Client, Realm } from "./realm.ts";
import type { Session, Sessions } from "./sessions.ts";

export interface GrantContext {
  realm: Realm;
  client: Client;
  directory: Directory;
  codes: Codes;
  sessions: Sessions;
  tokens: Tokens;
  /**
   * Used for signing and reported as expires_in, so both must come from this one value.
   */
  tokenLife: number;
  /** The parameters of the request, and the issuer that its tokens name. */
  fields: Record<string, string>;
  issuer: string;
}

type Grant = (context: GrantContext) => object;

export const grants: Record<string, Grant> = {
  authorization_code(context) {
    const { fields, client, codes, sessions } = context;
    // redeem marks the code as used at once. A request that fails one of the later checks has
    // therefore spent it, and a new sign-in is needed.
    const code = codes.redeem(required(fields, "code"));
    // A second use ends the session that the first one began, and then fails below like an unknown
    // code.
    if (code?.kind === "reused") sessions.end(code.sessionId);
    if (code?.kind !== "valid") throw invalid("The code is unknown, expired or was used before");
    const { request, session } = code.pending;
    if (request.client.consumerKey !== client.consumerKey || session.realm !== context.realm.path) {
      throw invalid("The code was issued to another client");
    }
    if (required(fields, "redirect_uri") !== request.redirectUri) {
      throw invalid("The redirect address differs from that of the sign-in");
    }
    if (!isVerified(required(fields, "code_verifier"), request.challenge)) {
      throw invalid("The code verifier doesn't match the challenge of the sign-in");
    }
    return issue(context, session, request.nonce);
  },

  refresh_token(context) {
    const { fields, client, sessions } = context;
    const session = sessions.redeem(required(fields, "refresh_token"));
    // Without a session the client ID is undefined and differs from the client's key, so an
    // unknown token fails here as well.
    if (session?.clientId !== client.consumerKey || session.realm !== context.realm.path) {
      throw invalid("The refresh token is unknown, expired or was used before");
    }
    // A missing or empty scope leaves an empty list, which passes the check.
    const wanted = (fields.scope ?? "").split(" ").filter(Boolean);
    if (!wanted.every((scope) => session.scope.split(" ").includes(scope))) {
      throw new OAuthError("invalid_scope", "The scope goes beyond that of the sign-in");
    }
    return issue(context, session);
  },

  client_credentials(context) {
    const { client, tokenLife } = context;
    if (!client.confidential) {
      throw new OAuthError("unauthorized_client", "A public client can't sign in for itself");
    }
    // No person is involved and no session exists, so there is neither an ID token nor a refresh
    // token.
    return { ...bearer(context, identifyService(client)), expires_in: tokenLife };
  },

  password(context) {
    const { fields, realm, client } = context;
    const username = required(fields, "username");
    const person = findPerson(realm.peopleOf(client), username);
    // A wrong name and a wrong password give the same error, so the reply doesn't tell which names
    // exist.
    if (required(fields, "password") !== samplePassword || !person) {
      throw invalid("The user name or the password is wrong");
    }
    return issue(context, newSession(realm, client, person, fields.scope ?? "openid"));
  },
};

/**
 * Only builds the record. The realm and the client are kept in it because a later exchange is
 * refused unless both match.
 */
export function newSession(realm: Realm, client: Client, person: Person, scope: string): Session {
  return {
    id: crypto.randomUUID(),
    realm: realm.path,
    clientId: client.consumerKey,
    personId: person.id,
    scope,
  };
}

/** People are named by their address or by their id. */
export function findPerson(people: Person[], name: string): Person | undefined {
  // Only the given name is lower-cased, so ids and addresses in the list must be in lower case to
  // be found.
  const wanted = name.trim().toLowerCase();
  return people.find(({ id, email }) => id === wanted || email === wanted);
}

function issue(context: GrantContext, session: Session, nonce?: string): object {
  const { realm, client, directory, sessions, tokens, tokenLife, issuer } = context;
  // The person is looked up at each issue, not only at sign-in. Somebody who has left the client's
  // people since then gets no new tokens, even with a valid refresh token.
  const person = realm.peopleOf(client).find(({ id }) => id === session.personId);
  if (!person) throw invalid("The user may no longer sign in here");
  const identity = identify(person, client, session.scope, directory);
  // Both tokens carry the same session ID. The nonce is passed by the code exchange alone, so
  // tokens from a renewal have none.
  return {
    ...bearer(context, { ...identity.access, sid: session.id, scope: session.scope }),
    id_token: tokens.sign(
      { ...identity.id, token_use: "id", iss: issuer, aud: client.consumerKey, sid: session.id, nonce },
      tokenLife,
    ),
    refresh_token: sessions.issue(session),
    expires_in: tokenLife,
    scope: session.scope,
  };
}

function bearer({ client, tokens, tokenLife, issuer }: GrantContext, claims: Claims): object {
  // The fixed claims follow the spread, so they replace any of the same name that the caller
  // passes.
  const access_token = tokens.sign(
    { ...claims, token_use: "access", iss: issuer, client_id: client.consumerKey },
    tokenLife,
  );
  return { access_token, token_type: "Bearer" };
}

function required(fields: Record<string, string>, name: string): string {
  const value = fields[name];
  // An empty value counts as missing.
  if (!value) throw new OAuthError("invalid_request", `${name} is missing`);
  return value;
}

function invalid(description: string): OAuthError {
  return new OAuthError("invalid_grant", description);
}
