/*
 * Checks what a host page can rely on when it embeds the workflow modeler: the element's
 * properties and methods, the page-wide event bus, toolbar and editor manager, and the globals for
 * popups. A test usually calls `open`, which resolves once the model has loaded, then acts through
 * real clicks and keys or through the host's interface. Results are read from the element's model,
 * its shadow root, the document title and the URL hash. Since the bus and the toolbar belong to
 * the page and not to an element, what a test adds to them lasts beyond it unless it is taken
 * away.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DiagramJson, EditCommand } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";
import type { ModelerConfig } from "#modelers/frame";
import { type WorkflowModelerElement, workflowPage } from "./element.ts";
import "./define.ts";

/**
 * Shared by the modelers on the page; with two of them open, `TOOLBAR_CONFIG` shows the state of
 * the latest.
 */
const { eventBus, TOOLBAR_CONFIG } = workflowPage;

/**
 * Assigned by reference in `open`, so a test can hand over the identical object again or a copy of
 * it. Tests that need variations spread it and leave this one unchanged.
 */
const model: DiagramJson = {
  properties: { process_id: "claim" },
  childShapes: [
    {
      resourceId: "task",
      stencil: { id: "UserTask" },
      bounds: { upperLeft: { x: 100, y: 100 }, lowerRight: { x: 200, y: 180 } },
    },
  ],
};

/**
 * `initialize` comes before the model is assigned, and the listener is added in the same run,
 * ahead of a later `modelerLoaded`. The small height leaves the property panel something to
 * scroll.
 */
async function open(
  config?: Partial<ModelerConfig>,
  json: object | string = model,
): Promise<WorkflowModelerElement> {
  const element = document.createElement("workflow-modeler");
  element.setAttribute("load-user-config", "");
  element.style.height = "380px";
  document.body.append(element);
  element.initialize(config);
  element.processModelJSON = json;
  await new Promise((resolve) =>
    element.shadowRoot?.addEventListener("modelerLoaded", resolve, { once: true }),
  );
  return element;
}

/**
 * Looks into one shadow root only; nested elements with their own root need a second `find`. The
 * cast hides that a missing element gives null, which some tests check for.
 */
const find = ({ shadowRoot }: HTMLElement, selector: string) =>
  shadowRoot?.querySelector(selector) as HTMLElement;
const button = (name: string) => page.getByRole("button", { name, exact: true });
const css = (rules: string) => `data:text/css,${encodeURIComponent(rules)}`;

/**
 * The tests' usual way to make an unsaved change: the model goes from one shape to none and the
 * title gets its asterisk.
 */
async function deleteTask(element: HTMLElement): Promise<void> {
  await userEvent.click(find(element, "#svg-task"));
  await userEvent.keyboard("{Delete}");
}

beforeEach(() => page.viewport(1200, 800));
afterEach(() => {
  // The modelers go first, because one with unsaved changes holds back a change of the hash.
  document.body.replaceChildren();
  location.hash = "";
});

test("a reset on the bus reaches the latest modeler; an element's own reset leaves the others alone", async () => {
  const [first, second] = [await open(), await open()];
  const changes = vi.fn();
  second.shadowRoot?.addEventListener("modelChange", (event) => changes((event as CustomEvent).detail));
  const undoItem = TOOLBAR_CONFIG.items.find(({ action }) => action === "WORKFLOW.TOOLBAR.ACTIONS.undo");
  await deleteTask(second);
  // `first` has no edits and isn't the latest, so its reset must leave the undo button and the
  // title's asterisk, which belong to `second`, as they are.
  first.resetUndoRedo();
  expect([undoItem?.enabled, document.title[0]]).toEqual([true, "*"]);
  eventBus.dispatch(eventBus.EVENT_TYPE_UNDO_REDO_RESET, {});
  expect([undoItem?.enabled, document.title.startsWith("*")]).toEqual([false, false]);
  // The single entry comes from the deletion; neither reset is reported as a change of the model.
  expect(changes.mock.calls).toEqual([[{ isInitialState: false }]]);
});

