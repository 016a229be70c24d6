/*
 * Runs the REST client against a sandbox of the capture, workflow and history services, or against
 * stub answers where a case needs a failure or only the outgoing request matters. Tests build
 * their client through `open`, or `signedIn` when the sandbox must know the session, and then
 * check the recorded requests, the parsed answers or both. The tests share one sandbox and the
 * global `ZRConfig`, so a test that changes the configuration restores it when it finishes.
 * Stubbed globals are undone after each test.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { A4, writePdf } from "#sandbox/documents";
import { withSamples } from "#sandbox/samples";
import { capture } from "#sandbox/services/capture";
import { history } from "#sandbox/services/history";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";
import {
  AccountInfo,
  CaptureBatch,
  CaptureFile,
  CaptureRestClient,
  ClassifyExtractResults,
  Env,
  type HttpClient,
  RestResponse,
  ServiceRequest,
  TaskCommandRequest,
  ZRConfig,
  ZRModel,
} from "../index.ts";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([capture, workflow, history].map(withSamples));
  // The address is known only once the sandbox is open, so this can't be set earlier. Clients read
  // the setting through their model.
  ZRConfig.baseRestUrl = `${sandbox.address}/capture/zr-rest`;
  // Starts a worker thread, so that no test waits for that.
  await writePdf([{ base: A4 }]);
});
afterAll(() => sandbox.close());
afterEach(() => vi.unstubAllGlobals());

/** A client that records its requests, and keeps its cookie as a browser does. */
function open(send: HttpClient = fetch) {
  // A request is recorded before it is sent, so one that fails or gets no answer still counts.
  const requests: { url: URL; headers: Headers; body: unknown }[] = [];
  const model = new ZRModel();
  let cookie = "";
  const client = new CaptureRestClient(async (url, init) => {
    const headers = new Headers(init.headers);
    if (init.credentials === "include") headers.set("cookie", cookie);
    requests.push({ url: new URL(url), headers, body: init.body });
    const response = await send(url, { ...init, headers });
    // Only the name=value pair goes back to the service, without attributes such as Path. An
    // answer that sets no cookie leaves the earlier one in place.
    cookie = response.headers.get("set-cookie")?.split(";")[0] ?? cookie;
    return response;
  }, model);
  return { client, requests, session: model.activeSession };
}

async function signedIn(send?: HttpClient) {
  const opened = open(send);
  await opened.client.login("m.keller", "sandbox");
  // Drops the sign-in request, so that tests can count from their own first request.
  opened.requests.length = 0;
  return opened;
}

/**
 * Reads the file back through the sandbox and not through the client, so the check adds nothing to
 * `requests`.
 */
const stored = async ({ content }: RestResponse<CaptureFile>) =>
  (await sandbox.call("GET", `/capture/zr-rest/session/files/${content?.fileId}`)).body;

function invoiceRequest() {
  const request = new ServiceRequest();
  request.addItem(request.createRequestItem({}, [new CaptureFile({ id: "invoice-55140.PDF" })]));
  return request;
}

const tenBytes = new Blob(["0123456789"], { type: "image/png" });

test("a session lasts from the sign-in to the sign-out", async () => {
  const { client } = open();
  // The sign-in doesn't ask for suppressed response codes, so a wrong password is an HTTP failure,
  // which the client throws as a `RestResponse`. The `catch` turns it into a value to inspect.
  const refusal = await client.login("m.keller", "guess").catch((error) => error);
  expect(refusal).toBeInstanceOf(RestResponse);
  expect(refusal).toMatchObject({
    returnStatus: { status: 401 },
    error: { returnStatus: { code: "ER0401" } },
  });
  expect((await client.login("m.keller", "sandbox")).content?.hasRole("Developer")).toBe(true);
  expect(sandbox.tokens.read((await client.getToken()).content?.token ?? "")).toMatchObject({
    sub: "m.keller",
  });
  await client.logout();
  // Unlike the sign-in, this call asks for HTTP success whatever the outcome. The refusal
  // therefore arrives as a normal answer with 401 in its status block, and nothing is thrown.
  expect((await client.getToken()).returnStatus?.status).toBe(401);
});

