import { beforeEach, describe, expect, test, vi } from "vitest";
import { DataApi, defineImageWidget } from "#capture/widget";
import { readVariables } from "#content/variables";
import { unchangedResult } from "#content/workflow";
import {
  captureErrorText,
  classifyDocument,
  listCaptureWorkflows,
  nameValues,
  processImage,
  readBarcodes,
  runFullPageOcr,
  startCaptureWorkflow,
  uploadInPieces,
} from "#perspectives/services/clients/capture";
import { defaultConfig } from "#shell/config";
import { appContext, updateAppContext, useNotification } from "#shell/context";
import { type Answer, answerCalls } from "#shell/net/testing";
import { FilePages } from "./tasks/file-pages.ts";
import { completeCaptureTask, documentOf, listTasks, readStoredValues } from "./tasks/requests.ts";
import { defaultField } from "./validation/definitions.ts";
import {
  documentTypeOf,
  learningRequest,
  missingValues,
  type ReadSettings,
  readDocument,
} from "./validation/extraction.ts";
import { deleteRows } from "./validation/field-list.ts";
import {
  addCapturePages,
  buildCaptureDocument,
  buildDocumentTypeDefinition,
  buildExtractionRequest,
  readNodes,
} from "./validation/payloads.ts";
import { readShownValues } from "./validation/shown-values.ts";
import { ValidationSession } from "./validation/validation-session.ts";

const baseUrl = "https://platform.example";

/** Answers the requests in turn. Gives the list of what was sent. */
const serve = (...answers: Answer[]) => answerCalls(() => answers.shift() ?? 400);

const item = (resultItem: object): Answer => ({ resultItems: [resultItem] });

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  useNotification.setState({ current: null });
  updateAppContext({
    baseUrl,
    cssUrl: baseUrl,
    token: "app",
    userId: "me",
    useProxy: false,
    isDemoEnv: false,
    pause: 0,
    config: defaultConfig,
  });
});

describe("client", () => {
  test("a large file travels in pieces, and a failed piece fails the upload", async () => {
    const sent = serve({ id: "1.JPG" }, 500);
    const result = await uploadInPieces(new Blob(["0123456789"]), "scan.JPEG", { pieceSize: 4 });
    expect(result.ok).toBe(false);
    expect(sent).toMatchObject([
      { line: "POST /capture/zr-rest/v2/session/files", body: { contentType: "image/jpeg", offset: 0 } },
      {
        line: "POST /capture/zr-rest/v2/session/files/1.JPG",
        body: { contentType: "image/jpeg", offset: 4 },
      },
    ]);
  });

  test.each([
    ["", true],
    ["English", true],
    ["Germany", false],
  ])("the new OCR engine for the country '%s': %s", async (country, isUsed) => {
    const sent = serve();
    await runFullPageOcr([], { country, newEngine: true });
    expect(JSON.stringify(sent[0]?.body).includes('{"name":"OcrEngineMode","value":"NG"}')).toBe(isUsed);
  });

  test("a workflow whose answer is lost is found, and not started again", async () => {
    const run = (processOwner: string, wf_session: string) => ({
      startTime: new Date(Date.now() + 60_000).toISOString(),
      variables: nameValues({ processOwner, wf_session, captureFlow: "scan" }),
    });
    const runs = { "historic-process-instances": [run("other", "theirs"), run("me", "mine")] };
    const sent = serve(504, 504, { _embedded: runs });
    const start = (value: string) =>
      startCaptureWorkflow([{ name: "a.pdf", value, contentType: "", fileType: "" }], {
        name: "scan",
        profile: "",
        connection: "",
      });
    expect((await start("1.PDF")).ok).toBe(false);
    expect(await start("2.PDF")).toEqual({ ok: true, data: "mine" });
    expect(sent.filter(({ line }) => line.endsWith("/session/workflow"))).toHaveLength(1);
  });

  test("the session's workflows are in the answer's content, or it is a failure", async () => {
    serve({ content: { response: [{ id: "w" }] } }, { content: {} });
    expect(await listCaptureWorkflows()).toMatchObject({ ok: true, data: [{ id: "w" }] });
    expect(await listCaptureWorkflows()).toMatchObject({ ok: false });
  });

  test("a refused token leads to a new sign-in, while the caller reports other failures", async () => {
    serve(500, 401);
    await listCaptureWorkflows();
    expect(useNotification.getState().current).toBeNull();
    await listCaptureWorkflows();
    expect(useNotification.getState().current?.action).toBe("signIn");
  });

  test("the content of an answer decides, not its status", async () => {
    const failure = { errorCode: "ER7", values: [], files: [] };
    const isDown = { returnStatus: { status: 503, message: "Engine down" } };
    serve(
      item({ values: [] }),
      item({}),
      isDown,
      item({ ...failure, errorMessage: "Unreadable" }),
      item(failure),
      { content: {} },
    );
    expect(await classifyDocument([])).toMatchObject({ ok: true, data: "" });
    expect(await readBarcodes([])).toMatchObject({ ok: true, data: {} });
    const unread = await readBarcodes([]);
    expect(!unread.ok && captureErrorText(unread)).toBe("Engine down");
    const failed = await processImage([], { profile: "Deskew" });
    expect(!failed.ok && captureErrorText(failed, "Fallback")).toBe("Unreadable");
    const unexplained = await classifyDocument([]);
    expect(!unexplained.ok && captureErrorText(unexplained)).toContain("ER7");
    const settings = { name: "A", profile: "", connection: "" };
    expect((await startCaptureWorkflow([], settings)).ok).toBe(false);
  });
});