test("assigning the same object again keeps the edits; an equal copy reopens the model", async () => {
  const element = await open();
  await deleteTask(element);
  // Identity decides here: the object is the one that was opened, so nothing is reloaded and the
  // deleted task stays away. The clone below has equal contents but opens anew, which brings the
  // task back.
  element.processModelJSON = model;
  expect(element.processModelJSON?.childShapes).toHaveLength(0);
  element.processModelJSON = structuredClone(model);
  expect(element.processModelJSON?.childShapes).toHaveLength(1);
});

test("a model that was read can be given back: unchanged it keeps the undo steps, changed it opens, refused it stays", async () => {
  const element = await open({}, JSON.stringify(model));
  await deleteTask(element);
  const read = element.processModelJSON;
  // The element returns an object other than the one it was given, yet recognizes it when it comes
  // back unchanged. A reload would have emptied the undo steps, and `undo` couldn't restore the
  // task.
  element.processModelJSON = read;
  element.undo();
  expect(element.processModelJSON?.childShapes).toHaveLength(1);
  element.redo();
  // `redo` has removed the task again, so the count of 1 can only come from opening the altered
  // object.
  element.processModelJSON = read && Object.assign(read, { childShapes: model.childShapes });
  expect(element.processModelJSON?.childShapes).toHaveLength(1);
  Object.assign(element, { processModelJSON: "{" });
  expect(element.processModelJSON).toBe("{");
});

test("a host edits through the editor manager in one undo step, and can mark the model as saved", async () => {
  const element = await open();
  const manager = workflowPage.editorManager;
  const task = manager?.getChildShapeByResourceId("task");
  if (!manager || !task) throw new Error("The model isn't open.");
  const onEdit = vi.fn();
  manager.registerOnEvent("executeCommands", onEdit);
  const commands: EditCommand[] = [
    { execute: (edit) => edit.setProperty(task, "diagram-name", "Approve") },
    { execute: (edit) => edit.setProperty(edit.canvas, "diagram-name", "Claim") },
  ];
  manager.executeCommands(commands);
  // One call for both commands, with the same list, shows that they run as a unit and not one by
  // one.
  expect(onEdit.mock.calls).toMatchObject([[{ type: "executeCommands", commands }, undefined]]);
  expect(element.processModelJSON?.properties?.name).toBe("Claim");

  const editor = manager.getEditor();
  const saving: object | undefined = editor?.loadedPlugins.find(
    ({ type }) => type === "DIAGRAM.Plugins.Save",
  );
  // Pairs the title's asterisk with the save plugin's own answer. They agree after an edit and
  // after the saved event, but a model marked as new has changes to save without an asterisk:
  // `[false, true]`.
  const state = () => [
    document.title[0] === "*",
    saving && "hasChanges" in saving && (saving.hasChanges as () => boolean)(),
  ];
  expect(state()).toEqual([true, true]);
  manager.handleEvents({ type: Reflect.get(globalThis, "DIAGRAM").CONFIG.EVENT_SAVED });
  expect(state()).toEqual([false, false]);
  if (editor) editor.modelMetaData = { new: true };
  expect(state()).toEqual([false, true]);
});

test("a host boots its own model and palette through the editor manager, and goes into a sub-process", async () => {
  const element = await open();
  const manager = workflowPage.editorManager;
  if (!manager) throw new Error("The model isn't open.");
  expect(manager.getBaseModelData()).toMatchObject({ modelId: "1", key: "MyProcess", model });
  expect(manager.getStencilSetName()).toBe("bpmn2.0");
  expect(() => manager.setModelData({ data: { modelId: "7", model: [] } })).toThrow();

  // Works on a copy, so that the renamed stencil doesn't reach the palette that other modelers
  // use. Palette and model are both set before `bootEditor`, which opens the editor with them.
  const stencilData = structuredClone(manager.getStencilData());
  for (const stencil of stencilData.stencils) if (stencil.id === "UserTask") stencil.title = "Review";
  manager.setStencilData(stencilData);
  const inner = { ...model, childShapes: [{ resourceId: "inner", stencil: { id: "SubProcess" } }] };
  manager.setModelData({ data: { modelId: "7", name: "Claim", key: "claim", model: inner } });
  manager.bootEditor();
  await expect.element(button("Review")).toBeVisible();
  expect(element.processModelJSON?.childShapes).toMatchObject([{ resourceId: "inner" }]);

  // The id of a shape in the model is recorded as `subProcessId`. The model's own id and an
  // unknown one give a plain item, so the three steps yield one item with that key and two
  // without.
  for (const id of ["inner", "7", "unknown"]) {
    manager.edit(id);
    manager.addHistoryItem("step");
  }
  const item = { id: "7", name: "Claim", key: "claim", stepId: "step", type: "bpmnmodel" };
  expect(workflowPage.editorHistory).toEqual([{ ...item, subProcessId: "inner" }, item, item]);
});