test("without a configured address, the service is on the page's own host", async () => {
  const { baseRestUrl } = ZRConfig;
  onTestFinished(() => void Object.assign(ZRConfig, { baseRestUrl }));
  ZRConfig.baseRestUrl = "";
  vi.stubGlobal("location", { href: "https://app.example/capture/" });
  const send = vi.fn<HttpClient>(async () => Response.json({}));
  await new CaptureRestClient(send, new ZRModel()).login("m.keller", "sandbox");
  // The relative base address resolves against the stubbed page to the same origin, hence
  // `remote=false`.
  expect(send.mock.calls[0]?.[0]).toBe("/zr-rest/session?remote=false");
});

test("a file above the page's size limit isn't sent", async () => {
  const { client, requests } = await signedIn();
  // The limit must lie between 1024 bytes and 100 MiB to take effect as given: a lower one would
  // be raised to 1024.
  ZRConfig.maxUploadFileSize = 1200;
  onTestFinished(() => void delete ZRConfig.maxUploadFileSize);
  const text = "a".repeat(1201);
  await expect(client.postFileBlob(new Blob([text]))).rejects.toThrow("larger than 1200 bytes");
  // The 1201 bytes become 1604 base64 characters, two of them padding: 1604 / 4 * 3 - 2 = 1201,
  // one byte too many.
  await expect(client.postFileBase64Data(btoa(text), 600, "image/png")).rejects.toThrow("larger than");
  expect(requests).toEqual([]);
  // Exactly 1200 bytes, so the limit itself is still allowed.
  await client.postFileBlob(new Blob([text.slice(1)], { type: "image/png" }));
});

test("files go out in chunks, and arrive whole", async () => {
  const { client, requests } = await signedIn();
  // An empty file yields no chunk, so nothing is posted and the result is a blank response without
  // a status.
  expect((await client.postFileBlob(new Blob([]), 4)).returnStatus).toBeUndefined();
  expect(await stored(await client.postFileBlob(tenBytes, 4))).toBe("0123456789");
  // `splice(0)` also empties the list, so that the check of the base64 upload below sees only its
  // own requests.
  expect(requests.splice(0).map(({ headers }) => headers.get("content-range"))).toEqual([
    "bytes 0-3/10",
    "bytes 4-7/10",
    "bytes 8-9/10",
  ]);
  expect(await stored(await client.postFileBase64Data(btoa("0123456789"), 4, "image/png"))).toBe(
    "0123456789",
  );
  // A chunk size of 4 is rounded up to 6 bytes, which is 8 base64 characters. The 16 characters of
  // the ten bytes thus go out as two chunks, at byte offsets 0 and 6.
  expect(requests.map(({ body }) => JSON.parse(String(body)).offset)).toEqual([0, 6]);

  const { content } = await client.postFileBlob(new File([tenBytes], "scan.jpeg", { type: "image/jpeg" }));
  expect(content?.toJson("RestService")).toEqual({
    name: "scan.jpeg",
    value: content?.fileId,
    contentType: "image/jpeg",
    fileType: "jpg",
  });
});

// Each row gives the title, the position of the chunk that gets the bad answer, that answer, and
// the expected failure. Position 2 lets the first chunk succeed and supply a file id. The missing
// id must be tested at position 1, since later chunks fall back on the id already known.
test.each<[string, number, () => Promise<Response>, object]>([
  [
    "is refused",
    2,
    async () => Response.json({ returnStatus: { status: 507 } }),
    { returnStatus: { status: 507 } },
  ],
  ["fails", 2, async () => new Response("", { status: 502 }), { returnStatus: { status: 502 } }],
  ["isn't answered", 2, () => Promise.reject(new TypeError("offline")), { returnStatus: { status: -1 } }],
  ["gets a web page", 2, async () => new Response("<html>Sign in"), { returnStatus: { status: -1 } }],
  ["gets an empty answer", 2, async () => new Response(""), { name: "ZRError" }],
  ["gets no file id", 1, async () => Response.json({}), { message: "The capture service gave no file id." }],
])("a chunk that %s fails the upload", async (_, position, answer, failure) => {
  let count = 0;
  const { client, requests } = await signedIn((url, init) =>
    url.includes("/files") && ++count === position ? answer() : fetch(url, init),
  );
  await expect(client.postFileBlob(tenBytes, 4)).rejects.toMatchObject(failure);
  // Ten bytes in chunks of 4 would take three requests, so this shows that nothing is sent after
  // the failure.
  expect(requests).toHaveLength(position);
});

