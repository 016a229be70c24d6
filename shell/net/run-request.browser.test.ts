import axios from "axios";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { notify, updateAppContext, useNotification } from "#shell/context";
import type { ApiRequest } from "./api-request.ts";
import { recordCallArray } from "./call-array.ts";
import { setPinned, useCallLog } from "./call-log.ts";
import { type Expected, expectAnything, expectConfirmation, expectJson } from "./expected.ts";
import { rememberNames } from "./refusal.ts";
import { cancelCall, type RequestOptions, request as requestExpecting, runRequest } from "./run-request.ts";
import { type Answer, answerCalls, type SentCall } from "./testing/index.ts";
import { renewTokensWith } from "./token-renewal.ts";

/** The platform as the runner sees it; `sent` keeps what arrived there. */
let sent: SentCall[];
const answerWith = (answer: Answer) => {
  sent = answerCalls(() => answer);
};

const base = "https://eu.api.kzr.example";
const call = (path: string, options: object = {}) =>
  ({ method: "get", url: base + path, headers: { Authorization: "Bearer t" }, ...options }) as const;
const request = (sent: ApiRequest, options?: RequestOptions) =>
  requestExpecting(sent, expectAnything, options);
const paths = () => useCallLog.getState().records.map(({ url }) => url);
const newest = () => useCallLog.getState().records.at(-1);

beforeEach(() => {
  useCallLog.setState({ records: [], count: 0 });
  useNotification.setState({ current: null });
  updateAppContext({
    token: "",
    limitNr: 30,
    pause: 0,
    saveOutput: true,
    onlyActionAPI: false,
    useProxy: true,
  });
  answerWith({});
});

test.each<[string, () => void, string, string | undefined]>([
  ["ends with the user's next try that works", press, "/lock", undefined],
  ["outlasts other calls", press, "/other", "The lock failed|Locked"],
  ["outlasts what goes on by itself", () => {}, "/lock", "The lock failed|Locked"],
])("a failure on the screen %s", async (_case, act, next, shown) => {
  answerWith(Response.json({ message: "Locked" }, { status: 409 }));
  const failed = await request(call("/lock", { method: "put" }), { quiet: true });
  if (!failed.ok) notify("error", `The lock failed|${failed.reason}`);
  answerWith({});
  act();
  await request(call(next, { method: "put" }));
  expect(useNotification.getState().current?.text).toBe(shown);
});

test("a failure isn't hidden by the success of something else before the user has done anything", () => {
  notify("error", "The lock failed");
  notify("success", "Saved Audit.pdf.");
  expect(useNotification.getState().current?.text).toBe("The lock failed");
  press();
  notify("success", "Saved Audit.pdf.");
  expect(useNotification.getState().current?.text).toBe("Saved Audit.pdf.");
});

function press(): void {
  window.dispatchEvent(new KeyboardEvent("keydown"));
}

describe("what stays in the log", () => {
  test("the newest calls up to the limit, and pinned ones before them", async () => {
    updateAppContext({ limitNr: 3 });
    await request(call("/P"));
    setPinned(newest()?.id ?? "", true);
    for (const path of ["/a", "/b", "/c", "/d"]) await request(call(path));
    expect(paths()).toEqual(["/P", "/b", "/c", "/d"]);
    await request(call("/e"));
    expect(paths()).toEqual(["/P", "/c", "/d", "/e"]);
  });

  test("with only action calls: actions, failures and what still runs", async () => {
    updateAppContext({ onlyActionAPI: true });
    const reading = request(call("/read"));
    expect(newest()?.status).toBe("RUNNING");
    await reading;
    expect(paths()).toEqual([]);
    await request(call("/action", { isAction: true }));
    answerWith(404);
    await request(call("/lost"));
    expect(paths()).toEqual(["/action", "/lost"]);
    expect(useCallLog.getState().count).toBe(3);
  });

  test("answers only if they are to be kept, but those of failures always", async () => {
    updateAppContext({ saveOutput: false });
    await request(call("/a"));
    expect(newest()?.response).toBeUndefined();
    answerWith(Response.json({ message: "down" }, { status: 500 }));
    await request(call("/a"));
    expect(newest()?.response).toEqual({ message: "down" });
  });

  test("files, unless they are large", async () => {
    for (const [size, kept] of [
      [1_000, expect.any(Blob)],
      [20_000_000, "file-content"],
    ] as const) {
      answerWith(new Response(new Uint8Array(size)));
      await request(call("/file", { responseType: "blob" }));
      expect(newest()?.response).toEqual(kept);
    }
  });
});