test("a host can start again after its palette was refused", async () => {
  const element = document.createElement("workflow-modeler");
  element.setAttribute("load-user-config", "");
  document.body.append(element);
  // An empty namespace makes `initialize` throw. The element must not count as initialized after
  // that, or the next call couldn't start it.
  expect(() => element.initialize({ customPaletteJSON: { ...bpmnStencilSet, namespace: "" } })).toThrow();
  element.initialize();
  expect(element.initialized).toBe(true);
  await vi.waitFor(() => expect(find(element, "#diagramcanvas")).not.toBeNull());
});

test("in read-only mode the panel and the palette offer no edits, but the model can be exported", async () => {
  const element = await open({ showExport: true });
  eventBus.editor?.enableReadOnlyMode();
  await expect.element(button("User task")).toBeDisabled();
  await expect.element(button("Export")).toBeEnabled();
  expect(find(element, "[data-property=process_id] output")).toHaveTextContent("claim");
});

describe("the toolbar", () => {
  test("of a form model ignores the flags", async () => {
    const element = await open({ showCut: false }, { ...model, modelType: "form" });
    // `showCut: false` would hide the button for a process; with `modelType: "form"` it stays,
    // while the bend-point button and the separators are left out.
    await expect.element(button("Cut")).toBeVisible();
    expect(find(element, "#add-bendpoint-button, .toolbar-separator")).toBeNull();
  });

  test("leaves by a secondary closeEditor button, after confirming unsaved changes", async () => {
    TOOLBAR_CONFIG.secondaryItems = [
      { type: "button", title: "Leave", action: "WORKFLOW.TOOLBAR.ACTIONS.closeEditor" },
    ];
    // The list belongs to the page, so the item is removed even if the test fails; otherwise later
    // modelers would show "Leave" too.
    onTestFinished(() => void TOOLBAR_CONFIG.secondaryItems.pop());
    await deleteTask(await open());
    await button("Leave").click();
    await button("Cancel").click();
    expect(location.hash).toBe("");
    await button("Leave").click();
    await button("Discard").click();
    expect(location.hash).toBe("#/processes");
  });
});

test("a page with hash routes stays with unsaved changes until the user discards them", async () => {
  const [first, second] = [await open(), await open()];
  location.hash = "/free";
  expect(location.hash).toBe("#/free");
  await deleteTask(first);
  await deleteTask(second);
  // Both modelers have changes, so the route waits for two answers: the first Discard leaves the
  // hash at `#/free`, and the second lets it go on to `#/next`.
  location.hash = "/next";
  expect(location.hash).toBe("#/free");
  await button("Discard").click();
  expect(location.hash).toBe("#/free");
  await button("Discard").click();
  expect(location.hash).toBe("#/next");
  await deleteTask(await open());
  // Going back to the empty hash is guarded like any other route.
  location.hash = "";
  expect(location.hash, "the first page").toBe("#/next");
});

