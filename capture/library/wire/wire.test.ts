/*
 * Checks the general wrappers of the service's JSON: requests, responses with their status, file
 * references and HAL collections. Most tests build an object from JSON in the service's form and
 * compare its fields or what it writes. The typed responses show the whole path, in which
 * `RestResponse` creates a `ServiceResponse` and hands it the class for the item values.
 */
import { expect, test } from "vitest";
import {
  CaptureFile,
  ClassifyResults,
  DocType,
  HalCollection,
  RestResponse,
  ServiceInfo,
  ServiceRequest,
  ServiceResponse,
} from "../index.ts";

/**
 * A file in the service's form, where `value` holds what `CaptureFile` calls `fileId`. It is
 * expected to be written just as it was read.
 */
const reference = { name: "scan.png", value: "F1PNG", contentType: "image/png", fileType: "png" };

test("a request numbers its items, and writes empty item lists as null", () => {
  // The id 7 is ignored: the item becomes number 1, and the one added later number 2.
  const request = new ServiceRequest({ requestItems: [{ nodeId: 7 }] });
  request.addProps({ env: "D" });
  // Overwrites "env", since case doesn't count, and the property keeps its first spelling.
  request.addProp("ENV", "P");
  request.addItem(request.createRequestItem({ Blank: false }, [new CaptureFile(reference)]));
  const requestItems = [
    { nodeId: 1, files: null, values: null },
    { nodeId: 2, files: [reference], values: [{ name: "Blank", value: false }] },
  ];
  // Comparing text also fixes the order of the keys, which `toEqual` would ignore.
  expect(JSON.stringify(request.toJson())).toBe(
    JSON.stringify({ serviceProps: [{ name: "env", value: "P" }], requestItems }),
  );
  // The flag selects the workflow properties, and the service properties are then left out.
  expect(request.toJson("RestService", true)).toEqual({ workflowProps: [], requestItems });
});

test("result values are keyed by name, or become an entity of the item type", () => {
  // Two entries share one name, to show that the later one counts.
  const values = ["old", "new"].map((value) => ({ name: "TemplateId", value }));
  const body = {
    returnStatus: { status: 200, code: "OK0000" },
    resultItems: [{ nodeId: 1, values, files: [reference] }, { values: [] }],
  };
  const typed = new RestResponse<ServiceResponse<ClassifyResults>, typeof ClassifyResults>(
    { ok: true, body },
    "RestService",
    ServiceResponse,
    ClassifyResults,
  );
  expect(typed.content?.responseItems).toMatchObject([
    { values: { templateId: "new" }, files: [{ fileId: "F1PNG" }] },
    { values: null },
  ]);
  // The duplicate was lost when the values were keyed, so just the second pair is written back.
  expect(new ServiceResponse(body).toJson("RestService").responseItems).toEqual([
    { nodeId: 1, values: [values[1]], files: [reference] },
    { values: null, files: [] },
  ]);
});

// The cases, in order: the block's 500 wins over the body's 200, and a numeric code becomes text.
// A failure takes its status from the exchange, so code "X" in the error body isn't used. A
// failure without a status gives -1. An empty body gives no status block at all.
test.each([
  [
    { ok: true, body: { returnStatus: { status: 500, code: 1044, message: "No file" }, status: 200 } },
    [500, "1044", "No file"],
  ],
  [
    { ok: false, status: 404, statusText: "Not Found", error: { returnStatus: { code: "X" } } },
    [404, "", "Not Found"],
  ],
  [{ ok: false, message: "Failed to fetch" }, [-1, "", "Failed to fetch"]],
  [{ ok: true, body: "" }, undefined],
] as const)("the status of %j", (exchange, expected) => {
  const { returnStatus: block } = new RestResponse(exchange);
  expect(block && [block.status, block.code, block.message]).toEqual(expected);
});

// Here the content is read straight from the body, whose `id` becomes the `fileId`.
test("an upload's answer names the file", () => {
  expect(
    new RestResponse({ ok: true, body: { id: "F2TIF" } }, "RestService", CaptureFile).content?.fileId,
  ).toBe("F2TIF");
});

// "jpeg" is shortened to "jpg", a bare "TIF" gains a content type and lower case, and JSON passes
// unchanged.
test.each([
  [{ type: "image/jpeg", ext: "jpeg" }, ["image/jpeg", "jpg"]],
  [{ ext: "TIF" }, ["image/tiff", "tif"]],
  [{ type: "application/json", ext: "json" }, ["application/json", "json"]],
])("the file reference of %j names its type as the service does", (file, types) => {
  const { contentType, fileType } = new CaptureFile(file).toJson("RestService");
  expect([contentType, fileType]).toEqual(types);
});

test("a HAL collection reads plain keys and writes HAL keys", () => {
  const links = { self: { href: "/doctypes" } };
  // The numeric id becomes text, and the missing `updated` becomes the epoch.
  const collection = new HalCollection(
    { id: 5, links, items: [{ content: { name: "Invoice" } }] },
    undefined,
    DocType,
  );
  const json = collection.toJson();
  expect(json).toMatchObject({ id: "5", updated: "1970-01-01T00:00:00.000Z", _links: links });
  // Reads the HAL form back, so both accepted spellings are covered.
  expect([...new HalCollection(json, undefined, DocType)].map(({ content }) => content?.name)).toEqual([
    "Invoice",
  ]);
  expect(new ServiceInfo({ serviceVersion: 2, serverDate: "never" }).toJson()).toMatchObject({
    serviceVersion: "2",
    serverDate: null,
  });
});
