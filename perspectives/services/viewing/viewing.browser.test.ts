import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { readContentObject } from "#content/objects";
import { readPublication } from "#content/publications";
import { defaultConfig, type LibraryConfig } from "#shell/config";
import { dismissNotification, updateAppContext, useAppContext, useNotification } from "#shell/context";
import { useCallLog } from "#shell/net";
import { answerCalls, type SentCall } from "#shell/net/testing";
import { handleExportResult } from "./exports/export-results.ts";
import { type ProviderOptions, PublicationProvider } from "./publication/publication-provider.ts";
import { Viewer } from "./script/viewer.ts";
import type { ViewerJsApi } from "./script/viewer-script.ts";
import { ViewSession } from "./view/view-session.ts";

const docObject =
  readContentObject({
    id: "o1",
    category: "file",
    type: "cms_file",
    name: "a.b.docx",
    properties: { pub: "" },
  }) ?? expect.unreachable();

let life: AbortController;
let sent: SentCall[];

/** Answers a call with the first entry whose pattern fits; a number is a failure's status. */
function serve(answers: Record<string, object | number>) {
  sent = answerCalls(({ line }) => {
    const [, answer = 404] = Object.entries(answers).find(([pattern]) => line.match(pattern)) ?? [];
    if (typeof answer === "number") return answer;
    return Response.json(answer, { status: line.startsWith("POST") ? 201 : 200 });
  });
}

const configure = (library: Partial<LibraryConfig>) =>
  updateAppContext({ config: { ...defaultConfig, library: { ...defaultConfig.library, ...library } } });

beforeEach(() => {
  life = new AbortController();
  vi.spyOn(console, "log").mockImplementation(() => {});
  useCallLog.setState({ records: [], count: 0 });
  updateAppContext({
    baseUrl: "https://a.example",
    cssUrl: "https://css.example",
    token: "t",
    useProxy: false,
    pause: 0,
  });
  configure({});
});

afterEach(() => {
  life.abort();
  useAppContext.setState(useAppContext.getInitialState());
});

describe("finding a publication", () => {
  const primary = { id: "r1", name: "a.pdf", blob_id: "b1", rendition_type: "PRIMARY", source: "FILE_ID" };
  const renditions = (...others: object[]) => ({ _embedded: { collection: [primary, ...others] } });
  const listed = (...policies: string[]) => ({
    _embedded: {
      "p:get_publications": policies.map((name, index) => ({ id: `p${index}`, policy: { name } })),
    },
  });
  const two = listed("CantrixExport", "SimpleCantrixView", "ComparableCantrixView");
  const complete = { id: "p1", status: "Complete" };

  async function find(options: ProviderOptions = {}) {
    const provider = new PublicationProvider(docObject, options, life.signal);
    await provider.find();
    return provider;
  }

  test.each([
    ["an export counts as none", listed("CantrixExport"), {}, 1, { message: "Viewer rendition not found!" }],
    [
      "two are offered",
      two,
      {},
      1,
      { publicationArray: { length: 2 }, message: expect.stringContaining("2 results") },
    ],
    ["of two the first is taken", two, { loadFirstPub: true }, 1, { publication: complete, message: "" }],
    ["status 500 is asked once more", 500, {}, 2, { needsPublication: true, activity: undefined }],
    ["another failure offers no new one", 503, {}, 1, { needsPublication: false }],
  ])("%s", async (_, contains, options, queries, state) => {
    serve({ contents: renditions(), contains, "publications/p1": complete });
    expect((await find(options)).store.getState()).toMatchObject(state);
    expect(sent.filter(({ line }) => line.includes("contains"))).toHaveLength(queries);
  });

  test.each([
    ["Complete", 0],
    ["Failed", 1],
  ])("one that somebody else has made meanwhile, and that is %s, leaves %i to make", async (status, made) => {
    serve({ contents: renditions(), contains: listed() });
    const provider = await find();
    serve({ contains: listed("SimpleCantrixView"), "publications/p0": { id: "p0", status }, ".": complete });
    await provider.send("temp");
    expect(sent.filter(({ line }) => /^POST .*publications/.test(line))).toHaveLength(made);
    expect(provider.store.getState()).toMatchObject({ publication: { status: "Complete" }, message: "" });
  });

  test("a given markup id wins over the configured one", () => {
    configure({ viewer_markup_id: "objectId" });
    const idWith = (options: ProviderOptions) =>
      new PublicationProvider(docObject, options, life.signal).store.getState().markupId;
    expect([idWith({}), idWith({ inMarkupId: "mine" })]).toEqual(["o1", "mine"]);
  });

  test("the rendition with the configured name wins, and tells nothing but the id", async () => {
    configure({ viewer_rendition_name: "mine" });
    const other = { id: "r3", blob_id: "b3", mime_type: "application/vnd.quennel+json" };
    const contents = renditions({ id: "r2", name: "mine", blob_id: "b2" }, other);
    const forged = { ...complete, _embedded: "elsewhere" };
    serve({ contents, "v2/content/b2": forged, "publications/p1": complete });
    expect((await find()).store.getState().publication?.record).toEqual(complete);
    serve({
      contents,
      "v2/content/b2": forged,
      contains: listed("SimpleCantrixView"),
      "publications/p0": complete,
    });
    expect((await find()).store.getState()).toMatchObject({ publication: complete, message: "" });
  });

  test.each([
    ["default", false, ["PATCH", "POST", "POST"]],
    ["default", true, ["POST", "POST"]],
    ["temp", false, []],
  ] as const)(
    "a %s one is remembered as configured (in the publication: %s)",
    async (mode, inPublication, writes) => {
      configure({
        viewer_rendition_name: "mine",
        viewer_metadata_name: "pub",
        viewer_store_in_publication: inPublication,
      });
      serve({ "GET.*contents": renditions(), contains: listed(), ".": { ...complete, category: "file" } });
      const provider = await find();
      await provider.send(mode);
      const afterwards = sent.slice(sent.findIndex(({ line }) => line.includes("publications/p1")) + 1);
      expect(afterwards.map(({ line }) => line.split(" ")[0])).toEqual(writes);
      expect(provider.store.getState()).toMatchObject({ publication: complete, message: "" });
    },
  );
});

