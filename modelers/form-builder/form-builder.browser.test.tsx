/*
 * Runs the form builder in a real browser, with `fetch` stubbed and a new shadow root for each
 * test. The service tests call its methods directly and check the requests sent and the forms
 * cached. The editor test plays the owner of the fields: it renders them, feeds each change back
 * in, and works the popover by mouse and keyboard.
 */
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import {
  FormBuilderElement,
  FormBuilderService,
  type FormBuilderState,
  type FormElement,
} from "#modelers/form-builder";
import { createStyleSheet } from "#modelers/kit";

const fetchMock = vi.fn<typeof fetch>();
let root: ShadowRoot;

beforeEach(() => {
  vi.stubGlobal("fetch", fetchMock);
  root = document.body.appendChild(document.createElement("div")).attachShadow({ mode: "open" });
});
// The mock is shared by all tests, so its calls and prepared answers must be cleared here or they
// would leak into the next test.
afterEach(() => {
  root.host.remove();
  vi.unstubAllGlobals();
  fetchMock.mockReset();
});

describe("the service", () => {
  // The active tab starts as "outcomes", not "design", so that a save that fails to restore it is
  // noticed.
  function createService(formItems: FormElement[] = []) {
    const state: FormBuilderState = {
      currentForm: { id: "7", description: "Earlier" },
      formItems,
      currentOutcomes: [{ name: "Accept" }],
      formBuilder: { activeTab: "outcomes" },
    };
    return {
      state,
      service: new FormBuilderService({ state, root, getFormModelUrl: (id) => `/forms/${id}` }),
    };
  }

  test("saves a form without private members, with a thumbnail of the canvas section", async () => {
    root.innerHTML = '<div id="canvasSection" style="width: 600px; height: 400px; background: #f00"></div>';
    // Kept in a variable to check after the save that `_open` was left out of a copy and not
    // deleted from the screen's own field.
    const nested = { id: "n", _open: true };
    const { state, service } = createService([
      { name: "First Name", _drag: 1, fields: { left: [nested] } },
      { id: "Own", overrideId: true },
      {},
    ]);
    const [saved, failed] = [vi.fn(), vi.fn()];
    fetchMock.mockResolvedValueOnce(new Response());
    // The empty description must leave "Earlier" in place.
    await service.saveForm({ comment: "New" }, "Claim", "claim", "", saved, failed);

    const [url, init] = fetchMock.mock.calls[0] ?? [];
    const { formImageBase64, ...body } = JSON.parse(String(init?.body));
    // The three fields cover an id derived from the name, an overridden id, and a field with
    // neither, which is numbered by its index, here 2.
    const fields = [
      { id: "firstname", name: "First Name", fields: { left: [{ id: "n" }] } },
      { id: "Own", overrideId: true },
      { id: "field2" },
    ];
    const names = { name: "Claim", key: "claim" };
    const formDefinition = { ...names, fields, outcomes: [{ name: "Accept" }] };
    expect([url, init?.method]).toEqual(["/forms/7", "PUT"]);
    expect(body).toEqual({
      comment: "New",
      formRepresentation: { id: "7", description: "Earlier", ...names, formDefinition },
    });
    expect([nested._open, state.formBuilder.activeTab]).toEqual([true, "outcomes"]);

    const image = Object.assign(new Image(), { src: formImageBase64 });
    await image.decode();
    // The 600 by 400 section is scaled to a width of 300, so its height is 400 * 300 / 600 = 200.
    // A red pixel near the bottom right corner shows that the section was shrunk and not cropped.
    const context = new OffscreenCanvas(300, 200).getContext("2d");
    context?.drawImage(image, 0, 0);
    expect([image.width, image.height, ...(context?.getImageData(290, 190, 1, 1).data ?? [])]).toEqual([
      300, 200, 255, 0, 0, 255,
    ]);

    fetchMock.mockResolvedValueOnce(Response.json({ message: "Locked" }, { status: 409 }));
    await service.saveForm({}, "Claim", "claim", "", saved, failed);
    // Both mocks also saw the first save: `saved` keeps its one call without arguments, and
    // `failed` gets just the body of the 409.
    expect([saved.mock.calls, failed.mock.calls]).toEqual([[[]], [[{ message: "Locked" }]]]);
  });

  test("lists the forms known at a step, each once and sorted; a failed reload keeps the cached form", async () => {
    const { service } = createService();
    // The answer for "gone" has a valid body, so its 404 status alone must keep it out of the
    // cache.
    fetchMock.mockImplementation(async (url) => {
      const id = String(url).replace("/forms/", "");
      const formDefinition = { outcomes: [{ name: "b" }, { name: "A" }], fields: [{ id: "z" }, { id: "y" }] };
      return Response.json({ id, name: id, formDefinition }, { status: id === "gone" ? 404 : 200 });
    });
    const attached = { __startform: "Start", one: "claim", two: "claim", three: "Audit" };
    for (const [step, id] of Object.entries(attached)) await service.updateFormsCache(step, { id });
    await service.updateFormsCache("three", { id: "gone" });
    const steps = ["one", "two", "three"].map((id) => ({ id }));
    const namesAt = (step?: string) =>
      service
        .getFormsForStep(steps, step)
        .map(({ name }) => name)
        .join();
    // Step "one" has nothing before it but the start form. "three" follows two steps that share
    // "claim", which is listed once. "other" is not among the steps, so all of their forms count.
    expect(["__startform", undefined, "one", "three", "other"].map(namesAt)).toEqual([
      "",
      "Start",
      "Start",
      "claim,Start",
      "Audit,claim,Start",
    ]);
    // Outcomes are sorted without regard to case, while fields keep the order of the form.
    expect(service.getFormOutcomesForForm("Audit")).toEqual([{ name: "A" }, { name: "b" }]);
    expect(service.getFormFieldsForForm("Audit")).toEqual([{ id: "z" }, { id: "y" }]);

    // Not awaited, so the next call becomes the latest request for the step while this one is
    // pending. The late answer must then be dropped, or the removed form would come back.
    const overtaken = service.updateFormsCache("three", { id: "Late" });
    await service.updateFormsCache("three", {});
    await overtaken;
    expect(namesAt("other")).toBe("claim,Start");
  });
});