test("a value keeps its page and place on the way to the widget, the file view and the service", () => {
  const locationRect = { left: 96, top: 48, width: 96, height: 192 };
  const fieldError = { message: "Code=FieldValidationFailed(2210)." };
  const data = { arrayIndex: 0, value: "7", pageId: 1, locationRect };
  const uimData = { nodeList: [{ name: "total", data: [{ ...data, fieldError }] }] };
  const unfound = { name: "tax", data: [{ value: null }, {}, { value: true }] };
  const nodes = readNodes({ nodeList: [...uimData.nodeList, unfound] });

  const type = buildDocumentTypeDefinition([defaultField("total")], [], "Invoice");
  const document = buildCaptureDocument(new DataApi(), type, nodes, []);
  addCapturePages(document, [{ value: "AA", width: 10, height: 20 }], {});
  expect(document.toInput()).toMatchObject({
    uimData: { nodeList: [{ data: [{ pageId: 1, locationRect: { left: 254, top: 127, height: 508 } }] }] },
    pages: [{ ocrData: { resolution: { horizontal: 300 }, rectangle: { height: 20 }, characters: [] } }],
  });
  expect(readShownValues(uimData, 48).fields).toEqual({
    total: { value: "7", pageId: 1, rect: [48, 24, 49, 97], error: "" },
  });
  expect(
    buildExtractionRequest(appContext(), [], "Invoice", "x", nodes, [])?.requestItems[0].values,
  ).toMatchObject([
    { name: "Mode", value: "Extract" },
    { name: "DocumentType" },
    {
      name: "UimData",
      value: {
        nodeList: [{ data: [data] }, { data: [{ value: null }, { value: null }, { value: "true" }] }],
      },
    },
  ]);
});

/** Reads a document of one blank page. */
function readPage(UimData: object, types: Answer, settings: ReadSettings = {}) {
  const canvas = Object.assign(document.createElement("canvas"), { width: 2, height: 2 });
  const [, value = ""] = canvas.toDataURL("image/jpeg").split("base64,");
  serve(item({ files: [{ value }] }), item({ values: [{ name: "UimData", value: UimData }] }), types);
  const options = { isAction: true, signal: new AbortController().signal } as const;
  return readDocument([], settings, { options, report: () => {} });
}

test("the service also learns from corrections of stored values that have no extraction id", async () => {
  const uimData = { docType: "Invoice", nodeList: [{ name: "Supplier", data: [{ value: "ACME" }] }] };
  const read = await readPage({ docType: "Invoice", extractionId: "x" }, 500, { uimData });
  expect(read.ok && learningRequest(read.data)?.requestItems[0].values).toContainEqual({
    name: "UimData",
    value: expect.objectContaining({
      extractionId: "x",
      nodeList: [expect.objectContaining({ name: "Supplier" })],
    }),
  });
});

test("a type's second table and its values go back as they came", async () => {
  const column = (name: string, value: string) => ({ name, isArray: true, data: [{ value }] });
  const table = (name: string, columnName: string) => ({
    name,
    fieldType: "Table_v01",
    properties: [{ name: "Label", value: name }],
    fields: [{ name: columnName, fieldType: "NumberColumn_v01", properties: [] }],
  });
  const taxes = table("Taxes", "Rate");
  const collection = [{ name: "Invoice", fields: [table("Items", "Amount"), taxes] }];
  const nodeList = [column("Amount", "7"), column("Rate", "19")];
  const read = await readPage(
    { docType: "Invoice", extractionId: "x", nodeList },
    { _embedded: { collection } },
  );
  if (!read.ok) throw new Error(read.reason);
  const edited = { ...read.data, nodes: deleteRows(read.data.nodes, 0, 1) };
  expect(documentTypeOf(edited, "Invoice").fields).toMatchObject([{ name: "Items" }, taxes]);
  expect(learningRequest(edited)?.requestItems[0].values).toContainEqual({
    name: "UimData",
    value: expect.objectContaining({
      nodeList: [
        { name: "Amount", isArray: true, data: [] },
        { name: "Rate", isArray: true, data: [expect.objectContaining({ value: "19" })] },
      ],
    }),
  });
});

