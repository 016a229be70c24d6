import { type Answer, type Call, HttpError, type Route, type ServiceFactory } from "#sandbox/kernel";
import { Directory } from "#sandbox/services/admin";
import { people } from "#sandbox/tenant";
import { type AuthorizationRequest, extend, isRegistered, readAuthorization } from "./authorization.ts";
import { Codes } from "./codes.ts";
import { findPerson, newSession } from "./grants.ts";
import { noticePage, signInPage } from "./pages.ts";
import { directoryRealm, organizationRealm, type Realm, tenantRealm } from "./realm.ts";
import { Sessions } from "./sessions.ts";
import { answerTokenRequest } from "./token-endpoint.ts";

/** How much longer than an access token the sign-in itself lasts without use. */
const SESSION_TOKENS = 12;

const ADVICE = "Close this window, check the login settings of the app and sign in again.";

/** The authorization servers of all tenants, all organizations and the directory: OAuth 2.0 with PKCE. */
export function signIn(tokenLife: number): ServiceFactory {
  return (store, tokens) => {
    const directory = new Directory(store);
    const codes = new Codes();
    const sessions = new Sessions(store, tokens, tokenLife * SESSION_TOKENS);

    function showSignIn(call: Call, realm: Realm): Answer {
      return authorize(call, realm, (request) => {
        const hint = call.query.get("qvds_username") ?? "";
        return show(call, realm, request, hint, false);
      });
    }

    async function takeSignIn(call: Call, realm: Realm): Promise<Answer> {
      const { person: name = "" } = await call.body<{ person?: string }>();
      return authorize(call, realm, (request) => {
        const person = findPerson(realm.peopleOf(request.client), name);
        if (!person) return show(call, realm, request, name, true);
        const session = newSession(realm, request.client, person, request.scope);
        const code = codes.issue({ request, session });
        return redirect(extend(request.redirectUri, { code, state: request.state }));
      });
    }

    function signOut({ query }: Call, realm: Realm): Answer {
      const sessionId = sessions.idOf(query.get("token") ?? "");
      if (sessionId) sessions.end(sessionId);
      const address = query.get("post_logout_redirect_uri");
      if (address === null) {
        return noticePage("You are signed out", `Your session at ${realm.name} has ended.`, "", 200);
      }
      const client = realm.clients.find(({ consumerKey }) => consumerKey === query.get("client_id"));
      if (client && isRegistered(client, address)) {
        return redirect(extend(address, { state: query.get("state") ?? undefined }));
      }
      return noticePage("You are signed out", `The app's address ${address} is not registered.`, ADVICE, 400);
    }

    /** The same server for each kind of realm. People see a page where programs get an error. */
    function routes(path: string, find: (id: string) => Realm | undefined): Route[] {
      const root = `${path}/oauth2`;
      const forPeople = (answer: (call: Call, realm: Realm) => Answer | Promise<Answer>) => (call: Call) => {
        const realm = find(call.params.realm ?? "");
        return realm ? answer(call, realm) : unknownRealm(call);
      };
      return [
        { method: "GET", path: `${root}/auth`, open: true, answer: forPeople(showSignIn) },
        { method: "POST", path: `${root}/auth`, open: true, answer: forPeople(takeSignIn) },
        { method: "GET", path: `${root}/logout`, open: true, answer: forPeople(signOut) },
        {
          method: "POST",
          path: `${root}/token`,
          open: true,
          answer(call) {
            const realm = find(call.params.realm ?? "");
            if (!realm)
              throw new HttpError(404, `There is no ${call.params.realm}`, { errorCode: "NOT_FOUND" });
            return answerTokenRequest(call, realm, { directory, codes, sessions, tokens, tokenLife });
          },
        },
        { method: "GET", path: `${root}/userinfo`, unsubscribed: true, answer: showUser },
      ];
    }

    return {
      name: "signin",
      routes: [
        ...routes("/tenants/:realm", (id) => tenantRealm(id, directory)),
        ...routes("/organizations/:realm", organizationRealm),
        ...routes("", () => directoryRealm),
      ],
    };
  };
}

function authorize(call: Call, realm: Realm, proceed: (request: AuthorizationRequest) => Answer): Answer {
  const outcome = readAuthorization(call.query, realm);
  if (outcome.kind === "page") return noticePage(outcome.title, outcome.message, ADVICE, 400);
  if (outcome.kind === "redirect") return redirect(outcome.location);
  return proceed(outcome.request);
}

function show(
  { query }: Call,
  realm: Realm,
  { client }: AuthorizationRequest,
  hint: string,
  wasRefused: boolean,
): Answer {
  const people = realm.peopleOf(client);
  return signInPage({
    realm,
    clientId: client.consumerKey,
    people,
    hint,
    chosen: findPerson(people, hint),
    authenticator: query.get("authhandler") ?? undefined,
    wasRefused,
  });
}

function showUser({ caller }: Call): Answer {
  const person = people.find(({ id }) => id === caller.userId);
  if (!person) return { status: 200, body: { sub: caller.userId, uid: caller.userId } };
  const { id, email, firstName, lastName } = person;
  const name = `${firstName} ${lastName}`;
  return {
    status: 200,
    body: { sub: id, uid: email, email, name, given_name: firstName, family_name: lastName },
  };
}

function unknownRealm({ path, params }: Call): Answer {
  const kind = path.startsWith("/tenants/") ? "tenant" : "organization";
  return noticePage(
    `This ${kind} is not known`,
    `The sandbox has no ${kind} with the ID "${params.realm}".`,
    ADVICE,
    404,
  );
}

function redirect(address: string): Answer {
  return { status: 302, headers: { location: new URL(address).href, "cache-control": "no-store" } };
}