test("the field editor edits options and ids, and reports a read-only field's new display type", async () => {
  let items: FormElement[] = [
    { id: "kind", name: "Kind", type: "dropdown" },
    { name: "Copy", type: "readonly", params: { field: { id: "old", type: "text" } } },
  ];
  function setFields(fields: FormElement[]) {
    items = fields;
    // The key must survive edits: a key made from the name or id would change while typing,
    // remount the element and close its popover.
    const elements = fields.map((field, index) => (
      <FormBuilderElement
        key={field.type}
        formElement={field}
        formItems={fields}
        onChange={(next) => setFields(fields.with(index, next))}
        removeFormElement={() => setFields(fields.toSpliced(index, 1))}
      />
    ));
    // `view` is assigned further down, so `setFields` must not be called before that.
    view.render(elements);
  }
  root.adoptedStyleSheets = [createStyleSheet()];
  const container = root.appendChild(
    Object.assign(document.createElement("div"), { className: "qv-modeler" }),
  );
  const view = createRoot(container);
  onTestFinished(() => view.unmount());
  setFields(items);
  const changed = vi.fn();
  // The event bubbles but isn't composed, so it can be heard on the shadow root but not outside
  // it.
  root.addEventListener("readonly-field-referenced-field-changed", (event) =>
    changed((event as CustomEvent).detail),
  );

  await page.getByRole("button", { name: "Edit Kind" }).click();
  expect(
    page
      .getByRole("tab")
      .elements()
      .map((tab) => tab.textContent),
  ).toEqual(["General", "Options"]);
  // The id input is disabled until the override is on.
  await page.getByRole("switch", { name: "Override id" }).click();
  await page.getByLabelText("Id", { exact: true }).fill("my. id");
  await page.getByRole("tab", { name: "Options" }).click();
  await page.getByLabelText("New option").click();
  // The second Enter makes "Car" the default. Escape closes the popover, which reports nothing for
  // a dropdown.
  await userEvent.keyboard("Car{Enter}Home{Enter}{Escape}");
  expect(items[0]).toMatchObject({ id: "my id", options: [{ name: "Car" }, { name: "Home" }], value: "Car" });

  await page.getByRole("button", { name: "Edit Copy" }).click();
  // The field takes over the name "Kind", and its display type goes from "text" to "dropdown"; the
  // event follows on closing.
  await page.getByLabelText("Displayed field").selectOptions("Kind");
  await userEvent.keyboard("{Escape}");
  expect(changed.mock.calls).toEqual([
    [{ formElement: expect.objectContaining({ name: "Kind" }), originalDisplayFieldType: "text" }],
  ]);
});
