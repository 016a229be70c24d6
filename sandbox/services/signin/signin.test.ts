import { createHash } from "node:crypto";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { administration } from "#sandbox/services/admin";
import { openSandbox } from "#sandbox/testing";
import { signIn } from "./index.ts";

/** In seconds. The clock stands still, so that no token expires before its test says so. */
const TOKEN_LIFE = 300;
const REDIRECT = "http://localhost:3999/back?action=orgSelect&name=Łódź%20A";
const VERIFIER = "v".repeat(64);
const CHALLENGE = createHash("sha256").update(VERIFIER).digest("base64url");
const TENANT = "/tenants/nordwind-dev";

interface TokenSet {
  access_token: string;
  id_token: string;
  refresh_token: string;
  error: string;
}

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  platform = await openSandbox([administration, signIn(TOKEN_LIFE)]);
});
afterAll(() => {
  vi.useRealTimers();
  return platform.close();
});

const request = {
  response_type: "code",
  client_id: "claims-console",
  code_challenge: CHALLENGE,
  code_challenge_method: "S256",
  redirect_uri: REDIRECT,
  scope: "openid",
  state: "library_app_state",
};

function authorize(change: Record<string, string> = {}, person = "m.keller", realm = TENANT) {
  const query = new URLSearchParams({ ...request, ...change });
  return post(`${realm}/oauth2/auth?${query}`, { person });
}

function post<T = TokenSet>(path: string, fields: Record<string, string>) {
  return platform.call<T>("POST", path, new URLSearchParams(fields).toString(), {
    headers: { "content-type": "application/x-www-form-urlencoded", authorization: "" },
  });
}

async function codeFor(change?: Record<string, string>, person?: string, realm?: string): Promise<string> {
  const { headers } = await authorize(change, person, realm);
  return new URL(headers.get("location") ?? "").searchParams.get("code") ?? "";
}

function redeem(code: string, change: Record<string, string> = {}, realm = TENANT) {
  return post(`${realm}/oauth2/token`, {
    grant_type: "authorization_code",
    client_id: "claims-console",
    code,
    redirect_uri: REDIRECT,
    code_verifier: VERIFIER,
    ...change,
  });
}

const renew = (refresh_token: string) =>
  post(`${TENANT}/oauth2/token`, { grant_type: "refresh_token", client_id: "claims-console", refresh_token });

const claimsOf = (token: string) =>
  JSON.parse(Buffer.from(token.split(".")[1] ?? "", "base64url").toString());

test("a sign-in returns to the app with its own query, and its code gives tokens with the claims", async () => {
  const { status, headers } = await authorize({ scope: "openid rgpartition:nw-partners" });
  const location = headers.get("location") ?? "";
  expect(status).toBe(302);
  expect(location).toMatch(
    /^http:\/\/localhost:3999\/back\?action=orgSelect&name=%C5%81%C3%B3d%C5%BA%20A&code=[\w-]+&state=library_app_state$/,
  );

  const { status: redeemed, body } = await redeem(new URL(location).searchParams.get("code") ?? "");
  expect(redeemed).toBe(200);
  expect(claimsOf(body.access_token)).toMatchObject({
    tenant_id: "nordwind-dev",
    contract_id: "nw-claims-dev",
  });
  expect(claimsOf(body.id_token)).toMatchObject({
    sub: "m.keller",
    grp: expect.arrayContaining([
      "developers@nordwind-dev",
      "authors@nw-claims-dev",
      "workshops@nw-partners",
    ]),
    role: expect.arrayContaining(["tenant_admin@nordwind-dev", "application_admin@nw-claims-dev"]),
  });
});

test.each([
  ["a wrong verifier", { code_verifier: "w".repeat(64) }, "invalid_grant"],
  ["another redirect address", { redirect_uri: "http://localhost:3999/" }, "invalid_grant"],
  ["another client", { client_id: "archive-console" }, "invalid_grant"],
  ["no verifier", { code_verifier: "" }, "invalid_request"],
  ["an unknown client", { client_id: "nobody" }, "invalid_client"],
  ["an unknown grant", { grant_type: "toString" }, "unsupported_grant_type"],
])("a code with %s is refused", async (_, change, error) => {
  const { status, body } = await redeem(await codeFor(), change);
  expect([status, body.error]).toEqual([error === "invalid_client" ? 401 : 400, error]);
});

test("a code works once, and its second use ends what the first began", async () => {
  const code = await codeFor();
  const { body } = await redeem(code);
  expect(await redeem(code)).toMatchObject({ status: 400, body: { error: "invalid_grant" } });
  expect(await renew(body.refresh_token)).toMatchObject({ status: 400 });
});

