import { describe, expect, test } from "vitest";
import type { LoginSettings } from "#shell/settings";
import { withoutSignIn } from "./saved-query.ts";
import { signInConfig } from "./sign-in-config.ts";
import { explainRefusal } from "./sign-in-problem.ts";

const none = Object.fromEntries(
  ["baseUrl", "tenantId", "clientId", "userName", "partitionId", "storageMode"].map((name) => [name, ""]),
) as unknown as LoginSettings;

describe("the sign-in", () => {
  test("goes to the tenant's endpoints, with what the developer entered", () => {
    const config = signInConfig({
      ...none,
      baseUrl: "https://eu.api.kzr.example",
      tenantId: "t1",
      clientId: "c1",
      userName: "m.keller",
      partitionId: "p1",
    });
    expect(config).toMatchObject({
      clientId: "c1",
      authorizationEndpoint: "https://eu.api.kzr.example/tenants/t1/oauth2/auth",
      tokenEndpoint: "https://eu.api.kzr.example/tenants/t1/oauth2/token",
      scope: "openid rgpartition:p1",
      extraAuthParameters: { qvds_username: "m.keller" },
    });
  });

  test("has a configuration before anything was entered", () => {
    expect(signInConfig(none)).toMatchObject({
      clientId: "none",
      authorizationEndpoint: "/tenants//oauth2/auth",
      scope: "openid",
      extraAuthParameters: undefined,
      storage: "session",
    });
  });

  test.each([
    ["?action=viewTask&id=7&autologin=true", "?action=viewTask&id=7"],
    ["?forcelogin=true", ""],
    ["?id=a%26b&forcelogin=true", "?id=a%26b"],
    ["", ""],
  ])("brings the query %j back as %j", (saved, replayed) => {
    expect(withoutSignIn(saved)).toBe(replayed);
  });

  test.each([
    ["access_denied", "End-User aborted interaction", "End-User aborted interaction. Sign in again."],
    ["unauthorized_client", "", /"unauthorized_client"\. Check the tenant ID/],
  ])("that is refused with %s says why, and what helps", (error, description, expected) => {
    const { reason, advice } = explainRefusal(error, description);
    expect(`${reason} ${advice}`).toMatch(expected);
  });
});