test("records a call from its start to its end", async () => {
  answerWith(Response.json({ id: 7 }, { status: 201 }));
  const data = { client_id: "a", client_secret: "s", properties: { prototype: "P-17", constructor: "b" } };
  const headers = { cookie: "a=1" };
  const result = await request(call("/cms/instances/file/cms_file?x=1", { method: "post", data, headers }));
  expect(result).toMatchObject({ status: 201, data: { id: 7 } });
  expect(newest()).toMatchObject({
    status: "SUCCESS",
    statusCode: 201,
    contentType: "application/json",
    service: "cms",
    url: "/cms/instances/file/cms_file",
    params: "x=1",
    data: { client_id: "a", client_secret: "********" },
  });
  expect(sent[0]).toMatchObject({ line: "POST /proxy", body: data });
  expect(sent[0]?.headers).toMatchObject({
    qvProxyUrl: `${base}/cms/instances/file/cms_file?x=1`,
    qvCookies: "a=1",
  });
});

test("the answer to HEAD is empty, though it describes a file", async () => {
  answerWith(new Response(null, { headers: { "Content-Type": "application/pdf", "Content-Length": "7" } }));
  const result = await request(call("/file", { method: "head", responseType: "blob" }));
  expect(result).toMatchObject({ ok: true, data: "", headers: { "content-length": "7" } });
});

describe("a failure", () => {
  test("shows the service's reason, also when a file was asked for", async () => {
    answerWith(Response.json({ message: "Object is locked", details: "by Ann" }, { status: 409 }));
    const result = await request(call("/file", { responseType: "blob" }));
    expect(result).toMatchObject({ status: 409, message: "Request failed with status code 409" });
    expect(result.data).toEqual({ message: "Object is locked", details: "by Ann" });
    expect(useNotification.getState().current).toEqual({
      severity: "error",
      text: "Object is locked|by Ann|Code: 409",
    });
  });

  const expectId = expectJson(({ id }) => id ?? null, 201);
  test.each<[string, Answer, Expected<unknown>]>([
    [
      "web page",
      new Response("<html></html>", { headers: { "Content-Type": "text/html" } }),
      expectConfirmation,
    ],
    ["is empty", 200, expectConfirmation],
    ["status 200 instead of 201", { id: 7 }, expectId],
    ["expected format", Response.json({}, { status: 201 }), expectId],
  ])("is also a 2xx response that doesn't fit: %s", async (reason, answer, expected) => {
    answerWith(answer);
    const result = await requestExpecting(call("/a"), expected);
    expect(result).toMatchObject({ ok: false, reason: expect.stringContaining(reason) });
    expect(useNotification.getState().current?.text).toContain(reason);
    expect(newest()?.status).toBe("ERROR");
  });

  test("for lack of a right names the object and whom to ask, but not to an administrator", async () => {
    sent = answerCalls(() => Response.json({ message: "No permission" }, { status: 403 }));
    rememberNames([
      { id: "a b", name: "Contract.pdf", download_url: "https://css.kzr.example/files/7/stream" },
      { id: "my_file", name: "my_file" },
    ]);
    const refused = await request(call("/cms/my_file/a%20b/lock"));
    expect(refused).toMatchObject({ reason: "No permission. If you need this, ask an administrator." });
    expect(useNotification.getState().current?.text).toBe(
      "Contract.pdf: No permission|If you need this, ask an administrator.|Code: 403",
    );
    updateAppContext({ tenantAdmin: true });
    await request(call("/files/7/stream"));
    expect(useNotification.getState().current?.text).toBe("Contract.pdf: No permission|Code: 403");
    await request(call("/cms/file/c"));
    updateAppContext({ tenantAdmin: false });
    expect(useNotification.getState().current?.text).toBe("/cms/file/c: No permission|Code: 403");
  });

  test("is quiet on request", async () => {
    answerWith(409);
    await request(call("/a"), { quiet: true });
    await request(call("/a", { ignoreError: true }));
    expect(useNotification.getState().current).toBeNull();
  });

  test("offers a new sign-in if the app's own token is refused, even where it is quiet", async () => {
    answerWith(401);
    await request(call("/a"), { quiet: true });
    expect(useNotification.getState().current).toBeNull();
    // Without a session, the app's own calls have an empty token.
    await request(call("/a", { headers: { Authorization: "Bearer " } }), { quiet: true });
    expect(useNotification.getState().current?.action).toBe("signIn");
    useNotification.setState({ current: null });
    updateAppContext({ token: "t" });
    await request(call("/a"), { quiet: true });
    expect(useNotification.getState().current?.action).toBe("signIn");
    notify("error", "What the call was for has failed.");
    expect(useNotification.getState().current?.action).toBe("signIn");
    updateAppContext({ token: "new" });
    expect(useNotification.getState().current).toBeNull();
  });

  test("of an old token isn't seen: the call goes out once more with a new one", async () => {
    const tokens: unknown[] = [];
    answerCalls(({ headers, body }) => {
      tokens.push(headers.Authorization, body);
      return headers.Authorization === "Bearer new" ? { id: 7 } : 401;
    });
    renewTokensWith(async (refused) => (refused === "t" ? "new" : ""));
    updateAppContext({ token: "t" });
    expect(await request(call("/a", { method: "post", data: { inToken: "t" } }))).toMatchObject({
      data: { id: 7 },
    });
    expect(tokens).toEqual(["Bearer t", { inToken: "t" }, "Bearer new", { inToken: "new" }]);
    expect(useNotification.getState().current).toBeNull();
    renewTokensWith(async () => "");
  });

  test("without an answer has the status -1 and the reason of the connection", async () => {
    answerCalls(() => {
      throw new axios.AxiosError("Network Error", "ERR_NETWORK");
    });
    expect(await request(call("/a"))).toMatchObject({ status: -1, message: "Network Error", data: {} });
    expect(useNotification.getState().current?.text).toBe("Network Error|Code: ERR_NETWORK");
    expect(newest()?.response).toEqual({ message: "Network Error" });
  });
});

