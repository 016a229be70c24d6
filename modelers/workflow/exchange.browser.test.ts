/*
 * Exercises validation, export and import of the workflow modeler in a browser, with `fetch`
 * replaced by a mock that a test feeds one answer per expected request. Before a test, a fresh
 * element with a one-task model is put into the page and its load event awaited; afterwards page,
 * globals and mock are cleared. The tests press buttons by name, then compare the dialog's text,
 * the recorded requests and the model that the element returns.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { WorkflowModelerElement } from "./element.ts";
import "./define.ts";

/**
 * The element gets this very object, so changing `Authorization` in place reaches the next request
 * without a new `initialize`. The object outlives a test, which is why the old value is put back
 * at the end.
 */
const headers: Record<string, string> = { Authorization: "Bearer old" };
const asked = vi.fn<typeof fetch>();
let element: WorkflowModelerElement;

/**
 * Gives a function that builds the response when called, as a response's body can be read just
 * once. Strings go out as they are, so `<html>` makes an answer that isn't JSON; other values are
 * serialized.
 */
const answer =
  (body: unknown, status = 200) =>
  async () =>
    new Response(typeof body === "string" ? body : JSON.stringify(body), { status });
const sent = () =>
  asked.mock.calls.map(([url, init]) => [
    url,
    new Headers(init?.headers).get("Authorization"),
    JSON.parse(String(init?.body)),
  ]);
const press = (name: string) => userEvent.click(page.getByRole("button", { name, exact: true }));
const dialog = () => page.getByRole("dialog");
/**
 * The file has no media type, so an import can't rely on one. The ä takes two bytes in UTF-8, so a
 * wrong encoding would show in the Base64 text.
 */
const choose = (name: string) =>
  userEvent.upload(page.getByLabelText("BPMN file"), new File(["<ä/>"], name, { type: "" }));

beforeEach(async () => {
  await page.viewport(1200, 800);
  vi.stubGlobal("fetch", asked);
  element = document.createElement("workflow-modeler");
  element.setAttribute("load-user-config", "");
  element.style.height = "700px";
  document.body.append(element);
  element.initialize({
    showValidation: true,
    showExport: true,
    showImport: true,
    endPointURLs: { validateProcessModel: "/check", headers },
  });
  element.processModelJSON = {
    properties: { name: "Two words", process_namespace: { id: "claims", name: "Claims" } },
    childShapes: [
      {
        resourceId: "task",
        stencil: { id: "UserTask" },
        bounds: { upperLeft: { x: 100, y: 100 }, lowerRight: { x: 200, y: 180 } },
      },
    ],
  };
  // The listener is added in the same run as the assignment above, so a load event that is raised
  // later isn't missed.
  await new Promise((resolve) => element.addEventListener("load", resolve, { once: true }));
});
afterEach(() => {
  document.body.replaceChildren();
  vi.unstubAllGlobals();
  // Drops unused one-time answers along with the recorded calls; a leftover one would answer the
  // next test's first request.
  asked.mockReset();
});

test("a validation answer that is no issue list is a failure that can be retried", async () => {
  asked.mockImplementationOnce(answer("<html>"));
  await press("Validate");
  await expect.element(dialog()).toHaveTextContent("couldn't be checked");
  headers.Authorization = "Bearer new";
  asked.mockImplementationOnce(answer({ message: "Signed out" }, 401));
  await press("Try again");
  await expect.element(dialog()).toHaveTextContent("Signed out");
  // Status 400 doesn't count as a failure here, because the body holds `validationErrors`. The
  // entry for `task` is shown as "User task", and "id" in its description as "name".
  asked.mockImplementationOnce(
    answer({ validationErrors: [{ activityId: "task", defaultDescription: "The id of it" }] }, 400),
  );
  await press("Try again");
  await expect.element(dialog()).toHaveTextContent("User task" + "The name of it" + "Critical");
  expect(sent()).toEqual([
    ["/check", "Bearer old", { modelType: "json", modelContent: element.processModelJSON }],
    ["/check", "Bearer new", expect.anything()],
    ["/check", "Bearer new", expect.anything()],
  ]);
  headers.Authorization = "Bearer old";
});

