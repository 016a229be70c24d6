/*
 * Runs the case modeler in a browser page, at times beside a workflow modeler, and checks what a
 * host sees of its properties, events and page globals. A test places an element, waits for its
 * `load` event and then looks into its shadow root. With `load-user-config` the element waits for
 * `initialize`; with `standalone` or `id` it starts by itself. The elements share globals such as
 * `CASE`, so they are removed after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Edit } from "#diagram/shapes";
import type { ModelerElement } from "#modelers/frame";
import { defineWorkflowModeler } from "#modelers/workflow";
import { getDefaultCASEJson } from "./define.ts";

// Importing define.ts registers `case-modeler`, but the workflow tag needs this call before
// `place` can create a working element.
await defineWorkflowModeler();

const taskId = "#svg-sid-4A12CDA7-D0F3-45FB-BB39-5BAFB84D594B";

beforeEach(() => page.viewport(1400, 900));
afterEach(() => {
  for (const modeler of document.querySelectorAll("case-modeler, workflow-modeler")) modeler.remove();
  vi.unstubAllGlobals();
});

function place<Tag extends "case-modeler" | "workflow-modeler">(tag: Tag, attribute = "load-user-config") {
  const modeler = document.createElement(tag);
  modeler.setAttribute(attribute, "");
  modeler.style.height = "440px";
  document.body.append(modeler);
  return modeler;
}

/**
 * Call this before the event comes, or the promise never settles. It covers one load, so a test
 * that assigns another model calls it again.
 */
const loaded = (modeler: ModelerElement) =>
  new Promise((resolve) => modeler.addEventListener("load", resolve, { once: true }));
/**
 * The cast hides a missing element: without a match the result is null, which several tests
 * expect.
 */
const find = ({ shadowRoot }: ModelerElement, selector: string) =>
  shadowRoot?.querySelector(selector) as HTMLElement;
const tool = (modeler: ModelerElement, name: string) =>
  find(modeler, `#editor-toolbar [aria-label="${name}"]`);
const global = (name: string) => Reflect.get(globalThis, name);

async function deleteShape(modeler: ModelerElement, selector: string): Promise<void> {
  await userEvent.click(find(modeler, selector));
  await userEvent.keyboard("{Delete}");
}

test("standalone, it shows its header, the services and the start model, with all properties in one list", async () => {
  const modeler = place("case-modeler", "standalone");
  await loaded(modeler);
  expect(find(modeler, "#main-header .logo-content").textContent).toBe("Workflow ServiceCMMN");
  expect(tool(modeler, "Export")).not.toBeNull();
  expect(modeler.processModelJSON).toMatchObject({
    properties: { case_id: "MyCase" },
    childShapes: [{ bounds: { lowerRight: { x: 1158, y: 570 } } }],
  });
  expect(modeler.defaultModel).toMatchObject({
    childShapes: [{ bounds: { lowerRight: { x: 1158, y: 754 } } }],
  });
  expect(find(modeler, "[role=tab]")).toBeNull();
  // `$$` joins its selectors into one query, so matches come in document order: the header is
  // named second but comes first.
  expect(global("$$")("[data-property=channelkey]", "#main-header")).toEqual([
    find(modeler, "#main-header"),
    find(modeler, "[data-property=channelkey]"),
  ]);
  expect(global("CASE").editorManager.getStencilSetName()).toBe("cmmn1.1");
  expect(global("EDITOR").UTIL.extractSortedSteps()).toEqual([]);
});

test("a lazy start merges the host's configuration once, and opens the last model assigned before it", async () => {
  const modeler = place("case-modeler");
  modeler.undo();
  modeler.processModelJSON = modeler.defaultModel;
  modeler.processModelJSON = JSON.parse(getDefaultCASEJson("claim", "Claim", "claims")).model;
  expect(modeler.paletteJSON).toBeNull();
  modeler.initialize({ showCut: false, showAdvanced: true });
  expect(modeler.initialize({ showCopy: false })).toBeUndefined();
  await loaded(modeler);
  expect(modeler.paletteJSON).toBeUndefined();
  // The first call hid Cut. Copy is still there, so the second call's `showCopy: false` was
  // ignored. Export, which the standalone element shows, is absent here.
  expect(["Cut", "Copy", "Export"].filter((name) => tool(modeler, name))).toEqual(["Copy"]);
  expect(find(modeler, "[role=tablist]").textContent).toBe("BasicAdvanced");
  expect(modeler.processModelJSON?.properties).toMatchObject({ case_id: "claim", case_namespace: "claims" });
});