test("a canceled call ends at once, as canceled and without a notification", async () => {
  axios.defaults.adapter = ({ signal }) =>
    new Promise((_, reject) => signal?.addEventListener?.("abort", () => reject(new axios.CanceledError())));
  const result = request(call("/slow"));
  cancelCall(newest()?.id ?? "");
  expect(await result).toMatchObject({ status: -1, message: "canceled" });
  expect(newest()?.status).toBe("CANCELED");
  expect(useNotification.getState().current).toBeNull();
});

test("the callback form fills the success message and survives a fault in its caller", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  answerWith({ id: 7 });
  const replacements = [
    { name: "instID", node: "id" },
    { name: "NAME", node: "name" },
  ];
  runRequest(call("/a"), undefined, "Started instID (NAME), instID", replacements);
  await expect.poll(() => useNotification.getState().current?.text).toBe("Started 7 (), 7");
  runRequest(call("/a"), () => {
    throw new Error("no such column");
  });
  await expect
    .poll(() => useNotification.getState().current?.text)
    .toBe("POSTPROCESSING ERROR: no such column");
});

test("takes over the calls that an instance made", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  updateAppContext({ baseUrl: base });
  const headers = "Content-Type: multipart/form-data\nDate: Mon, 01 Jan 2024 10:00:00 GMT";
  recordCallArray([
    { url: `${base}/workflow-history/v1/x?a=1`, method: "POST", headers, status: "SUCCESS", statusCode: 200 },
    { url: base, statusCode: {} },
    ...[base, "https://other.example"].map((url) => ({ url, headers: "Authorization: Bearer ***" })),
  ]);
  recordCallArray("no list");
  expect(useCallLog.getState().records).toMatchObject([
    {
      url: "/workflow-history/v1/x",
      params: "a=1",
      service: "workflow",
      data: "file-content",
      header: { Date: " Mon, 01 Jan 2024 10:00:00 GMT" },
    },
    { method: "get", status: "ERROR", statusCode: 0 },
    // Run again, it can have the user's own token, but only for the platform.
    { usesAppToken: true },
    { usesAppToken: false },
  ]);
});
