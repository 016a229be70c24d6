/*
 * Runs batches, profiles and annotations through their conversions: to the service form, to the
 * local store and back, from a workflow task and back, and to the imaging service and back. Most
 * tests build a small tree with the helpers below, convert it and compare the outcome with literal
 * values. Several also check that converting leaves the objects in memory untouched.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import {
  Annotation,
  BatchNode,
  type BatchValue,
  CaptureBatch,
  CaptureProfile,
  DocumentNode,
  ImageFile,
  type TaskInfo,
  ZRConfig,
} from "../index.ts";
import { addDocument, buildDocument, field, ocrPage } from "../testing/builders.ts";

// `ZRConfig` is one object shared by all tests, so a flag left on it would change what later tests
// write.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  delete ZRConfig.isSaaS;
});

const value = (
  nodeId: number,
  valueName: string,
  value: unknown,
  more: Partial<BatchValue> = {},
): BatchValue => ({ nodeId, valueName, value, valueType: "string", ...more });

/**
 * Of two values with the same name only the last survives here, so duplicates don't show. The task
 * test counts them separately.
 */
const valuesByName = (values: unknown, nodeId: number) =>
  Object.fromEntries(
    (values as BatchValue[])
      .filter((entry) => entry.nodeId === nodeId)
      .map(({ valueName, value }) => [valueName, value]),
  );

/**
 * One task node with two children. The ids are far apart and not in order, so a test notices if
 * nodes are renumbered by mistake.
 */
const task = (changes: Partial<TaskInfo> = {}): TaskInfo => ({
  batchName: "Claims",
  batchId: 12,
  workflowSessionId: "s",
  workflowExecutionId: "e",
  taskNodeId: 20400,
  taskLevel: 1,
  nodes: [
    { nodeId: 20400, parentId: 0 },
    { nodeId: 20500, parentId: 20400 },
    { nodeId: 3, parentId: 20400 },
  ],
  values: [],
  ...changes,
});

function loaded(changes?: Partial<TaskInfo>, profile = new CaptureProfile()) {
  const batch = new CaptureBatch();
  batch.loadFromTask(task(changes), profile);
  return batch;
}

test("the service form numbers nodes depth first, and values point to their pages' numbers", () => {
  // Only "a" and "b" are usable pairs. The others lack a colon or a value, start their name with a
  // digit or have one colon too many, and none of them may reach the values of node 1.
  vi.stubGlobal("location", { href: "http://localhost/?appvalues=a:1, b :2,bad,9x:3,c:,d:1:2" });
  const batch = Object.assign(new CaptureBatch(), { exportProfile: "own" });
  // Page 1 is a position counted from 0, so it means the second of the two pages added below.
  const document = buildDocument([field("Total")], { Total: [{ pageId: 1, fieldError: { message: "" } }] });
  addDocument(batch, document, [ocrPage(), ocrPage()]);
  const json = batch.toJson(
    "RestService",
    new CaptureProfile({ env: "T", exportProfile: "other", compressPdf: true }),
  );
  expect(json).toMatchObject({
    env: "T",
    batchName: "Batch_{NextId}",
    exportProfile: "own",
    compressPdf: true,
  });
  // Nodes 1 to 7 form a single chain that ends in the document; its two pages, 8 and 9, both have
  // 7 as parent.
  expect(json.nodes).toEqual(
    [0, 1, 2, 3, 4, 5, 6, 7, 7].map((parentId, index) => ({ nodeId: index + 1, parentId })),
  );
  expect(valuesByName(json.values, 1)).toEqual({ a: "1", b: "2" });
  expect(valuesByName(json.values, 7)).toMatchObject({
    UimDocumentType: "Invoice",
    UimData: { nodeList: [{ data: [{ pageId: 9, fieldError: null }] }] },
  });
  // The service form says 9 for this page, but the document must keep its own position.
  expect(document.getField("Total")?.value?.pageId).toBe(1);
});

test("the local form brings back the tree with its links", async () => {
  const batch = loaded({ values: [value(3, "Image", "F1", { valueType: "file", fileExtension: "tif" })] });
  batch.insertionDoc = addDocument(batch, buildDocument([field("a")], { a: ["x"] }), [ocrPage("x")]);
  const stored = new Map<string, string>();
  // Keeps text rather than objects, so nothing can pass from the batch to its copy by reference. A
  // missing key is read as null, for which `load` must answer false.
  const store = {
    writeJson: async (key: string, json: unknown) => stored.set(key, JSON.stringify(json)),
    readJson: async (key: string) => JSON.parse(stored.get(key) ?? "null"),
  };
  const copy = new CaptureBatch();
  expect(await copy.load(store)).toBe(false);
  await batch.save(store);
  expect(await copy.load(store)).toBe(true);
  expect(copy.toTaskJson()).toEqual(batch.toTaskJson());
  // `toBe` asks for the very document in the copied tree; an equal one beside it would not do. It
  // has index 1 because the task's own document comes first.
  expect(copy.insertionDoc).toBe(copy.firstFolder?.children.get(1));
  expect(copy.insertionDoc?.children.get(0)?.root).toBe(copy);
  expect(new CaptureBatch(batch.toJson()).documents[0]?.docType?.name).toBe("Invoice");
});