test("a model is exported with its namespace's id, and offered as XML once there is some", async () => {
  // The JSON text appears although the single queued answer is a 500; that failure shows on the
  // XML tab and can be retried there.
  asked.mockImplementationOnce(answer({}, 500));
  await press("Export");
  await expect.element(page.getByText('"process_namespace": "claims"')).toBeVisible();
  await userEvent.click(page.getByRole("tab", { name: "XML" }));
  await expect.element(dialog()).toHaveTextContent("couldn't be converted");
  await expect.element(page.getByRole("button", { name: "Download XML" })).toBeDisabled();
  asked.mockImplementationOnce(answer({ modelContent: "PMOkLz4=" }));
  await press("Try again");
  await expect.element(page.getByText("<ä/>")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Download XML" })).toBeEnabled();
  expect(sent()[0]?.[2].modelContent.properties).toMatchObject({ process_namespace: "claims" });
  expect(element.shadowRoot?.getElementById("xmlEnconded")).toHaveValue("PMOkLz4=");

  // Each tab remembers whether its own text was copied.
  await press("Copy as Base64");
  await userEvent.click(page.getByRole("tab", { name: "JSON" }));
  await expect.element(dialog().getByRole("button", { name: "Copy" })).toBeEnabled();
  await userEvent.click(page.getByRole("tab", { name: "XML" }));
  await expect.element(page.getByRole("button", { name: "Copied" })).toBeDisabled();
});

test("an imported file replaces the model only if a model comes back", async () => {
  const before = element.processModelJSON;
  await press("Import");
  // A list with entries ends the import after one request. Line and column are appended where they
  // are given, and column 0 counts as given.
  asked.mockImplementationOnce(
    answer([
      { validatorSetName: "XML parsing", problem: "Line 3: no end" },
      { defaultDescription: "Odd.", xmlLineNumber: 5, xmlColumnNumber: 0 },
      { validatorSetName: "XML parsing", problem: "No start", xmlLineNumber: 9, xmlColumnNumber: 1 },
    ]),
  );
  await choose("a.bpmn");
  await expect
    .element(page.getByRole("alert"))
    .toHaveTextContent("Line 3: no end Odd., line no: 5, column no: 0 No start, line no: 9, column no: 1");
  for (const body of [
    {},
    { modelContent: { childShapes: [{ resourceId: "x", stencil: { id: "Rocket" } }] } },
  ]) {
    // An empty issue list lets the import go on to a second request, whose answer should hold the
    // model. Without `modelContent` it can't be read; with an unknown stencil, the message names
    // that stencil.
    asked.mockImplementationOnce(answer([])).mockImplementationOnce(answer(body));
    await choose("a.bpmn");
    await expect
      .element(page.getByRole("alert"))
      .toHaveTextContent("modelContent" in body ? "Rocket" : "can't be read");
  }
  asked.mockImplementationOnce(answer([])).mockImplementationOnce(answer({ childShapes: [] }, 500));
  await choose("a.bpmn");
  await expect.element(page.getByRole("alert")).toHaveTextContent("answered 500");
  expect(element.processModelJSON).toEqual(before);
  expect(element.shadowRoot?.activeElement?.closest("dialog")).toBeTruthy();

  const loaded = vi.fn();
  element.addEventListener("load", loaded);
  const changed = vi.fn();
  element.addEventListener("change", changed);
  asked
    .mockImplementationOnce(answer([]))
    .mockImplementationOnce(answer({ modelContent: { properties: { name: "New" }, childShapes: [] } }));
  await choose("a.bpmn");
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledOnce());
  expect(element.processModelJSON?.properties?.name).toBe("New");
  expect(changed.mock.lastCall?.[0].data).toEqual({ isInitialState: false });
  // The model content is the Base64 form of the UTF-8 bytes of `<ä/>`, the chosen file's text.
  expect(sent().at(-1)?.[2]).toEqual({ modelType: "xml", modelContent: "PMOkLz4=" });
  await expect.element(dialog()).not.toBeInTheDocument();
});

test("an import lists what the service has changed", async () => {
  const warnings = [{ activityName: "Retry", defaultDescription: "Had a loop.", warning: true }];
  await press("Import");
  asked
    .mockImplementationOnce(answer([]))
    .mockImplementationOnce(answer({ modelContent: { childShapes: [] }, warnings }));
  await choose("a.bpmn");
  await expect.element(dialog()).toHaveTextContent(/What the import changed.*Retry.*Had a loop\./);
});

test("a stopped import changes nothing, whenever the service answers", async () => {
  const before = element.processModelJSON;
  let end: (response: Response) => void = () => {};
  // Keeps the first request open, so that Stop is pressed while it waits. `end` then delivers the
  // empty list that would otherwise lead to the second request.
  asked.mockImplementationOnce(() => new Promise((resolve) => (end = resolve)));
  await press("Import");
  await choose("a.bpmn");
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce());
  await press("Stop");
  end(new Response("[]"));
  await expect.element(page.getByLabelText("BPMN file")).toBeInTheDocument();
  expect(asked).toHaveBeenCalledOnce();
  expect(element.processModelJSON).toEqual(before);
});
