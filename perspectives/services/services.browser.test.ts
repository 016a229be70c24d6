import axios, { type InternalAxiosRequestConfig } from "axios";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { addServiceScript, runServiceScript } from "#perspectives/services/scripts";
import { getCaptureToken, getSignatureToken, signatureRequest } from "#perspectives/services/tokens";
import { defaultConfig } from "#shell/config";
import { updateAppContext } from "#shell/context";
import { encryptCredentials } from "#shell/credentials";
import { expectAnything, serviceRequest, useCallLog } from "#shell/net";

type Answer = [status: number, body: unknown, headers?: Record<string, string>];

let sent: InternalAxiosRequestConfig[];

function answerWith(...answers: Answer[]) {
  axios.defaults.adapter = async (config) => {
    sent.push(config);
    const [status, body, headers] = answers.shift() ?? [500, {}];
    const data = new Blob([typeof body === "string" ? body : JSON.stringify(body)]);
    return {
      status,
      statusText: "",
      data,
      headers: { "content-type": "application/json", ...headers },
      config,
    };
  };
}

const baseUrl = "https://platform.example";

beforeEach(() => {
  sent = [];
  vi.spyOn(console, "log").mockImplementation(() => {});
  useCallLog.setState({ records: [], count: 0 });
  updateAppContext({
    baseUrl,
    token: "app",
    secretKey: "key",
    useProxy: false,
    isDemoEnv: false,
    config: defaultConfig,
  });
});

describe("tokens", () => {
  const list = () =>
    signatureRequest({ method: "get", url: "/api/v1/documents/" }, expectAnything, { quiet: true });
  const token = (access_token: string): Answer => [200, { access_token, expires_in: 900 }];

  function store(password: string, passPhrase = "key") {
    const account = {
      url: "https://sign.example/",
      authUrl: "https://sign.example/token",
      username: "ann",
      password,
    };
    const signature = {
      ...defaultConfig.signature,
      signatureDetails: encryptCredentials(account, passPhrase),
    };
    updateAppContext({ config: { ...defaultConfig, signature } });
  }

  test("without stored credentials the app's own token goes to the platform", async () => {
    expect(await getCaptureToken()).toEqual({ ok: true, data: { token: "app", url: baseUrl } });
    expect(sent).toEqual([]);
  });

  test("stored credentials give one token, until the service refuses it; no record shows a secret", async () => {
    store("p&ss-1");
    answerWith(token("first"), [200, {}], [401, {}], token("second"), [200, {}]);
    for (const isOk of [true, false, true]) expect((await list()).ok).toBe(isOk);
    const signIn = ["https://sign.example/token", "grant_type=password&username=ann&password=p%26ss-1"];
    const call = (bearer: string) => ["https://sign.example/api/v1/documents/", `Bearer ${bearer}`];
    expect(sent.map(({ url, data, headers }) => [url, data ?? headers.Authorization])).toEqual([
      signIn,
      call("first"),
      call("first"),
      signIn,
      call("second"),
    ]);
    const { data, response } = useCallLog.getState().records[0] ?? {};
    expect(JSON.stringify([data, response])).not.toMatch(/ss-1|first/);
  });

  test("a wrong password, or credentials that can't be read, never fall back to the app's token", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    store("wrong");
    answerWith([400, { error_description: "The password is wrong" }]);
    const refusal = { ok: false, reason: "Error getting Signature token" };
    expect(await list()).toMatchObject({
      ...refusal,
      detail: expect.stringContaining("The password is wrong"),
    });
    store("right", "another key");
    expect(await list()).toMatchObject(refusal);
    expect(sent).toHaveLength(1);
  });

  test("a demo uses its own account, or none", async () => {
    store("ignored");
    const none = { Zephon: null, Communications: null, Messaging: null, Intelligence: null, Capture: null };
    const Signature = { Url: "https://demo.example", Token: "demo" };
    updateAppContext({ isDemoEnv: true, demoAuthAccounts: { ...none, Signature } });
    expect(await getSignatureToken()).toEqual({ ok: true, data: { token: "demo", url: Signature.Url } });
    expect((await getCaptureToken()).ok).toBe(false);
  });
});

describe("scripts", async () => {
  const text = "document.body.dataset.runs += 'x'";
  const bytes = new Uint8Array(await crypto.subtle.digest("SHA-384", new TextEncoder().encode(text)));
  const digest = `sha384-${btoa(String.fromCharCode(...bytes))}`;

  test.each([
    ["a listed digest", text, ["sha256-AAAA", digest], true],
    ["one changed byte", `${text};`, [digest], false],
    ["no digest", text, [], false],
    ["only a digest of an unknown kind", text, ["md5-AAAA"], false],
  ])("a script with %s", async (_, script, integrity, runs) => {
    document.body.dataset.runs = "";
    answerWith([200, script]);
    const fetched = await runServiceScript(serviceRequest("get", "/loader"), integrity);
    const added = await addServiceScript("engine", URL.createObjectURL(new Blob([script])), integrity);
    expect([fetched.ok, added.ok, document.body.dataset.runs]).toEqual([runs, runs, runs ? "xx" : ""]);
  });

  test("a script that was redirected to another origin doesn't run", async () => {
    document.body.dataset.runs = "";
    answerWith([200, text, { qvfinalurl: "https://other.example/loader" }]);
    const { ok } = await runServiceScript(serviceRequest("get", "/loader"), [digest]);
    expect([ok, document.body.dataset.runs]).toEqual([false, ""]);
  });
});