test("the host hears of changes, and undoes, redoes and resets until it unloads the model", async () => {
  const modeler = place("case-modeler", "id");
  const states: unknown[] = [];
  modeler.addEventListener("change", (event) => states.push(Reflect.get(event, "data").isInitialState));
  await loaded(modeler);
  await deleteShape(modeler, taskId);
  modeler.undo();
  modeler.dispatchEvent(new Event("redo"));
  // Deleting leaves the initial state (false), undo returns to it (true), and the redo event
  // leaves it again (false).
  expect(states).toEqual([false, true, false]);

  // The redo left the task deleted. After unloading, nothing listens for the reset event, so the
  // history survives `resetUndoRedo` and the undo brings the task back.
  modeler.unloadProcessModel();
  modeler.resetUndoRedo();
  modeler.undo();
  expect(find(modeler, taskId)).not.toBeNull();

  // With a new model the reset works again: it empties the history, so the undo finds nothing and
  // the task stays deleted.
  modeler.processModelJSON = modeler.defaultModel;
  await loaded(modeler);
  await deleteShape(modeler, taskId);
  modeler.resetUndoRedo();
  modeler.undo();
  expect(find(modeler, taskId)).toBeNull();
});

test("the plan model acts as the canvas: a drag in it frames shapes, and going to it keeps its name in view", async () => {
  const modeler = place("case-modeler", "id");
  await loaded(modeler);
  const plan = find(modeler, "#svg-casePlanModel [id$=bg_frame]");
  const { left, top } = plan.getBoundingClientRect();
  // The pointer goes from (300, 150) up and left to (60, 12), a box of 240 by 138 pixels inside
  // the plan. The title then names the task, so the drag selected it.
  await userEvent.dragAndDrop(plan, plan, {
    sourcePosition: { x: 300, y: 150 },
    targetPosition: { x: 60, y: 12 },
  });
  expect(find(modeler, ".selected-item-title").textContent).toBe("Task");
  global("CASE").editorManager.navigateTo("casePlanModel");
  expect(plan.getBoundingClientRect()).toMatchObject({ left, top });
});

test("a plan model's long name is drawn smaller, so that it stays in the tab", async () => {
  const modeler = place("case-modeler", "id");
  await loaded(modeler);
  const { editorManager } = global("CASE");
  const plan = editorManager.getChildShapeByResourceId("casePlanModel");
  const execute = (edit: Edit) =>
    edit.setProperty(plan, "diagram-name", "All that follows from it ".repeat(9));
  editorManager.executeCommands([{ execute }]);
  const [tab, name] = ["path", "text"].map((part) =>
    find(modeler, `#svg-casePlanModel ${part}`).getBoundingClientRect(),
  );
  // NaN fails every comparison, so a missing rectangle can't pass. The name may reach one pixel
  // below the tab.
  expect(name?.top).toBeGreaterThanOrEqual(tab?.top ?? Number.NaN);
  expect(name?.bottom).toBeLessThanOrEqual((tab?.bottom ?? Number.NaN) + 1);
});

test("showErrors(null) validates the model, and a failed validation isn't shown as valid", async () => {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => new Response("", { status: 500 }));
  vi.stubGlobal("fetch", fetch);
  const modeler = place("case-modeler", "id");
  await loaded(modeler);
  modeler.populateEndpoints({ validateProcessModel: "/check" });
  modeler.showErrors(null);
  await expect.element(page.getByRole("dialog")).toHaveTextContent("The model couldn't be checked.");
  expect(
    fetch.mock.calls.map(([url, { headers }]) => [url, new Headers(headers).get("Content-Type")]),
  ).toEqual([["/check", "application/json;charset=utf-8"]]);
});

test("a case keeps one plan model, and a criterion changes only into a kind that its host takes", async () => {
  const modeler = place("case-modeler", "id");
  await loaded(modeler);
  const { editorManager } = global("CASE");
  const add = (stencil: string) => userEvent.click(find(modeler, `[data-stencil=${stencil}]`));
  await add("Milestone");
  await page.getByRole("button", { name: "Sentries" }).click();
  await add("EntryCriterion");
  await expect.element(page.getByRole("heading", { name: "Entry criterion" })).toBeVisible();
  // The delete button proves that the selected criterion's buttons are drawn, so the missing morph
  // button means that a milestone takes no other kind.
  expect(find(modeler, ".delete-button")).not.toBeNull();
  expect(find(modeler, ".morph-button")).toBeNull();

  editorManager.navigateTo("casePlanModel");
  editorManager.run("copy");
  editorManager.run("paste");
  expect(modeler.processModelJSON?.childShapes).toHaveLength(1);
  await expect.element(page.getByText(`The diagram can't have another "Case plan model".`)).toBeVisible();
});