describe("a task", () => {
  test("writes back its nodes and values", () => {
    // An image value may be a JSON text with details about the file, as here, or a bare id such as
    // "17" below. Both must return in the form in which they came.
    const image = JSON.stringify({ name: "a.tif", date: "2024", path: "/in", value: "F1" });
    const batch = loaded({
      department: "Claims",
      stepValues: { FlagPages: "Blurred, Torn" },
      values: [
        value(
          20400,
          "UimData",
          JSON.stringify({ docType: "Invoice", nodeList: [{ name: "a", data: [{ pageId: 3 }] }] }),
        ),
        value(20400, "DocFlag", "x,y"),
        value(20400, "Custom", 5),
        value(20500, "ImageResolution", 300),
        value(20500, "Backside", 1),
        value(20500, "Image", image, { valueType: "file", fileExtension: "TIF" }),
        value(3, "Image", "17", { valueType: "file", fileExtension: "pdf" }),
      ],
    });
    const json = batch.toTaskJson();
    // The step values were part of the input but aren't expected in the output. Further keys, such
    // as `department`, return unchanged.
    expect(json).toEqual({ ...task({ department: "Claims" }), values: expect.anything() });
    expect(valuesByName(json.values, 20400)).toMatchObject({
      Custom: 5,
      DocFlag: "x,y",
      UimData: { nodeList: [{ data: [{ pageId: 3 }] }] },
    });
    // `FileName` wasn't among the input values; it comes from the name inside the image's JSON.
    expect(valuesByName(json.values, 20500)).toMatchObject({
      Image: image,
      FileName: "a.tif",
      Backside: 1,
      ImageResolution: 300,
    });
    // Node id and value name together must be unique. The set would be smaller than the list if a
    // value that was read were also written a second time.
    expect(new Set(json.values.map(({ nodeId, valueName }) => nodeId + valueName)).size).toBe(
      json.values.length,
    );
    expect(batch.pageFlags).toEqual([{ name: "Blurred" }, { name: "Torn" }]);
    // Loading a task has to move the uid counter past the highest id in it, or a new node could
    // take the id of an existing one.
    expect(new BatchNode().uid).toBeGreaterThan(20500);
    // Set only after loading, so the flag has to take effect while the values are written.
    ZRConfig.isSaaS = true;
    expect(valuesByName(batch.toTaskJson().values, 3).OutputImage).toBe("17");
  });

  test("of one document also writes the documents split off from it", () => {
    const batch = loaded();
    // Inserted in front of the task's document, yet it is expected after the task's nodes and with
    // parent 0, as a new root of its own.
    const split = new DocumentNode(batch.firstFolder);
    batch.firstFolder?.children.insertRange(0, [split]);
    expect(batch.toTaskJson().nodes).toEqual([...task().nodes, { nodeId: split.uid, parentId: 0 }]);
  });

  test("with unreadable data leaves nothing to submit, and a type that isn't allowed is dropped", () => {
    const batch = loaded(
      { values: [value(20400, "UimData", { docType: "Receipt" })] },
      new CaptureProfile({ docTypes: ["inv*2023"] }),
    );
    expect(batch.documents).toEqual([]);
    // The batch already holds a loaded task here. A second load that fails must not leave the
    // earlier tree or task behind, since that could then be submitted in place of the new one.
    expect(() => batch.loadFromTask(task({ values: [value(20400, "UimData", "{")] }))).toThrow(SyntaxError);
    expect(batch.children.length).toBe(0);
    expect(() => batch.toTaskJson()).toThrow("Only task batches can be converted to JSON");
  });

  // A step appears once one of its settings is present: moving pages set to "0" still brings
  // "Organize". Null counts as not set, so the last row gets the full list of steps, just as if
  // nothing had been chosen. "Submit" closes the list in each row.
  test.each([
    [{ AllowReviewDocuments: "1" }, "Review Submit", false],
    [{ AllowMovingPages: "0" }, "Organize Submit", true],
    [
      { AllowReviewDocuments: true, AllowScanAndImport: "1", AllowMovingPages: "1" },
      "ScanImport Organize Review Submit",
      true,
    ],
    [{ AllowImageEdit: null }, "ScanImport Organize Review Submit", false],
  ])("with %j has the steps %s", (stepValues, steps, allowsClassification) => {
    // The copy protects the table row, whatever loading adds to the step values, such as
    // `AllowClassification`.
    const { processSteps, taskInfo } = loaded({ stepValues: { ...stepValues } });
    expect([processSteps.join(" "), taskInfo?.stepValues?.AllowClassification]).toEqual([
      steps,
      allowsClassification,
    ]);
  });
});