test("a service's values are read as entities", async () => {
  const { client } = await signedIn();
  const request = invoiceRequest();
  request.addProp("ReturnOcrOutput", true);
  const { content } = await client.callService("classifyextractdocument", request, ClassifyExtractResults);
  const values = content?.responseItems[0]?.values;
  expect(values?.fullPageOcrData[0]?.text).toContain("55140");
  expect(JSON.stringify(values?.toJson("RestService").UimData)).toContain("55140");
});

test("a workflow is started, suspended, and found in the history", async () => {
  const { client } = await signedIn();
  const request = invoiceRequest();
  request.addProps({ Env: Env.Dev, Name: "captureProcess" }, true);
  const started = (await client.startWorkflow(request)).content?.content;
  const { workflowSessionId = "", processInstanceId = "" } = started ?? {};
  expect((await client.updateWorkflow(workflowSessionId, "suspend")).content?.id).toBe(processInstanceId);
  // Naming the variable makes the history entry carry it, which ties the entry to the session that
  // was started.
  const query = { processInstanceId, includeProcessVariablesByName: "wf_session" };
  expect(
    (await client.getWorkflowHistory("historic-process-instances", query)).content?.entries,
  ).toMatchObject([{ name: started?.batchName, variables: [{ value: workflowSessionId }] }]);
  // `as const` keeps the literal names, which `getWorkflowHistory` needs to pick the list type.
  for (const list of ["historic-activity-instances", "failedasync-jobs", "workflow-definitions"] as const)
    expect((await client.getWorkflowHistory(list)).returnStatus?.status).toBe(200);
});

// The parameters are passed on only for an account administrator, and only when `limit-batches` is
// exactly "true" or "false". An empty page size counts as the number 0, while an absent one is
// left out.
test.each([
  ["accountadmin", "limit-batches=true&batch-page-size=25", "&limit-batches=true&batch-page-size=25"],
  ["accountadmin", "limit-batches=false&batch-page-size=", "&limit-batches=false&batch-page-size=0"],
  ["accountadmin", "limit-batches=true", "&limit-batches=true"],
  ["accountadmin", "limit-batches=yes&batch-page-size=25", ""],
  ["Developer", "limit-batches=true", ""],
])("for %s on a page with %s, a task post adds %j", async (role, pageQuery, added) => {
  vi.stubGlobal("location", { href: `https://app.example/?${pageQuery}` });
  const { client, requests, session } = open(async () => Response.json({}));
  // The session is filled in by hand, as the stubbed client never signs in.
  session.accountInfo = new AccountInfo({ roles: [role] });
  session.currentEnv = Env.Test;
  session.batch = new CaptureBatch({ workflowSessionId: "w" });
  await client.callTaskService(TaskCommandRequest.forGetTaskList());
  // A token request carries neither the workflow session nor the batch limits, even with both at
  // hand.
  await client.getToken();
  const always = "?suppress_response_codes=suppress_response_codes";
  expect(requests.map(({ url }) => url.search)).toEqual([`${always}&wf-session=w&env=T${added}`, always]);
});

test("all connections are asked for, and each is marked with its type", async () => {
  // Node 2 is the second category asked for, as request items are numbered from 1. Node 1 has no
  // values and must be passed over without an error.
  const resultItems = [{ nodeId: 2, values: [{ name: "Item", value: [{ name: "in" }] }] }, { nodeId: 1 }];
  const { client, requests } = open(async () => Response.json({ resultItems }));
  const { content } = await client.designerQueryAllConnections(Env.Dev);
  // Without a list of categories, the client asks for all ten connection categories in a single
  // request.
  expect(JSON.parse(String(requests[0]?.body)).requestItems).toHaveLength(10);
  expect(content?.responseItems[0]?.values).toEqual({
    Item: [{ name: "in", connectionType: "SftpConnection" }],
  });
});
