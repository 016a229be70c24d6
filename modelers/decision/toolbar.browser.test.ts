/*
 * Tests the toolbar's dialogs in a real browser against a stubbed fetch. Each test queues the
 * service's answers on the mock, mounts a modeler, works the page as a user would, and then checks
 * the dialog, the table or the last request. The configuration is shared, and its token is read at
 * request time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { mountModeler, press } from "./testing/mounted-modeler.ts";
import { column, table } from "./testing/tables.ts";

const service = vi.fn<typeof fetch>();
/**
 * The single rule becomes in_operator "==", in_expression "a" and out "x".
 */
const decisionModel = table([column("in")], [column("out")], ["==", "a", "x"]);
let token = "old";
const configuration = {
  conversionURL: () => "/conversion",
  beforeConversionRequest: () => ({ Authorization: token }),
  validationURL: "/validation",
};
const dialog = () => page.getByRole("dialog");
/**
 * A string is sent as it stands, so a case can answer with an empty body or with something that
 * isn't JSON.
 */
const respond = (body: unknown, status = 200) =>
  new Response(typeof body === "string" ? body : JSON.stringify(body), { status });
/**
 * Gives the address, the Authorization header (null if there is none) and the parsed body. If
 * fetch wasn't called, JSON.parse throws on the text "undefined".
 */
const lastRequest = () => {
  const [url, init] = service.mock.lastCall ?? [];
  return [url, new Headers(init?.headers).get("Authorization"), JSON.parse(String(init?.body))];
};

beforeEach(() => void vi.stubGlobal("fetch", service));
// Each call undoes something different: the stubbed fetch, the spies on URL and the anchor
// prototype, and the calls and unused answers of the service, which would otherwise reach the next
// test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  service.mockReset();
});

test("validation says that there are no errors only when the service does", async () => {
  const { element } = await mountModeler({ decisionModel, configuration });
  async function validate(text: string) {
    await press("Validate");
    await expect.element(dialog()).toHaveTextContent(text);
    // The text awaited above may be a mere part of the dialog, so this also rules out a failure
    // that is shown next to "No errors".
    expect(dialog().element().textContent.includes("No errors")).toBe(text.startsWith("No errors"));
    await userEvent.keyboard("{Escape}");
  }
  const issues = [{ problem: "overlap", problemDescription: "Rules overlap" }];
  // Status and body both count: an empty list is a success at 200 but not at 500, while a list of
  // issues is shown even at 400.
  for (const [body, status, text] of [
    [[], 200, "No errors detected."],
    ["", 200, "No errors detected."],
    [issues, 200, "Rules overlapCritical"],
    [issues, 400, "Rules overlapCritical"],
    ["", 401, "answered 401"],
    [[], 500, "answered 500"],
    ["<html>", 200, "can't be read"],
  ] as const) {
    service.mockResolvedValueOnce(respond(body, status));
    await validate(text);
  }
  // The Authorization is null because the configuration's hook is for conversion requests.
  expect(lastRequest()).toEqual(["/validation", null, { modelType: "json", modelContent: decisionModel }]);
  service.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await validate("can't be reached");
  element.configuration = {};
  await validate("Decision model APIs are not configured");
});