test("a document keeps its values when its type has no fields, or can't be read", async () => {
  const data = [{ value: "ACME" }];
  const nodeList = [
    { name: "Supplier", data },
    { name: "Amount", isArray: true, data },
  ];
  const UimData = { docType: "Invoice", nodeList };
  const collection = [{ name: "Invoice" }];
  for (const types of [{ _embedded: { collection } }, 500] satisfies Answer[]) {
    expect(await readPage(UimData, types)).toMatchObject({
      data: {
        scalarFields: [{ name: "Supplier" }],
        arrayFields: [{ name: "Amount" }],
        isTypeStored: true,
        isTypeUnread: true,
      },
    });
  }
});

test("a required value that is missing is told, whether the service has looked for it or not", async () => {
  const fields = ["Number", "Date", "Total", "Note"].map((name) => ({
    name,
    fieldType: "String_v01",
    properties: [{ name: "Input Mode", value: `Editable / ${name === "Note" ? "Not " : ""}Required` }],
  }));
  const nodeList = [
    { name: "Number", data: [{ value: "" }] },
    { name: "Date", data: [{ value: "2026-03-14" }] },
  ];
  const collection = [{ name: "Invoice", fields }];
  const read = await readPage({ docType: "Invoice", nodeList }, { _embedded: { collection } });
  expect(read.ok && missingValues(read.data)).toEqual([
    "Number: A value is required.",
    "Total: A value is required.",
  ]);
});

test("a widget that was closed before its code had loaded isn't called", async () => {
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  await new ValidationSession().attach(document.createElement("pxw-image-widget"), Promise.resolve());
  expect(report).not.toHaveBeenCalled();
});

test("the second page stays in view for its values, also after one on the first page was typed", async () => {
  const locationRect = { left: 0, top: 0, width: 1, height: 1 };
  const nodeList = ["Number", "Total"].map((name, pageId) => ({
    name,
    data: [{ value: "7", pageId, locationRect }],
  }));
  const read = await readPage({ docType: "Invoice", nodeList }, 500);
  if (!read.ok) throw new Error(read.reason);
  const widget = document.body.appendChild(document.createElement("pxw-image-widget"));
  const session = new ValidationSession();
  const pages: unknown[] = [];
  widget.addEventListener("pageActivated", (event) => {
    session.handleEvent(event);
    pages.push((event as CustomEvent).detail);
  });
  await session.attach(widget, defineImageWidget());
  await session.open({ ...read.data, jpegArr: [...read.data.jpegArr, ...read.data.jpegArr] });
  for (const name of ["Number", "Total"]) {
    session.activate({ name, row: -1 });
    session.type({ name, row: -1 }, "8");
  }
  session.flush();
  // Each time that the document is sent, the widget begins with its first page.
  await vi.waitFor(() => expect(pages).toEqual([0, 0, 0, 1]));
  widget.remove();
});

