/*
 * Drives the mounted modeler element in a browser, through its properties and attributes as a host
 * would and through its fields as a user would. Each test mounts its own element, then compares
 * the table read back, the visible cells and the recorded `change` events. The view is refreshed
 * in a microtask after a write, so checks of the page mostly poll, while the model can be read at
 * once.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DecisionTableJson, NamespaceEntry } from "./index.ts";
import { mountModeler } from "./testing/mounted-modeler.ts";
import { column, table } from "./testing/tables.ts";

const sample = () => table([column("age", "number")], [column("out")], ["<", "-", "x"]);
/**
 * Without `exact`, a name also matches as a part of longer ones, as "Name" does in "Display name".
 */
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const dropdown = (name: string) => page.getByRole("combobox", { name });

async function pick(name: string, option: string) {
  await userEvent.click(dropdown(name));
  await userEvent.click(page.getByRole("option", { name: option, exact: true }));
}

test("without inputs it shows the default table under the banner, and raises nothing", async () => {
  const { element, changes, cells, find } = await mountModeler();
  expect(cells()).toEqual([["==", "", ""]]);
  expect(element.decisionModel?.hitIndicator).toBe("FIRST");
  expect(find(".decision-banner")).toBeVisible();
  // `textContent` joins the header cells without a separator, hence the run-together words.
  expect(find("thead").textContent).toMatch(/New InputInput {2}- noneNew Output/);
  expect(changes).toEqual([]);
});

test("the host's configuration holds, also without a model", async () => {
  const { element } = await mountModeler({
    configuration: {
      toolbar: "0",
      modelProperties: { showName: 0, showKey: "false", showCategory: null, showNamespace: false },
      hitPolicies: { showFirstPolicy: false },
    },
  });
  // A banner or toolbar would add its own text to this list, so the labels alone prove that both
  // are gone.
  const texts = [
    ...(element.shadowRoot?.querySelectorAll(".decision-banner, .decision-toolbar, label") ?? []),
  ];
  expect(texts.map((text) => text.textContent)).toEqual([
    "Namespace",
    "Name",
    "Category",
    "Hit policy",
    "Description",
  ]);
  // The default table starts with FIRST. As that policy isn't offered here, the first layout
  // replaces it.
  expect(element.decisionModel?.hitIndicator).toBe("ANY");
});

test("render, null, a broken model and detaching", async () => {
  const { element, changes, cells } = await mountModeler({ render: "false" });
  // While rendering is off, no default table is created, so there is nothing to read.
  expect([element.decisionModel, element.shadowRoot?.childElementCount]).toEqual([null, 0]);
  element.setAttribute("render", "true");
  await expect.element(page.getByRole("grid")).toBeVisible();

  element.decisionModel = sample();
  Object.assign(element, { decisionModel: null });
  // The constructor of `Model` throws before the current model is replaced, so the sample stays.
  expect(() => Object.assign(element, { decisionModel: { rules: [] } })).toThrow();
  await expect.poll(cells).toEqual([["-- NA --", "-", "x"]]);
  expect(changes).toEqual([]);

  // Moving detaches and attaches in one go, which cancels the pending teardown.
  document.body.prepend(element);
  expect(element.decisionModel?.key).toBe("routing");
  // Nothing attaches the element again this time, so the view goes after the delay, but the model
  // remains.
  element.remove();
  await expect.poll(() => element.shadowRoot?.childElementCount).toBe(0);
  expect(element.decisionModel?.key).toBe("routing");
  document.body.append(element);
  await expect.poll(cells).toEqual([["-- NA --", "-", "x"]]);
  expect(changes).toEqual([]);
});

test("properties are stored when they are left or picked, each with one event", async () => {
  const { element, changes } = await mountModeler({ decisionModel: sample() });
  await userEvent.clear(field("Display name"));
  // The tabs leave the name, the key and the category in turn. Leaving the untouched category
  // raises an event too.
  await userEvent.keyboard("{Tab}a b{Tab}{Tab}");
  await expect.element(page.getByText("This is a required field")).toBeVisible();
  // One choice sets two properties, while its event carries the option's text.
  await pick("Hit policy", "Collect (Sum)");
  expect(element.decisionModel).toMatchObject({
    name: "",
    key: "ab",
    hitIndicator: "COLLECT",
    collectOperator: "SUM",
  });
  await pick("Hit policy", "First");
  expect(element.decisionModel).not.toHaveProperty("collectOperator");
  expect(changes).toEqual([
    { change: "name", value: "" },
    { change: "key", value: "ab" },
    { change: "category", value: "" },
    { change: "Hitpolicy", value: "Collect (Sum)" },
    { change: "Hitpolicy", value: "First" },
  ]);

  // Controlled components give back what they have read; those of Vue and Svelte wrap it.
  const focused = element.shadowRoot?.activeElement;
  // The proxy is another object with equal content. Taking it for a new model would rebuild the
  // fields and lose the focus.
  element.decisionModel = new Proxy(element.decisionModel as DecisionTableJson, {});
  // Lets a refresh run if the assignment has queued one.
  await Promise.resolve();
  // Without this check, two missing elements would pass as the same focus.
  expect(focused).toBeInstanceOf(HTMLElement);
  expect(element.shadowRoot?.activeElement).toBe(focused);
});

test("the namespace dropdown follows the latest answer and the current model", async () => {
  const { element, changes } = await mountModeler({
    decisionModel: sample(),
    configuration: { modelProperties: { showNamespaceAsDropdown: true } },
  });
  const register = (provider: () => Promise<NamespaceEntry[]>) =>
    decisonPropertiesRef?.zone.run(() => decisonPropertiesRef?.component.registerNameSpaceProvider(provider));
  // Set once the first provider is called, so that the test can answer it after the second.
  let answerLate = (_entries: NamespaceEntry[]) => {};
  register(() => new Promise((resolve) => (answerLate = resolve)));
  register(async () => [{ id: "n1", display_name: "Motor" }]);
  await expect.element(dropdown("Namespace")).toHaveValue("Invalid");
  answerLate([{ id: "claims", display_name: "Claims" }]);
  const message = page.getByText("Namespace must point to existing model");
  await userEvent.hover(message);
  await expect.element(dropdown("Namespace")).toHaveValue("Invalid");

  await pick("Namespace", "Motor");
  await expect.element(message).not.toBeInTheDocument();
  // The entry's id is stored, not the "Motor" that was picked.
  expect(changes).toEqual([{ change: "namespace", value: "n1" }]);
  element.decisionModel = { ...sample(), namespace: "" };
  await expect.element(dropdown("Namespace")).toHaveValue("");
});