test("a deleted document takes only its own flags with it", () => {
  const batch = loaded({ taskNodeId: 1, nodes: [], values: [value(1, "DocFlag", "x")] });
  // The uids are chosen so that one begins with the other. A comparison that looked just for a
  // leading "1" would also remove the flags of document 11.
  const [own, other] = [1, 11].map((uid) => `${DocumentNode.generateFieldFlagKey(uid)}Total`) as [
    string,
    string,
  ];
  expect(batch.rootLevelFlags).toEqual({ DocumentFlags: { 1: ["x"] } });
  batch.rootLevelFlags.FieldFlags = { [own]: ["a"], [other]: ["b"] };
  batch.firstFolder?.children.deleteByUid(1);
  // `DocumentFlags` has to vanish altogether once its last entry is gone, not stay as an empty
  // record.
  expect(batch.rootLevelFlags).toEqual({ FieldFlags: { [other]: ["b"] } });
});

test("a profile decides on types, image processing and scan settings", () => {
  const settings = {
    detectBarcodes: true,
    barcodeList: [4, 2],
    docBreakKind: "BarcodePage",
    breakBarcodeList: [1, 4],
    imageColorFormat: "GrayscaleLossy",
  };
  const profile = new CaptureProfile({ ...settings, docTypes: ["INV*2023", "claim"], scanResolution: null });
  // Case is ignored, and a star ends the comparison: "inventory" passes "INV*2023" by its first
  // three letters, without the year. An entry without a star must match in full, so "Claims" fails
  // against "claim".
  expect(["inventory", "Claim", "Claims", ""].map((name) => profile.isDocTypeAllowed(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // The types join both barcode lists without repeats: 4 and 2 to detect, then 1 from the break
  // list, whose 4 is already there.
  expect(profile.createImageAttribute()).toEqual({
    barcode: { types: "4,2,1", options: 65 },
    compression: "AutoDetect",
  });
  // The color format has no effect on the image attributes until the profile asks for conversion.
  profile.importedImageFormat = "Convert";
  expect(profile.createImageAttribute()).toMatchObject({ convertTo: "Grayscale", compression: "JPEG" });
  // The null passed for the resolution must not replace the default of 300.
  expect(profile.scannerOptions).toMatchObject({ imageColorFormat: "GrayscaleLossy", scanResolution: 300 });
  expect(["B5 (JIS)", "B5"].map(CaptureProfile.pageSizeFromString)).toEqual(["B5_JIS", "ScannersMaximum"]);
});

test("annotations travel to the imaging service and back", () => {
  const tip = { framecolor: "#000000", fillcolor: "none", framewidth: 2 };
  const arrow = new Annotation({ type: "Arrow", x: 1.6, line: { color: "#000000" }, headtip: tip });
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  arrow.lineColor = "#ff0000";
  // Refused and logged, so the red from the line before is what gets sent.
  arrow.lineColor = "blue";
  expect(logged.mock.calls).toEqual([["Annotation:lineColor: Invalid line color provided"]]);
  const text = { text: "Check", color: "#112233" };
  // The first annotation is a text without words. It is left out of the service form, so three
  // annotations give two entries.
  const image = new ImageFile({
    annotations: [{ type: "Text" }, { type: "Comment", text, backColor: "#00ff00", backOpacity: 0.2 }],
  });
  image.annotations.push(arrow);

  const json = image.toJson("GlimraWeb");
  expect(json.annotations).toMatchObject([
    { text: { color: "#ff112233" }, backcolor: "#3300ff00" },
    {
      x: 2,
      border: { width: 5 },
      line: { color: "#ffff0000" },
      headtip: { framecolor: "#ffff0000", fillcolor: "none", length: 12 },
    },
  ]);
  expect(arrow.line?.color).toBe("#ff0000");
  // The way back restores the screen values: the border width of 5 is 2 again and the opacities
  // are gone from the colors. The comment also gains a caption made from its text.
  expect(new ImageFile(json, "GlimraWeb").annotations).toMatchObject([
    { text, caption: { text }, backColor: "#00ff00", backOpacity: 0.2 },
    { border: arrow.border, line: arrow.line },
  ]);
});
