/*
 * Puts a cookie session around a set of routes. Each route is served under two prefixes, and a
 * call to it passes through answer, which turns the cookie into an authorization header, reads the
 * caller, runs the route and adds the status block. The sign-in puts a signed token into that
 * cookie, the token route hands it out, and the sign-out clears it.
 */
import {
  type Answer,
  asFields,
  type Call,
  HttpError,
  type Route,
  readCaller,
  requireText,
  type Tokens,
} from "#sandbox/kernel";
import { mainSubscription, people, samplePassword } from "#sandbox/tenant";

const BASE = "/capture/zr-rest";
const COOKIE = "capture_session";
/**
 * Used for both the token and its cookie, so they end together.
 */
const SESSION_SECONDS = 8 * 60 * 60;

/**
 * Serves routes under the session paths of both API versions, beside the sign-in and the sign-out. They take a
 * bearer token or the session's cookie, and their JSON answers carry a status block.
 */
export function sessionRoutes(routes: Route[], tokens: Tokens): Route[] {
  const all = [signIn(tokens), signOut, sessionToken, ...routes];
  return [`${BASE}/v2/session`, `${BASE}/session`].flatMap((prefix) =>
    all.map((route) => ({
      ...route,
      path: prefix + route.path,
      open: true,
      // The caller is read in answer from the inner route, not from this wrapper, which is open.
      answer: (call: Call) => answer(route, call, tokens),
    })),
  );
}

async function answer(route: Route, call: Call, tokens: Tokens): Promise<Answer> {
  // The name must stand at the start or after "; ", so a cookie whose name merely ends the same
  // doesn't match.
  const token = new RegExp(`(?:^|; )${COOKIE}=([^;]+)`).exec(call.headers.cookie ?? "")?.[1];
  // The call's own headers come last, so an authorization header that was sent wins over the
  // cookie.
  const headers = { ...(token && { authorization: `Bearer ${token}` }), ...call.headers };
  try {
    const { status, body, ...rest } = await route.answer({
      ...call,
      headers,
      caller: readCaller(route, headers, tokens),
    });
    // A content type marks a file, whose body must stay as it is. The sign-in sets only a cookie
    // header, so it still gets a status block.
    const isFile = rest.headers?.["content-type"] !== undefined;
    return {
      status,
      ...rest,
      body: isFile ? body : { ...(body as object), ...statusBlock(status, "OK0000", "") },
    };
  } catch (error) {
    if (!(error instanceof HttpError)) throw error;
    const { status, message, body } = error;
    // With suppress_response_codes a 404 goes out as HTTP 200, while returnStatus still says 404
    // and ER0404.
    return {
      status: call.query.has("suppress_response_codes") ? 200 : status,
      body: { ...(body as object), ...statusBlock(status, `ER0${status}`, message) },
    };
  }
}

function statusBlock(status: number, code: string, message: string) {
  return { returnStatus: { status, code, message, server: "sandbox" } };
}

function signIn(tokens: Tokens): Route {
  return {
    method: "POST",
    path: "",
    open: true,
    async answer(call) {
      const body = asFields(await call.body(), "The body");
      const username = requireText(body, "username");
      const person = people.find(({ id, email }) => username === id || username === email);
      if (!person || body.password !== samplePassword)
        throw new HttpError(401, "The user name or the password is wrong");
      const { id: contract_id, tenantId: tenant_id } = mainSubscription;
      const claims = { sub: person.id, email: person.email, tenant_id, contract_id, token_use: "access" };
      return {
        status: 200,
        headers: cookie(tokens.sign(claims, SESSION_SECONDS), SESSION_SECONDS),
        body: { username: person.id, email: person.email, subscriptionId: contract_id, roles: ["Developer"] },
      };
    },
  };
}

const signOut: Route = {
  method: "DELETE",
  path: "",
  // The same name and path with an age of 0 make the browser drop the cookie.
  answer: () => ({ status: 200, headers: cookie("", 0) }),
};

const sessionToken: Route = {
  method: "POST",
  path: "/token",
  // Works for cookie callers too, since answer has already made their header.
  answer: ({ headers }) => ({ status: 200, body: { token: headers.authorization?.split(" ").at(-1) } }),
};

function cookie(value: string, seconds: number) {
  return { "set-cookie": `${COOKIE}=${value}; Path=${BASE}; Max-Age=${seconds}; HttpOnly; SameSite=Lax` };
}