test("_internalCreateModal opens the feedback popup, traps the focus, and closes it on a route change", async () => {
  const element = await open();
  const createModal = Reflect.get(globalThis, "_internalCreateModal");
  // The query after `?` plays no part in finding the template.
  const config = { template: "editor-app/configuration/properties/feedback-popup.html?version=3" };
  const scope = { property: { title: "Name" }, send: vi.fn() };
  createModal(config, undefined, scope);
  await expect.element(button("Send")).toBeDisabled();
  // Typing works at once because the text field has the focus. Three tabs run past the last button
  // and wrap to Close; Shift+Tab wraps back to Send, which Enter then presses.
  await userEvent.keyboard("Good{Tab}{Tab}{Tab}");
  expect(element.shadowRoot?.activeElement?.ariaLabel).toBe("Close");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}{Enter}");
  expect(scope.send.mock.calls).toEqual([["Good"]]);

  createModal(config, undefined, scope);
  await userEvent.keyboard("Draft");
  // A second popup replaces the open one: the draft is gone, and the role query below finds a
  // single dialog.
  createModal(config, undefined, scope);
  await expect.element(page.getByLabelText("Feedback", { exact: true })).toHaveValue("");
  await expect.element(page.getByRole("dialog")).toBeVisible();
  location.hash = "/elsewhere";
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();

  const hostService = vi.fn();
  createModal({ template: "own?version=1", backdrop: true }, hostService);
  // A host's own modal service gets the template without its query, `backdrop: true` as "static",
  // and the shadow root as container, so that the modal opens inside the modeler.
  expect(hostService.mock.calls).toEqual([
    [{ template: "own", backdrop: "static", container: element.shadowRoot }],
  ]);
  const [replaced, last] = [{ hide: vi.fn() }, { hide: vi.fn() }];
  // The popup opened last is the one that is tracked, so a route change hides `last` and doesn't
  // touch `replaced`.
  for (const modal of [replaced, last]) createModal({ template: "own" }, () => modal, scope);
  location.hash = "/back";
  await vi.waitFor(() => expect(last.hide).toHaveBeenCalledOnce());
  expect(replaced.hide).not.toHaveBeenCalled();
});

test("the panel flags an emptied process id, and starts each selection on Basic, each tab at its top", async () => {
  const element = await open();
  await page.getByLabelText("Process id").fill("");
  await expect.element(page.getByText("This is a required field")).toBeVisible();
  await page.getByRole("tab", { name: "Advanced" }).click();
  await userEvent.click(find(element, "#svg-task"));
  await expect.element(page.getByRole("tab", { selected: true })).toHaveTextContent("Basic");
  expect(element.processModelJSON?.properties?.process_id).toBe("");
  const panel = () => find(element, ".selected-item-body");
  panel().scrollTop = 50;
  // Proves that the panel can scroll at all; without overflow, the 0 expected after the tab change
  // would mean nothing.
  expect(panel().scrollTop).toBe(50);
  await page.getByRole("tab", { name: "Advanced" }).click();
  expect(panel().scrollTop).toBe(0);
});

test("a host tints the fields by variables, and styles the access-list editor apart from the modeler", async () => {
  const element = await open({ aclCustomCSSURL: css(".tabs-header { height: 77px }") });
  element.style.setProperty("--qv-drd-properties-values-bgcolor", "rgb(1, 2, 3)");
  await page.getByRole("tab", { name: "Advanced" }).click();
  expect(getComputedStyle(find(element, ".text-form-control")).backgroundColor).toBe("rgb(1, 2, 3)");
  await userEvent.click(find(element, "[data-property=aclpermissions] button"));
  // The access-list editor has its own shadow root, hence the nested `find`. Its stylesheet loads
  // asynchronously, so the height is polled; the modeler's header has the same class and must keep
  // its height.
  await vi.waitFor(() => expect(find(find(element, "#acl-modeler"), ".tabs-header").offsetHeight).toBe(77));
  expect(find(element, ".tabs-header").offsetHeight).not.toBe(77);
});

test("a host's palette names glyphs, or images by customIconPath with customIconId", async () => {
  const customIconPath = "data:image/gif;base64,";
  // `customIconId` is what selects the image: UserTask has it and gets an `img`, while ScriptTask
  // has the same path without the id and gets the glyph that `icon` names. Other stencils spread
  // undefined, which adds nothing.
  const icons: Record<string, object> = {
    UserTask: { customIconPath, customIconId: 4 },
    ScriptTask: { customIconPath, icon: "type_agent" },
  };
  const stencils = bpmnStencilSet.stencils.map((stencil) => ({ ...stencil, ...icons[stencil.id] }));
  const element = await open({ customPaletteJSON: { ...bpmnStencilSet, stencils } });
  expect(find(element, "[data-stencil=UserTask] img")).toHaveAttribute("src", customIconPath);
  const glyph = find(element, "[data-stencil=ScriptTask] .qv-icon-type_agent");
  expect(getComputedStyle(glyph, "::before").content).toMatch(/^"[\uf101-\uf1ff]"$/);
});