describe("tasks", () => {
  test("a list without a total is counted", async () => {
    const sent = serve({ _embedded: { tasks: [{}] } }, { _embedded: { tasks: [{}, {}] } });
    const query = {
      page: 2,
      rowsPerPage: 25,
      sort: "",
      order: "asc",
      filters: [],
      scope: undefined,
    } as const;
    expect(await listTasks({ ...query, signal: new AbortController().signal })).toMatchObject({
      data: { total: 2 },
    });
    expect(sent.map(({ line }) => line.split("captureProcess")[1])).toEqual([
      "&includeProcessVariables=true&offset=50&count=25",
      "&offset=0&count=1000",
    ]);
  });

  test("a completion encrypts only the token, and counts when its answer is lost", async () => {
    const sent = serve(504, { _embedded: { tasks: [{ id: "8" }] } });
    const task = { id: "7", processInstanceId: "1" };
    expect(await completeCaptureTask(task, "", { id: "1.TIF", newFileId: "" })).toBe(true);
    expect(sent[0]?.body).toMatchObject({
      outcome: "Approved",
      variables: [
        { name: "learningJSON", value: {}, encryption: false },
        { name: "inToken", value: "app", encryption: true },
        { name: "newFileId", value: "", encryption: false },
        { name: "upFileId", value: "1.TIF", encryption: false, type: "json" },
      ],
    });
  });

  test.each([
    ["a UimData", { nodeList: [{ name: "a" }] }],
    ["the service's answer", item({ values: [{ name: "UimData", value: { nodeList: [{ name: "a" }] } }] })],
  ] satisfies [string, Answer][])("stored values are read from %s", async (_, answer) => {
    serve(answer);
    const source = { fileId: "", fileName: "", query: "", objectId: "", resultFileId: "1.DAT" };
    expect(await readStoredValues(source, {})).toEqual({ ok: true, data: { nodeList: [{ name: "a" }] } });
  });

  test("a later task of an instance begins with the values that an earlier one has corrected, and keeps them", async () => {
    const uimData = { docType: "Invoice", nodeList: [{ name: "TotalAmount" }] };
    const learningJson = { requestItems: [{ nodeId: 1, values: [{ name: "UimData", value: uimData }] }] };
    const later = readVariables([{ name: "learningJSON", type: "json", value: learningJson }]);
    expect(await readStoredValues(documentOf(later), {})).toEqual({ ok: true, data: uimData });
    expect(unchangedResult(later)).toMatchObject({ learningJson });
  });

  const gone = item({ errorCode: "ER1044", values: [], files: [] });
  const unreadable = (value: string): Answer[] => [item({ files: [{ value }] }), new Response("no image")];
  const reupload: Answer[] = [
    { _embedded: { collection: [{ rendition_type: "primary", blob_id: "b", name: "a.pdf" }] } },
    new Response("content"),
    { id: "2.PDF" },
  ];

  test.each<[string, string, Answer[], string]>([
    ["1.tif", "", [], "Could not recognize the extension of the fileId: 1.tif"],
    ["1.PDF", "", [gone], "TIFF file does not seem to exist anymore. No CMS ID provided."],
    ["1.PDF", "", [item({ errorCode: "ER1", errorMessage: "Damaged" })], "Could not convert image: Damaged"],
    ["1.TIF", "", [403], "Cannot get the TIFF image from the server. Check console."],
    ["1.TIF", "object", [500, ...reupload, gone], "Already tried once, no success."],
    ["1.PDF", "", ["2.DAT", "3.DAT"].flatMap(unreadable), "The file isn't a TIFF image."],
  ])("the pages of %s give up (%#)", async (fileId, objectId, answers, message) => {
    const sent = serve(...answers);
    const pages = new FilePages({ fileId, objectId, query: "" });
    await pages.open(new AbortController().signal);
    const { status, isBusy, newFileId } = pages.store.getState();
    expect([status || useNotification.getState().current?.text, isBusy]).toEqual([message, false]);
    expect([sent.length, newFileId]).toEqual([answers.length, objectId && "2.PDF"]);
  });

  test("a fax that was scanned lying on its side stands upright and keeps its shape", async () => {
    // Black on the left as it is stored, so above on the page.
    const fax = tiffOf([0, 0, 255, 255], { height: 1, orientation: 6, resolution: [200, 100] });
    serve(new Response(fax));
    const pages = new FilePages({ fileId: "1.TIF", objectId: "", query: "" });
    await pages.open(new AbortController().signal);
    const [page] = pages.store.getState().pages;
    const { url = "", ...sizes } = page?.picture ?? {};
    expect(sizes).toEqual({ displayHeight: 2000, scale: 100_000 });
    const picture = Object.assign(new Image(), { src: url });
    await picture.decode();
    const context = new OffscreenCanvas(picture.width, picture.height).getContext("2d");
    context?.drawImage(picture, 0, 0);
    const shadeAt = (y: number) => context?.getImageData(0, y, 1, 1).data[0];
    expect([shadeAt(0), shadeAt(picture.height - 1)]).toEqual([0, 255]);
  });
});

/** A gray picture, without compression. */
function tiffOf(
  pixels: number[],
  { height, orientation, resolution }: { height: number; orientation: number; resolution: [number, number] },
): ArrayBuffer {
  const [pixelsAt, resolutionAt, directoryAt] = [8, 8 + pixels.length, 24 + pixels.length];
  const entries: [tag: number, value: number, type?: number][] = [
    [256, pixels.length / height],
    [257, height],
    [258, 8],
    [259, 1],
    [262, 1],
    [273, pixelsAt],
    [274, orientation],
    [277, 1],
    [278, height],
    [279, pixels.length],
    [282, resolutionAt, 5],
    [283, resolutionAt + 8, 5],
    [296, 2],
  ];
  const file = new DataView(new ArrayBuffer(directoryAt + 6 + 12 * entries.length));
  for (const [at, long] of [0x4d4d002a, directoryAt].entries()) file.setUint32(4 * at, long);
  for (const [at, pixel] of pixels.entries()) file.setUint8(pixelsAt + at, pixel);
  for (const [at, long] of resolution.flatMap((perInch) => [perInch, 1]).entries())
    file.setUint32(resolutionAt + 4 * at, long);
  file.setUint16(directoryAt, entries.length);
  for (const [position, [tag, value, type = 4]] of entries.entries()) {
    const at = directoryAt + 2 + 12 * position;
    file.setUint16(at, tag);
    file.setUint16(at + 2, type);
    file.setUint32(at + 4, 1);
    file.setUint32(at + 8, value);
  }
  return file.buffer;
}
