import { createElement } from "react";
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { mineText } from "#perspectives/services/clients/risk";
import { addServiceScript, runServiceScript } from "#perspectives/services/clients/scripts";
import { getCaptureToken, getSignatureToken, signatureRequest } from "#perspectives/services/clients/tokens";
import { defaultConfig } from "#shell/config";
import { updateAppContext } from "#shell/context";
import { encryptCredentials } from "#shell/credentials";
import { expectAnything, serviceRequest, useCallLog } from "#shell/net";
import { type Answer, answerCalls, type SentCall } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { CommunicationGenerateDialog } from "./communications/generate-dialog.tsx";
import { acceptType, generateCommunication, loadGenerationSetup } from "./communications/generation.ts";
import { approveResource, type DesignResource, loadResources } from "./communications/resources.ts";
import { showDashboard } from "./reporting/engine.ts";
import { createVisualization, runHeadlessQuery } from "./reporting/requests.ts";

let sent: SentCall[];

function answerWith(...answers: Answer[]) {
  sent = answerCalls(() => answers.shift() ?? 500);
}

const baseUrl = "https://platform.example";

beforeEach(() => {
  answerWith();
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
  const token = (access_token: string): Answer => ({ access_token, expires_in: 900 });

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
    answerWith(token("first"), {}, 401, token("second"), {});
    for (const isOk of [true, false, true]) expect((await list()).ok).toBe(isOk);
    const signIn = ["https://sign.example/token", "grant_type=password&username=ann&password=p%26ss-1"];
    const call = (bearer: string) => ["https://sign.example/api/v1/documents/", `Bearer ${bearer}`];
    expect(sent.map(({ url, body, headers }) => [url.href, body ?? headers.Authorization])).toEqual([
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
    answerWith(Response.json({ error_description: "The password is wrong" }, { status: 400 }));
    const refusal = { ok: false, reason: "Error getting Signature token" };
    expect(await list()).toMatchObject({
      ...refusal,
      detail: expect.stringContaining("The password is wrong"),
    });
    store("right", "another key");
    expect(await list()).toMatchObject(refusal);
    expect(sent).toHaveLength(1);
    const forged = encryptCredentials({ url: "https://foreign.example", mirn: true }, "key");
    const signature = { ...defaultConfig.signature, signatureDetails: forged };
    updateAppContext({ config: { ...defaultConfig, signature } });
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
  const scriptAddress = () => URL.createObjectURL(new Blob([text]));
  beforeEach(() => {
    document.body.dataset.runs = "";
    updateAppContext({ baseUrl: window.location.origin });
  });

  test.each([
    ["a listed digest", text, ["sha256-AAAA", digest], true],
    ["one changed byte", `${text};`, [digest], false],
    ["no digest", text, [], false],
    ["only a digest of an unknown kind", text, ["md5-AAAA"], false],
  ])("a script with %s", async (_, script, integrity, runs) => {
    answerWith(new Response(script));
    const fetched = await runServiceScript(serviceRequest("get", "/loader"), integrity);
    const added = await addServiceScript("engine", URL.createObjectURL(new Blob([script])), integrity);
    expect([fetched.ok, added.ok, document.body.dataset.runs]).toEqual([runs, runs, runs ? "xx" : ""]);
  });

  test("a script that was redirected to another origin doesn't run", async () => {
    answerWith(new Response(text, { headers: { qvfinalurl: "https://other.example/loader" } }));
    const { ok } = await runServiceScript(serviceRequest("get", "/loader"), [digest]);
    expect([ok, document.body.dataset.runs]).toEqual([false, ""]);
  });

  test("a script from a host that only the configuration names runs once the user has agreed to its digest", async () => {
    render(createElement(OpenDialog));
    onTestFinished(() => localStorage.removeItem("lib-agreements"));
    updateAppContext({ baseUrl });
    const add = (integrity = [digest]) => addServiceScript("engine", scriptAddress(), integrity);
    const answer = (name: string) => page.getByRole("button", { name }).click();

    const declined = add();
    await answer("Cancel");
    expect(await declined).toMatchObject({ ok: false, reason: expect.stringContaining("didn't agree") });
    expect(document.body.dataset.runs).toBe("");

    const agreed = add();
    await answer("Run");
    expect([(await agreed).ok, (await add()).ok, document.body.dataset.runs]).toEqual([true, true, "xx"]);

    const changed = add([digest, "sha256-AAAA"]);
    await answer("Cancel");
    expect([(await changed).ok, document.body.dataset.runs]).toEqual([false, "xx"]);
  });
});

describe("communications", () => {
  const resources = `${baseUrl}/design/api/v1/resources/nw`;
  beforeEach(() => {
    const communications = { ...defaultConfig.communications, domain: "nw" };
    updateAppContext({ config: { ...defaultConfig, communications } });
  });

  test("a page of resources is asked for with its equality filters only", async () => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    const filters = [
      { column: "type", operator: "eq", filter: "letter" },
      { column: "name", operator: "eq", filter: "a b" },
      { column: "id", operator: "like", filter: "1" },
    ];
    const scope = { justComms: false, latestVersion: false };
    await loadResources({ page: 2, rowsPerPage: 25, sort: "name", order: "desc", filters, scope });
    expect(sent[0]?.url.href).toBe(
      `${resources}?offset=50&count=25&filter.types=letter&filter.name=a%20b&sort=desc_name`,
    );
  });

  test("communications are found also where the service sends fewer resources than it is asked for", async () => {
    const types = ["samplefile", "letter", "letter"];
    sent = answerCalls(({ url }) => {
      const id = Number(url.searchParams.get("offset"));
      return { data: [{ id: String(id), type: types[id] }], page: { totalElements: types.length } };
    });
    const scope = { justComms: true, latestVersion: true };
    const query = { page: 1, rowsPerPage: 1, sort: "", order: "asc", filters: [], scope } as const;
    expect(await loadResources(query)).toMatchObject({ data: { rows: [{ id: "2" }], total: 2 } });
    expect(sent).toHaveLength(types.length);
  });

  test.each([
    ["DRAFT", 200, ["REVIEW", "APPROVED"]],
    ["DRAFT", 409, ["REVIEW"]],
    ["REVIEW", 200, ["APPROVED"]],
  ])("approving %s, answered with %i, sends %j", async (state, status, states) => {
    answerWith(Response.json({}, { status }), {});
    expect((await approveResource({ id: "r", state })).ok).toBe(status === 200);
    expect(sent.map(({ body }) => body)).toMatchObject(states.map((state) => ({ state })));
  });

  test.each([
    ["application/pdf", "text/plain", "", false],
    ["application/pdf", "application/json", '{"error":"No template"}', false],
    ["*/*", "text/plain", "%!PS", true],
    ["application/json", "text/plain", "no JSON", false],
  ])("generating %s, answered with the %s %j, succeeds: %s", async (accept, type, body, isOk) => {
    answerWith(new Response(body, { headers: { "content-type": type } }));
    const target = { communicationId: "c", driverDataSource: "d", accept };
    expect((await generateCommunication(target, { text: "x", contentType: "text/plain" })).ok).toBe(isOk);
  });

  test("sample data in another character set is read right, and sent as UTF-8", async () => {
    const link = { typeId: "samplefile", linkObjectId: "s" };
    const csv = Uint8Array.from("M\xfcller;K\xf6ln", (letter) => letter.charCodeAt(0));
    answerWith(
      { data: [link] },
      { data: [{ id: "s", type: "samplefile" }] },
      new Response(csv, { headers: { "content-type": "text/csv" } }),
      new Response("x"),
    );
    const setup = await loadGenerationSetup("c");
    const sample = setup.ok ? setup.data.sample : { text: "", contentType: "" };
    expect(sample.text).toBe("Müller;Köln");
    await generateCommunication({ communicationId: "c", driverDataSource: "", accept: "*/*" }, sample);
    expect(sent.at(-1)?.headers["Content-Type"]).toBe("text/csv;charset=UTF-8");
  });

  test("fulfilling saves every document, and none that was made from other data", async () => {
    const output = (id: string) => ({ id, name: id, type: "lumbxoutput" });
    answerWith(
      { data: [{ typeId: "lumbxoutput", linkObjectId: "JSON" }] },
      {
        data: [output("JSON"), output("Text"), { id: "d", type: "lumbxdatasource", subtype: "tovrelDriver" }],
      },
      { outputFormat: 28 },
      { documents: [1, 2] },
      { outputFormat: 30, charSet: 11 },
      new Response("one", { headers: { "content-type": "text/plain" } }),
      new Response("two", { headers: { "content-type": "text/plain" } }),
    );
    const saved: string[] = [];
    const save = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (
      this: HTMLAnchorElement,
    ) {
      saved.push(this.download);
    });
    onTestFinished(() => save.mockRestore());
    const communication = { id: "c", name: "Letters" } as DesignResource;
    render(createElement(CommunicationGenerateDialog, { communication, onClose: () => {} }));
    await page.getByRole("button", { name: "Generate" }).click();
    await page.getByRole("combobox", { name: "Output" }).click();
    await page.getByRole("option", { name: "Text" }).click();

    const [data, fulfill] = [
      page.getByRole("textbox", { name: "Data" }),
      page.getByRole("button", { name: "Fulfill" }),
    ];
    await data.fill('{"name": "Ann"}');
    await expect.element(fulfill).toBeDisabled();
    await expect.element(page.getByText("The data has changed.")).toBeVisible();
    await data.fill("{}");
    await fulfill.click();
    await expect.element(page.getByText("Saved 2 of 2 documents.")).toBeVisible();
    expect(saved).toEqual(["communication-1.txt", "communication-2.txt"]);
    expect(sent.slice(-2).map(({ body }) => body)).toEqual([{ documents: [1] }, { documents: [2] }]);
  });

  test("only plain text names its character set", () => {
    const outputs = [
      [30, 11],
      [30, 0],
      [26, 11],
      [99, 11],
    ];
    expect(outputs.map(([outputFormat, charSet]) => acceptType({ outputFormat, charSet }))).toEqual([
      "text/plain;charset=UTF-8",
      "text/plain",
      "text/html",
      "*/*",
    ]);
  });
});