test("export needs a complete table, and downloads the XML field once the XML is there", async () => {
  // With an empty key, Export opens no dialog.
  const { element } = await mountModeler({ decisionModel: { ...decisionModel, key: "" }, configuration });
  await press("Export");
  expect(dialog().query()).toBeNull();

  // The promise hands its resolve function to answer at once, so the request stays pending until
  // the test calls it. That leaves time to check the disabled button and the progress text.
  let answer = (_response: Response) => {};
  service.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  element.decisionModel = decisionModel;
  // Changed after mounting, so the header "new" below shows that the hook runs for the request and
  // not once at the start.
  token = "new";
  await press("Export");
  await userEvent.click(page.getByRole("tab", { name: "Model xml" }));
  await expect.element(page.getByRole("button", { name: "Download" })).toBeDisabled();
  await expect.element(page.getByLabelText("Model xml data")).toHaveValue("In progress...");
  expect(lastRequest()).toEqual(["/conversion", "new", { modelType: "json", modelContent: decisionModel }]);
  answer(respond({ modelContent: "PMOkLz4=" }));
  await expect.element(page.getByLabelText("Model xml data")).toHaveValue("<ä/>");
  // The edit has to be in the downloaded file, which shows that the field's text is saved rather
  // than the service's answer.
  await userEvent.type(page.getByLabelText("Model xml data"), "{End}!");

  const createUrl = vi.spyOn(URL, "createObjectURL");
  // Stubbed so that the browser starts no download. The mock's contexts hold the anchor that was
  // clicked, and with it the file name.
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockReturnValue();
  await press("Download");
  expect(click.mock.contexts).toMatchObject([{ download: "routing.dmn" }]);
  expect(await new Response(createUrl.mock.lastCall?.[0] as Blob).text()).toBe("<ä/>!");
});

test("a failed import explains itself and leaves the table; a good one replaces it without an event", async () => {
  const { cells, changes, find } = await mountModeler({ decisionModel, configuration });
  await press("Import");
  // The first file is refused by its name, so no answer is queued for it; one left over would be
  // used up by the next case. The mixed case of x.DMN.xml must be accepted, and an unrecognized
  // message must be shown as it came.
  for (const [name, response, detail] of [
    ["x.xml", undefined, "Invalid file name, only .dmn or .dmn.xml files are supported"],
    [
      "x.dmn",
      respond("cvc-enumeration: '' is not a valid value", 400),
      "Key is not available in the imported model",
    ],
    [
      "x.DMN.xml",
      respond("cvc-enumeration-valid", 400),
      "Rule hit policy in the imported model is not supported",
    ],
    ["x.dmn", respond("enumeration: cvc-elt.1", 400), "enumeration: cvc-elt.1"],
    ["x.dmn", respond({ modelContent: {} }), "The file holds no model"],
  ] as const) {
    if (response) service.mockResolvedValueOnce(response);
    await userEvent.upload(page.getByLabelText("Upload files"), new File(["<ä/>"], name));
    await expect.element(dialog()).toHaveTextContent(`Error while processing the DMN XML file: ${detail}`);
  }
  expect(cells()).toEqual([["==", "a", "x"]]);

  service.mockResolvedValueOnce(
    respond({ modelContent: table([column("in")], [column("out")], ["!=", "b", "new"]) }),
  );
  // The file with the unsupported name comes first, so the import succeeds only if the drop passes
  // over it to right.dmn. A dispatched event doesn't fill the input, so the files have to be read
  // from the event.
  const dataTransfer = new DataTransfer();
  for (const name of ["wrong.txt", "right.dmn"]) dataTransfer.items.add(new File(["<ä/>"], name));
  find("input[type=file]").dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true }));
  await expect.element(page.getByRole("gridcell", { name: "new" })).toBeVisible();
  expect(lastRequest()[2]).toEqual({ modelType: "xml", modelContent: "PMOkLz4=" });
  expect([dialog().query(), changes]).toEqual([null, []]);
});

test("Help leads to a document that exists", async () => {
  // Brings back the real fetch, which beforeEach has replaced.
  vi.unstubAllGlobals();
  const { find } = await mountModeler();
  const response = await fetch(find("a").getAttribute("href") ?? "");
  // Checks the content, since a development server may answer an unknown path with an HTML page
  // and a good status.
  expect((await response.text()).slice(0, 5)).toBe("%PDF-");
});

test("the separator goes with Import and Export, and Help takes no script address", async () => {
  const toolbar = { showImport: false, showExport: null, helpDocumentUrl: "javascript:alert(1)" };
  const { find } = await mountModeler({ configuration: { toolbar } });
  // A remaining separator would add a null to this list, so the comparison covers it too.
  expect([...find(".decision-toolbar").children].map((item) => item.ariaLabel)).toEqual(["Validate", "Help"]);
  expect(find("a")).not.toHaveAttribute("href");
});