test("an expired token is refused and renewed, each refresh token once", async () => {
  const { body: first } = await redeem(await codeFor());
  const use = ({ access_token }: TokenSet) =>
    platform.call("GET", `${TENANT}/oauth2/userinfo`, undefined, {
      headers: { authorization: `Bearer ${access_token}` },
    });
  expect(await use(first)).toMatchObject({ status: 200, body: { uid: "m.keller@nw.example" } });
  vi.setSystemTime(Date.now() + TOKEN_LIFE * 1000);
  expect(await use(first)).toMatchObject({ status: 401 });

  const { body: second } = await renew(first.refresh_token);
  expect(await use(second)).toMatchObject({ status: 200 });
  expect(await renew(first.refresh_token)).toMatchObject({ status: 400 });
  expect(await renew(second.refresh_token)).toMatchObject({ status: 400 });
});

test("after signing out the session can't be renewed", async () => {
  const { body } = await redeem(await codeFor());
  const query = new URLSearchParams({
    token: body.refresh_token,
    client_id: "claims-console",
    post_logout_redirect_uri: "http://localhost:3999/",
  });
  const { status, headers } = await platform.call("GET", `${TENANT}/oauth2/logout?${query}`);
  expect([status, headers.get("location")]).toEqual([302, "http://localhost:3999/"]);
  expect(await renew(body.refresh_token)).toMatchObject({ status: 400 });
});

test.each([
  ["an unknown client", { client_id: "<nobody>" }, "has no client with the ID &quot;&lt;nobody&gt;&quot;"],
  ["a foreign redirect address", { redirect_uri: "https://localhost.example/" }, "has not registered"],
  [
    "a redirect address with credentials in front",
    { redirect_uri: "http://localhost@far.example/" },
    "registered",
  ],
  ["a client without pages", { client_id: "claims-service" }, "has not registered"],
])("%s gets a page and no code", async (_, change, text) => {
  const { status, headers, body } = await authorize(change);
  expect([status, headers.get("location")]).toEqual([400, null]);
  expect(body).toContain(text);
});

test.each([
  [{ response_type: "token" }, "unsupported_response_type"],
  [{ code_challenge_method: "plain" }, "invalid_request"],
  [{ code_challenge: "" }, "invalid_request"],
  [{ scope: "profile" }, "invalid_scope"],
  [{ scope: "openid rgpartition:none" }, "invalid_scope"],
])("the app hears what is wrong with %o", async (change, error) => {
  const { headers } = await authorize(change);
  const { searchParams } = new URL(headers.get("location") ?? "");
  expect(Object.fromEntries(searchParams)).toMatchObject({ error, state: "library_app_state" });
  expect(searchParams.has("code")).toBe(false);
});

test("organizations and the directory sign people in without a subscription", async () => {
  for (const [realm, client_id] of [
    ["/organizations/nordwind", "nordwind-organization"],
    ["", "MIRN"],
  ] as const) {
    const { body } = await redeem(await codeFor({ client_id }, "m.keller", realm), { client_id }, realm);
    const authorization = `Bearer ${body.access_token}`;
    const call = (path: string) => platform.call("GET", path, undefined, { headers: { authorization } });
    expect(await call("/admin/api/v1/organizations")).toMatchObject({ status: 200 });
    expect(await call("/admin/api/v1/organizations/nordwind/tenants/nordwind-dev/users")).toMatchObject({
      status: 403,
    });
  }
});

test("services sign in by secret, and people by password where a client has no page", async () => {
  const token = (fields: Record<string, string>, headers = {}) =>
    platform.call<TokenSet>("POST", "/tenants/nordwind-test/oauth2/token", fields, { headers });
  const service = { client_id: "claims-service", client_secret: "claims-service-secret" };

  const own = await token({ grant_type: "client_credentials", ...service });
  expect(claimsOf(own.body.access_token)).toMatchObject({ contract_id: "nw-claims-test" });
  const basic = Buffer.from("claims-service:claims-service-secret").toString("base64");
  expect(
    await token({ grant_type: "client_credentials" }, { authorization: `Basic ${basic}` }),
  ).toMatchObject({ status: 200 });
  const wrong = { ...service, client_secret: "guess" };
  expect(await token({ grant_type: "client_credentials", ...wrong })).toMatchObject({ status: 401 });
  const open = await token({ grant_type: "client_credentials", client_id: "claims-console" });
  expect(open.body.error).toBe("unauthorized_client");

  const person = { grant_type: "password", ...service, username: "m.keller@nw.example" };
  const signedIn = await token({ ...person, password: "sandbox" });
  expect(claimsOf(signedIn.body.access_token)).toMatchObject({ sub: "m.keller" });
  expect((await token({ ...person, password: "guess" })).body.error).toBe("invalid_grant");
});