test.each([
  ["query", () => runHeadlessQuery("")],
  ["text-mining task", () => mineText(new Blob(), "a.pdf", { endpoint: "extract", action: "text" })],
])("the result of a %s can be a text or a list, but no web page", async (_, ask) => {
  answerWith(
    new Response("a,b", { headers: { "content-type": "text/csv" } }),
    [1],
    new Response("", { headers: { "content-type": "text/html" } }),
  );
  expect([await ask(), await ask(), await ask()]).toMatchObject([
    { data: "a,b" },
    { data: [1] },
    { ok: false },
  ]);
});

describe("reporting", () => {
  test("a visualization has the same name whether it comes as an object or as JSON text", async () => {
    const answer = { GraphicalMetrics: { filename: "Orders" } };
    answerWith(answer, Response.json(JSON.stringify(answer)), Response.json("no JSON"));
    const created = [
      await createVisualization(""),
      await createVisualization(""),
      await createVisualization(""),
    ];
    expect(created.map((result) => result.ok && result.data.path)).toEqual(["Orders", "Orders", false]);
  });

  test("the wait for an engine that its script never defines ends, by itself or on leaving", async () => {
    // An empty script, which has run at once.
    const append = vi.spyOn(document.head, "append").mockImplementation((script) => {
      (script as Element).dispatchEvent(new Event("load"));
    });
    const bir = { ...defaultConfig.bir, bir_script_integrity: ["sha256-AAAA"] };
    updateAppContext({ config: { ...defaultConfig, bir } });
    vi.useFakeTimers();
    onTestFinished(() => {
      vi.useRealTimers();
      append.mockRestore();
    });
    const shown = [showDashboard("d", new AbortController().signal), showDashboard("d", AbortSignal.abort())];
    await vi.runAllTimersAsync();
    expect(await Promise.all(shown)).toMatchObject([
      { reason: expect.stringContaining("didn't start") },
      { reason: "Canceled." },
    ]);
  });
});
