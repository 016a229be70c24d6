import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { LoginSettings } from "#shell/settings";
import { renewSession } from "./session-renewal.ts";
import { signInConfig } from "./sign-in-config.ts";
import { readSession, type Session, storeSession } from "./stored-session.ts";

const config = signInConfig({
  baseUrl: "https://eu.api.kzr.example",
  tenantId: "t1",
  storageMode: "local",
} as LoginSettings);

const old: Session = { token: "old", idToken: "i", refreshToken: "r1", issued: 0, life: 60 };
const store = (changes: Partial<Session> = {}) => storeSession(config, { ...old, ...changes });

/** The refresh tokens that the platform has received. */
let received: unknown[];
let answer: () => Response;

beforeEach(() => {
  received = [];
  answer = () => Response.json({ access_token: "new", refresh_token: "r2", expires_in: 60 });
  vi.spyOn(window, "fetch").mockImplementation(async (_url, init) => {
    received.push(new URLSearchParams(String(init?.body)).get("refresh_token"));
    return answer();
  });
});
afterEach(() => localStorage.clear());

test("a refresh token is sent once, however many calls wait for the new token", async () => {
  store();
  const renewals = await Promise.all([1, 2, 3].map(() => renewSession(config, "old")));
  expect(renewals).toMatchObject([1, 2, 3].map(() => ({ data: { token: "new", idToken: "i" } })));
  await renewSession(config);
  expect(received).toEqual(["r1"]);

  await renewSession(config, "new");
  expect(received).toEqual(["r1", "r2"]);
});

test("a session ends if the storage has no room for the new tokens", async () => {
  store();
  vi.spyOn(Storage.prototype, "setItem").mockImplementationOnce(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  expect(await renewSession(config)).toMatchObject({ data: null });
  expect(readSession(config)).toBeNull();
});

test("a refused token that can't be renewed stays for the services that accept it", async () => {
  store({ issued: Date.now(), refreshToken: "" });
  expect(await renewSession(config, "old")).toMatchObject({ data: { token: "old" } });
});

test.each<[string, () => Response, string | undefined]>([
  ["refuses", () => Response.json({ error: "invalid_grant" }, { status: 400 }), undefined],
  ["is being replaced", () => new Response("<html>", { status: 503 }), "old"],
  [
    "refuses, but another window has signed in meanwhile",
    () => {
      store({ token: "of another window" });
      return Response.json({ error: "invalid_grant" }, { status: 400 });
    },
    "of another window",
  ],
])("a platform that %s", async (_case, refuse, left) => {
  store();
  answer = refuse;
  await renewSession(config);
  expect(readSession(config)?.token).toBe(left);
});