test.each([
  [
    "newRendition",
    "v3",
    "o1/contents",
    { name: "a.b.tif", blob_id: "f1", source: "FILE_ID", rendition_type: "viewer_export" },
  ],
  ["newVersion", "v3", "o1/nextVersion?delete-source-fileid=true", { renditions: [{ source: "FILE_ID" }] }],
  ["newFile", "v2", "file/cms_file", { renditions: [{ blob_id: "f1" }, { name: "Cantrix rendition" }] }],
] as const)("an export is saved as %s in the storage %s", async (action, cssVersion, path, body) => {
  serve({ ".": { id: "o1", category: "file", type: "cms_file" } });
  const content = { urlTemplate: "https://css.example/{id}", contentLinks: [{ id: "f1" }] };
  const artifacts = [{ name: "tif", available: true, _embedded: { "ac:get_artifact_content": content } }];
  const record = {
    id: "e1",
    status: "Complete",
    tags: [{ cantrixView: "tiffExport" }],
    _embedded: { "pa:get_publication_artifacts": artifacts },
  };
  const result = await handleExportResult(readPublication(record), action, { docObject, cssVersion });
  const [saved, removed] = sent.slice(-2);
  expect([result.ok, saved?.line.slice(-path.length)]).toEqual([true, path]);
  expect(saved?.body).toMatchObject(body);
  expect(removed?.line).toMatch(/^delete .*publications\/e1$/i);
});

describe("driving the viewer", () => {
  /** A viewer that notes its calls, and whose markups load when the test says so. */
  function stubViewer() {
    const calls: string[] = [];
    let loadMarkups = () => {};
    const markups = new Promise((resolve) => {
      loadMarkups = () => resolve({ success: true });
    });
    const operation = (name: string) => () => {
      calls.push(name);
      return name === "enableMarkups" ? markups : undefined;
    };
    const api = new Proxy({}, { get: (_, name: string) => (name === "id" ? "v1" : operation(name)) });
    return { calls, loadMarkups, viewer: new Viewer(api as ViewerJsApi, life.signal) };
  }

  test("it is initialized in order, and follows the token, also when the session ends, until it is closed", async () => {
    const { viewer, calls } = stubViewer();
    await viewer.initViewerApi(false);
    updateAppContext({ token: "" });
    updateAppContext({ token: "renewed" });
    life.abort();
    updateAppContext({ token: "later" });
    expect(calls).toEqual([
      "setHttpHeaders",
      "setFeatureOptions",
      "setMarkupHost",
      "setPublishingHost",
      "setHttpHeaders",
      "setHttpHeaders",
    ]);
  });

  test("a layout with markups waits for them, and gives way to a later choice", async () => {
    const { viewer, calls, loadMarkups } = stubViewer();
    const session = new ViewSession(viewer);
    const waiting = session.chooseLayout("Full");
    await session.chooseLayout("Simple");
    loadMarkups();
    await waiting;
    await session.openPublication(readPublication({ id: "p1", status: "Complete" }));
    expect(calls).toEqual([
      "enableMarkups",
      "setLayout",
      "clearAllPublications",
      "clearViewer",
      "addPublication",
    ]);
    expect(window.lib_app_view_layout).toMatchObject({ topToolbar: "toolbarSimple" });
  });

  test("of two publications that are opened while the markups load, only the later one is shown", async () => {
    const { viewer, calls, loadMarkups } = stubViewer();
    const session = new ViewSession(viewer);
    const open = (id: string) => session.openPublication(readPublication({ id, status: "Complete" }));
    const opening = [open("p1"), open("p2")];
    loadMarkups();
    await Promise.all(opening);
    expect(calls.filter((name) => name === "addPublication")).toHaveLength(1);
  });

  test("a document that is rendered from its file is said to have markups in the library, if it has some", async () => {
    const session = new ViewSession(stubViewer().viewer);
    for (const [markups, text] of [
      [[{ id: "m1", deleted: true }], undefined],
      [[{ id: "m1" }], expect.stringContaining("has markups in the library")],
    ] as const) {
      serve({
        contents: { _embedded: { collection: [] } },
        contains: {
          _embedded: { "p:get_publications": [{ id: "p1", policy: { name: "SimpleCantrixView" } }] },
        },
        "publications/p1": { id: "p1", status: "Complete" },
        "markup/api": { data: { markups } },
      });
      dismissNotification();
      await session.openSourceDocument(docObject);
      expect(useNotification.getState().current?.text).toEqual(text);
    }
    void session.openPublication(readPublication({ id: "p1", status: "Complete" }));
    expect(useNotification.getState().current).toBeNull();
  });

  test("an event is recorded once, and not if another viewer raised it", () => {
    window.viewDetail = "view";
    const { viewer } = stubViewer();
    viewer.listen("aClick");
    viewer.listen("aClick");
    for (const viewerId of ["v1", "v2"])
      dispatchEvent(Object.assign(new CustomEvent("view-aClick"), { viewerId }));
    expect(useCallLog.getState().records.map(({ url }) => url)).toEqual(["view-aClick"]);
  });
});