test("acl-modeler works by itself: it reports the lists and their validity, and starts over when reconfigured", async () => {
  const editor = document.body.appendChild(document.createElement("acl-modeler"));
  const accessList = (role: string) => ({
    clientAccess: { roleAssignments: [{ id: "bots", name: "Bots", role }] },
    userAccess: { roleAssignments: [] },
  });
  const json = JSON.stringify({
    accessType: "clientAccess",
    aclData: [{ type: "instance", accessList: accessList("administer") }],
  });
  const details: unknown[] = [];
  for (const type of ["getAclData", "sendAclValid"])
    editor.addEventListener(type, (event) => details.push((event as CustomEvent).detail));
  editor.aclConfiguration = json;
  const prompt = page.getByText("Please select a group to start the configuration");
  await expect.element(prompt).toBeVisible();
  await page.getByRole("tab", { name: "Instances" }).click();
  await page.getByRole("checkbox", { name: "run", exact: true }).click();
  // Ticking "run" replaces the role "administer" of the one group. The new lists are reported
  // first and their validity second, here false.
  expect(details).toEqual([{ aclData: [{ type: "instance", accessList: accessList("run") }] }, false]);
  expect(() => (editor.aclConfiguration = "{")).toThrow(SyntaxError);
  // The text that failed to parse has left the earlier configuration in place, and the getter
  // returns it as an object.
  expect(editor.aclConfiguration.accessType).toBe("clientAccess");
  editor.aclConfiguration = json;
  await expect.element(prompt).toBeVisible();
});

test("a new editor is announced before it is ready, and pointer events reach hosts as the page's own", async () => {
  const element = await open();
  const heard: unknown[] = [];
  const modelName = () => workflowPage.editorManager?.getModel()?.properties?.name;
  // Added first and failing once, so the entries in `heard` also show that one listener's error
  // doesn't keep the next from being called.
  const fail = vi.fn().mockImplementationOnce(() => {
    throw new Error("The host's listener fails.");
  });
  eventBus.addListener(eventBus.EVENT_TYPE_EDITOR_LOADED, fail);
  // At this point the manager already returns the new model, but its shapes are still to come. A
  // host that registers here therefore hears `shapeadded` and the later events.
  eventBus.addListener(eventBus.EVENT_TYPE_EDITOR_LOADED, () => {
    heard.push(["loaded", modelName()]);
    for (const type of ["shapeadded", "editorloaded", "editor.init.completed"] as const)
      workflowPage.editorManager?.registerOnEvent(type, () => heard.push(type));
  });
  eventBus.addListener(eventBus.EVENT_TYPE_SELECTION_CHANGE, () => heard.push(["selection", modelName()]));
  eventBus.addListener(eventBus.EVENT_TYPE_EDITOR_READY, () => heard.push(["ready", modelName()]));
  onTestFinished(() => element.unloadProcessModel());
  element.processModelJSON = { ...model, properties: { name: "B" } };
  await vi.waitFor(() =>
    expect(heard).toEqual([
      ["loaded", "B"],
      "shapeadded",
      ["selection", "B"],
      "editorloaded",
      ["ready", "B"],
      "editor.init.completed",
    ]),
  );

  const onDoubleClick = vi.fn();
  eventBus.addListener(eventBus.EVENT_TYPE_DOUBLE_CLICK, onDoubleClick);
  await userEvent.dblClick(find(element, "#svg-task"));
  expect(onDoubleClick.mock.calls[0]?.[0]).toBeInstanceOf(MouseEvent);
});

test("an element that is put back into the page still counts as changed", async () => {
  const element = await open();
  await deleteTask(element);
  element.remove();
  // The title follows the removal with a delay, so it is polled. The element keeps its edited
  // model while it is out of the page.
  await vi.waitFor(() => expect(document.title[0]).not.toBe("*"));
  document.body.append(element);
  await vi.waitFor(() => expect(document.title[0]).toBe("*"));
  expect(element.processModelJSON?.childShapes).toHaveLength(0);
});