test("a host's stylesheet sets the design tokens of a dialog, and a toast above it can be dismissed", async () => {
  const modeler = place("case-modeler");
  const rules = ".qv-modeler { --yelq-typography-text-color-primary: rgb(1, 2, 3) }";
  modeler.initialize({ customCSSURL: `data:text/css,${rules}` });
  await loaded(modeler);
  modeler.showErrors({ validationErrors: [] });
  await expect.element(page.getByRole("dialog").getByRole("heading")).toHaveStyle("color: rgb(1, 2, 3)");

  const { toastService } = global("CASE").editorManager;
  // They would go by themselves after a while.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  // Both toasts start their timers on the fake clock, so neither vanishes before the click. The
  // real clock has to be back for the assertions below, which poll.
  toastService.error("First");
  toastService.error("Second");
  vi.useRealTimers();
  // The next dialog comes up over the toast.
  modeler.showErrors({ validationErrors: [] });
  await page.getByRole("button", { name: "Dismiss" }).click();
  await expect.element(page.getByRole("dialog").getByRole("alert")).toHaveTextContent("First");
});

test("each modeler has its icons at the code points that hosts' stylesheets name", async () => {
  const modelers = [place("workflow-modeler"), place("case-modeler")];
  for (const modeler of modelers) modeler.initialize();
  await Promise.all(modelers.map(loaded));
  // The icon has to stand in the shadow tree, where the modeler's style sheets apply. The computed
  // `content` includes its quotes.
  const look = (modeler: ModelerElement, name: string) => {
    const icon = document.createElement("i");
    icon.className = `qv-icons qv-icon-${name}`;
    find(modeler, "#main").append(icon);
    return getComputedStyle(icon, "::before");
  };
  const [workflow, plan] = modelers.map((modeler) =>
    ["delete", "caret_down", "type_user"].map((name) => look(modeler, name)),
  );
  // `delete` has one code point in both fonts, but `caret_down` is f10c in the workflow's and f10b
  // in the case's, so the two fonts must stay apart.
  expect(workflow?.slice(0, 2).map(({ content }) => content)).toEqual(['"\uf102"', '"\uf10c"']);
  expect(plan?.map(({ content }) => content)).toEqual(['"\uf102"', '"\uf10b"', '"\uf17c"']);
  // `load` gives the matching font faces, or an empty list if none has that family.
  for (const family of ["qv-icons", workflow?.[0]?.fontFamily, plan?.[0]?.fontFamily]) {
    expect(await document.fonts.load(`16px ${family}`, "\uf102")).not.toEqual([]);
  }
});

test("a workflow and a case modeler in one page keep their keys, histories and providers apart", async () => {
  const modelers = [place("workflow-modeler"), place("case-modeler")] as const;
  const [workflow, plan] = modelers;
  const providers = modelers.map((modeler) => {
    modeler.initialize({ showTargetNameSpaceAsDropdown: true });
    return modeler.registerNameSpaceProvider(vi.fn(() => []));
  });
  await Promise.all(modelers.map(loaded));
  for (const provider of providers) await vi.waitFor(() => expect(provider).toHaveBeenCalled());

  await deleteShape(workflow, "#svg-startEvent1");
  await deleteShape(plan, taskId);
  // This reset must leave the case's history alone. The keys go to the case modeler, which was
  // clicked last, so its task returns while the start event stays deleted.
  workflow.resetUndoRedo();
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
  expect([find(workflow, "#svg-startEvent1"), find(plan, taskId)].map(Boolean)).toEqual([false, true]);

  // The globals describe the modeler placed last, with a canvas height of 670. Removing it hands
  // them back to the workflow modeler, with 1050.
  expect(global("DIAGRAM")).toMatchObject({ CONFIG: { CANVAS_HEIGHT: 670 } });
  plan.remove();
  expect(global("rootEle")).toBe(workflow.shadowRoot);
  expect(global("DIAGRAM")).toMatchObject({ CONFIG: { CANVAS_HEIGHT: 1050 } });
  // The case modeler marks `getNameSpacesFn` as lasting, so its provider stays after the element
  // has gone.
  expect(global("getNameSpacesFn")).toBe(providers[1]);
});
