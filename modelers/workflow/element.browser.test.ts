/*
 * Runs the workflow modeler in a real browser and checks it from a host's side: attributes,
 * events, the model that can be read back, and the page's globals. Most tests `open` an element,
 * act on its shadow root with real clicks and keys, and then read `processModelJSON`. All of them
 * share one document, so window size, title and body are put back around each test. What the
 * modeler does after a delay is awaited with `vi.waitFor`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";
import { hostStencilSet, model, node } from "#diagram/testing";
import type { ModelerConfig } from "#modelers/frame";
import { type WorkflowModelerElement, workflowPage } from "./element.ts";
import "./define.ts";

/**
 * An untyped view of the globals, for those that the modeler adds to the page.
 */
const page = globalThis as unknown as Record<string, unknown>;

/**
 * Returns the element unattached, because attributes such as `load-user-config` have to be there
 * before the modeler is connected.
 */
function create(attributes: Record<string, string> = {}): WorkflowModelerElement {
  const element = document.createElement("workflow-modeler");
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.style.height = "700px";
  return element;
}

/**
 * Hears only the next `load`. Call it before that event can come, so right after the step that
 * causes it.
 */
const loaded = (element: HTMLElement) =>
  new Promise<void>((resolve) => element.addEventListener("load", () => resolve(), { once: true }));

/**
 * `load-user-config` holds the start back until `initialize`, so `config` applies from the
 * beginning. The model is assigned before the wait, and the one `load` covers both.
 */
async function open(config?: Partial<ModelerConfig>, model?: DiagramJson): Promise<WorkflowModelerElement> {
  const element = create({ "load-user-config": "" });
  document.body.append(element);
  element.initialize(config);
  if (model) element.processModelJSON = model;
  await loaded(element);
  return element;
}

/**
 * Throws instead of returning `null`, which lets `vi.waitFor` use it to retry until the element is
 * there.
 */
const inside = <Found extends Element = HTMLElement>(element: HTMLElement, selector: string): Found => {
  const found = element.shadowRoot?.querySelector<Found>(selector);
  if (!found) throw new Error(`Nothing is ${selector}.`);
  return found;
};
const field = (element: HTMLElement, id: string) => inside(element, `[data-property=${id}] textarea`);
const tools = (element: HTMLElement) =>
  Array.from(element.shadowRoot?.querySelectorAll("#editor-toolbar .btn") ?? [], (tool) => tool.ariaLabel);
/**
 * Goes through the public getter each time, so tests compare what a host would read and not what
 * is drawn.
 */
const shapes = ({ processModelJSON }: WorkflowModelerElement) => processModelJSON?.childShapes as ShapeJson[];
const names = (element: WorkflowModelerElement) => shapes(element).map(({ properties }) => properties?.name);

/**
 * One task from (100, 100) to (200, 180). The process has a name of its own, which shows whether
 * an edit reached the wrong one. The `unknown` property and the listener are there to be kept.
 */
const task = (name: string): DiagramJson => ({
  properties: { name: `Process of ${name}` },
  childShapes: [
    {
      resourceId: "task",
      stencil: { id: "UserTask" },
      properties: { name, unknown: { kept: true }, tasklisteners: { taskListeners: [{ event: "create" }] } },
      bounds: { upperLeft: { x: 100, y: 100 }, lowerRight: { x: 200, y: 180 } },
    },
  ],
});

// Some tests resize the window, and edits put a mark in the title, so both get known values first.
beforeEach(async () => {
  await screen.viewport(1200, 800);
  document.title = "Host";
});
afterEach(() => {
  document.body.replaceChildren();
});

describe("starting", () => {
  test("without a model, the canvas has one start event", async () => {
    const element = create();
    document.body.append(element);
    // Without `load-user-config` the modeler starts when it is attached. A call of `initialize`
    // after that comes too late and returns `null`.
    expect(element.initialize({ showCut: false })).toBeNull();
    await loaded(element);
    expect(element.processModelJSON).toMatchObject({
      properties: { process_id: "MyProcess" },
      childShapes: [
        {
          resourceId: "startEvent1",
          bounds: { upperLeft: { x: 100, y: 163 }, lowerRight: { x: 130, y: 193 } },
        },
      ],
    });
  });

  test("with load-user-config, waits for initialize, which works once", async () => {
    // The full toolbar is taken from a modeler with default settings, so the test needs no list of
    // tools of its own.
    const everything = tools(await open());
    const element = create({ "load-user-config": "" });
    document.body.append(element);
    expect(element.processModelJSON).toBeNull();
    element.initialize({ showCut: false });
    // The second call is ignored: Copy is still in the toolbar below, and only Cut from the first
    // call is gone.
    expect(element.initialize({ showCopy: false })).toBeNull();
    await loaded(element);
    expect(tools(element)).toEqual(everything.filter((label) => label !== "Cut"));
  });

  test("selects the shape that the page's address names, also in a hash route", async () => {
    // The parameter stands behind the `#`, in the route's own query. Decoded as a form value,
    // `my+task%21` is "my task!": the plus is a space and `%21` an exclamation mark.
    location.hash = "#/editor?tab=1&subProcessId=my+task%21";
    const [shape] = task("Approve").childShapes as ShapeJson[];
    const element = await open({}, { childShapes: [{ ...shape, resourceId: "my task!" } as ShapeJson] });
    expect(inside(element, ".property-section-header").textContent).toBe("Approve");
    // The address outlives the test, and later modelers would read it too.
    location.hash = "";
  });

  // The attribute is rewritten to "true" or "false". An empty value, as in `<workflow-modeler
  // standalone>`, counts as true; "yes" and an absent attribute count as false.
  test.each([
    ["", "true", true],
    ["yes", "false", false],
    [undefined, "false", false],
  ])("standalone %j becomes %s", async (given, expected, hasHeader) => {
    const element = create(given === undefined ? {} : { standalone: given });
    document.body.append(element);
    expect(element.getAttribute("standalone")).toBe(expected);
    await loaded(element);
    expect(element.shadowRoot?.querySelector("#main-header") !== null).toBe(hasHeader);
  });
});

describe("the model", () => {
  test("can be read in the one `load` that follows each assignment", async () => {
    const element = create({ "load-user-config": "" });
    const heard: unknown[] = [];
    // Records the name that is readable at the moment of each `load`, so the list shows both how
    // often the event came and for which model.
    element.addEventListener("load", () => heard.push(names(element)[0]));
    document.body.append(element);
    element.processModelJSON = task("early");
    // Replaces "early" before the modeler has started, so that model never gets a `load`.
    element.processModelJSON = task("first");
    element.initialize();
    await vi.waitFor(() => expect(heard).toEqual(["first"]));
    element.processModelJSON = task("second");
    // The getter gives the new model at once, before its `load`.
    expect(names(element)).toEqual(["second"]);
    await vi.waitFor(() => expect(heard).toEqual(["first", "second"]));
  });

  test("keeps what the panel can't edit", async () => {
    const element = await open({}, task("Approve"));
    // `toMatchObject` allows members that the modeler adds, but fails if `unknown` or the task
    // listener is lost.
    expect(element.processModelJSON?.childShapes).toMatchObject(task("Approve").childShapes as object[]);
  });

  test("goes back to the host as it came if it can't be shown", async () => {
    const element = await open({}, task("Approve"));
    // "Rocket" is no known stencil, so this model can be held but not drawn.
    const strange = { childShapes: [{ resourceId: "x", stencil: { id: "Rocket" } }] };
    element.processModelJSON = strange;
    await vi.waitFor(() => expect(inside(element, ".refusal").textContent).toContain("Rocket"));
    // While the refusal shows, the host still reads its own data, so saving at this point would
    // lose nothing of it.
    expect(element.processModelJSON).toEqual(strange);
    element.processModelJSON = task("Approve");
    await loaded(element);
    expect(element.shadowRoot?.querySelector(".refusal")).toBeNull();
  });
});

describe("editing", () => {
  test("marks the title and tells the host, until all is undone", async () => {
    const element = await open({}, task("Approve"));
    const states: boolean[] = [];
    element.addEventListener("change", (event) =>
      states.push((event as Event & { data: { isInitialState: boolean } }).data.isInitialState),
    );
    await userEvent.click(inside(element, "#svg-task"));
    const name = field(element, "name");
    await userEvent.fill(name, "Refuse");
    // The drawing follows the text while it is typed, before Enter ends the entry.
    expect(inside(element, "#svg-task").textContent).toBe("Refuse");
    await userEvent.keyboard("{Enter}");
    expect(document.title).toBe("*Host");
    element.dispatchEvent(new Event("undo"));
    expect([document.title, names(element)]).toEqual(["Host", ["Approve"]]);
    // The whole entry made one change and its undo another. An event for each typed letter would
    // add more values here.
    expect(states).toEqual([false, true]);
    element.dispatchEvent(new Event("redo"));
    // After the redo the model is changed again. The reset drops the history without undoing
    // anything, so the mark goes and Undo is off.
    element.resetUndoRedo();
    expect(document.title).toBe("Host");
    await vi.waitFor(() => expect(inside(element, "[aria-label=Undo]").ariaDisabled).toBe("true"));
  });

  test("screen readers hear what the keys select and connect", async () => {
    const named = (id: string, x: number) =>
      node("UserTask", id, [x, 100, 100, 80], { properties: { name: id } });
    const element = await open({}, model(named("Check", 100), named("Pay", 300)));
    inside(element, "[role=application]").focus();
    const heard: unknown[] = [];
    // The status is read after each group of keys, not after each key. The first group therefore
    // yields only what the last arrow selected, the second adds a shape to the selection, and the
    // third connects the two selected tasks.
    for (const keys of [
      "{Alt>}{ArrowRight}{ArrowLeft}{/Alt}",
      "{Alt>}{Shift>}{ArrowRight}{/Shift}{/Alt}",
      "{ControlOrMeta>}l{/ControlOrMeta}",
    ]) {
      await userEvent.keyboard(keys);
      heard.push(inside(element, ".spoken[role=status]").textContent);
    }
    expect(heard).toEqual([
      "Check, User task",
      "2 selected: Check, Pay",
      "Sequence flow, from Check, to Pay",
    ]);
  });

  test("a tool becomes available with a key or the wheel", async () => {
    const element = await open({}, task("Approve"));
    const isOff = (tool: string) => inside(element, `[aria-label="${tool}"]`).ariaDisabled;
    await userEvent.click(inside(element, "#svg-task"));
    // Both tools start disabled: nothing has been copied, and the zoom is already the standard
    // one.
    expect([isOff("Paste"), isOff("Zoom Standard")]).toEqual(["true", "true"]);
    await userEvent.keyboard("{ControlOrMeta>}c{/ControlOrMeta}");
    // A wheel event with `ctrlKey` zooms; without it, the wheel would only scroll.
    inside(element, "#canvasSection").dispatchEvent(new WheelEvent("wheel", { deltaY: 100, ctrlKey: true }));
    await vi.waitFor(() => expect([isOff("Paste"), isOff("Zoom Standard")]).toEqual(["false", "false"]));
  });

  test("keys in a field change the text and no shape", async () => {
    const element = await open({}, task("Approve"));
    await userEvent.click(inside(element, "#svg-task"));
    await userEvent.click(field(element, "name"));
    // Delete takes the first letter, so "Approve" becomes "pprove". If the key reached the
    // diagram, the selected task would be gone and the list empty.
    await userEvent.keyboard("{Home}{Delete}");
    expect(names(element)).toEqual(["pprove"]);
  });

  test("while nothing has the focus, the visible modeler that opened a model last gets the keys", async () => {
    // The second one is opened only after the first has loaded, which makes it the last to open a
    // model.
    const [first, second] = [await open({}, task("First")), await open({}, task("Second"))];
    // A shape is selected in both, so a key that went to the wrong modeler would visibly change
    // it.
    for (const element of [first, second]) await userEvent.click(inside(element, "#svg-task"));
    // Takes the focus away first, so the keys go to the page and no field or canvas claims them.
    const press = (keys: string) => {
      (document.activeElement as HTMLElement).blur();
      return userEvent.keyboard(keys);
    };
    await press("{ArrowRight}");
    const [left, moved] = [first, second].map((element) => shapes(element)[0]?.bounds?.upperLeft.x);
    // Both tasks began at x = 100. The arrow moved the second one to 120, and the first serves as
    // the unmoved reference.
    expect(moved).toBe((left ?? 0) + 20);
    await press("{Delete}");
    expect([names(first), names(second)]).toEqual([["First"], []]);
    await userEvent.click(inside(second, "[data-property=dataproperties] button"));
    await vi.waitFor(() => inside(second, "dialog"));
    // The deleted task must not come back while a dialog is open. The empty list below shows that
    // the undo was held off.
    await press("{ControlOrMeta>}z{/ControlOrMeta}");
    expect(names(second), "behind a dialog").toEqual([]);
    await userEvent.keyboard("{Escape}");
    // A closed dialog leaves the focus where it belongs with the next frame.
    await new Promise(requestAnimationFrame);
    // A dialog outside the modeler, known only by `aria-modal`, has to block the keys in the same
    // way.
    const hostDialog = Object.assign(document.createElement("div"), {
      ariaModal: "true",
      textContent: "Sure?",
    });
    document.body.append(hostDialog);
    await press("{ControlOrMeta>}z{/ControlOrMeta}");
    expect(names(second), "behind a host's dialog").toEqual([]);
    hostDialog.remove();
    // A heading can have the focus but does nothing with keys, so the shortcut still reaches the
    // modeler and restores the task.
    const heading = Object.assign(document.createElement("h1"), { tabIndex: -1 });
    document.body.append(heading);
    heading.focus();
    await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
    expect(names(second), "from a page's heading").toEqual(["Second"]);
    heading.remove();
    // Once the last opened modeler is hidden, Delete changes neither one: the keys don't pass on
    // to the first modeler, although its shape is selected.
    second.style.display = "none";
    await press("{Delete}");
    expect([names(first), names(second)]).toEqual([["First"], ["Second"]]);
  });

  test("typed text stays with its shape when another one is pressed", async () => {
    const element = await open({}, task("Approve"));
    await userEvent.click(inside(element, "#svg-task"));
    await userEvent.fill(field(element, "name"), "Refuse");
    // Presses an empty spot beside the task without Enter before it. The panel then turns to the
    // process, which has a name field too, so text that is stored late could end up there.
    await userEvent.click(inside(element, "#canvasSection"), { position: { x: 20, y: 20 } });
    expect(names(element)).toEqual(["Refuse"]);
    expect(element.processModelJSON?.properties?.name).toBe("Process of Approve");
  });

  test("text that is being typed on the drawing is in the model that the host reads", async () => {
    const element = await open({}, task("Approve"));
    await userEvent.click(inside(element, "#svg-task"));
    // Typing with a shape selected starts an entry on the drawing that replaces the old name.
    await userEvent.keyboard("Pay");
    expect(names(element)).toEqual(["Pay"]);
    await userEvent.keyboard(" out{ControlOrMeta>}{Enter}{/ControlOrMeta}");
    expect(names(element)).toEqual(["Pay out"]);
    await userEvent.keyboard("Refuse");
    // The getter includes the entry that is still open. Escape then drops it, and the name is "Pay
    // out" again, the last one that was confirmed.
    expect(names(element)).toEqual(["Refuse"]);
    await userEvent.keyboard("{Escape}");
    expect(names(element)).toEqual(["Pay out"]);
  });

  test("adds shapes from the palette, by drag and by key", async () => {
    const element = await open({}, task("Approve"));
    const entry = inside(element, "[data-stencil=ManualTask]");
    await userEvent.dragAndDrop(entry, inside(element, "#canvasSection"), {
      targetPosition: { x: 300, y: 300 },
    });
    entry.focus();
    await userEvent.keyboard("{Enter}");
    // One task from the drag and one from the key. The filter leaves out the task that was there
    // before.
    expect(shapes(element).filter(({ stencil }) => stencil.id === "ManualTask")).toHaveLength(2);
  });
});

test("the palette opens in its usual width, and leaves no strip when both panels are closed", async () => {
  const element = await open();
  const palette = inside(element, "#paletteHelpWrapper");
  const width = palette.offsetWidth;
  await userEvent.dragAndDrop(inside(element, "#stencilDragbar"), palette, {
    targetPosition: { x: 100, y: 200 },
  });
  expect(palette.offsetWidth).toBeLessThan(width);
  // Closing and reopening the palette forgets the width it was dragged to.
  for (const _ of ["close", "open"]) await userEvent.click(inside(element, "#hamburgerMenu"));
  expect(palette.offsetWidth).toBe(width);

  // One press closes both side panels, so the canvas takes the full width and the menu's next
  // press opens the palette again.
  await userEvent.click(inside(element, "#editor-toggle-button"));
  expect(inside(element, "#canvasSection").offsetWidth).toBe(element.offsetWidth);
  for (const _ of ["open", "close"]) await userEvent.click(inside(element, "#hamburgerMenu"));
  // Closed by its own menu, the palette keeps a strip of 48 pixels for its icons.
  expect(inside(element, "#paletteSectionOpen").offsetWidth).toBe(48);
});

test("an icon of the collapsed palette opens its group, which takes the focus", async () => {
  const element = await open({ showSidePanels: false });
  inside(element, "#paletteSectionOpen button").click();
  // The focus has to follow into the opened group, because the icon that was pressed belongs to
  // the collapsed palette.
  expect(element.shadowRoot?.activeElement?.ariaExpanded).toBe("true");
});

describe("the host page", () => {
  test("loses a detached modeler's globals and title mark, and can still read its model", async () => {
    const [first, second] = [await open(), await open({}, task("Approve"))];
    const provider = second.registerNameSpaceProvider(() => []);
    // The globals belong to the modeler that was opened last.
    expect([page.rootEle, page.getNameSpacesFn]).toEqual([second.shadowRoot, provider]);
    // Removing the older modeler must not clear globals that now belong to the other one.
    first.remove();
    expect(page.rootEle).toBe(second.shadowRoot);
    await userEvent.click(inside(second, "#svg-task"));
    // The edit marks the title, so the test can see the mark go once the modeler is detached.
    await userEvent.fill(field(second, "name"), "Refuse");
    second.remove();
    expect([page.rootEle, page.getNameSpacesFn]).toEqual([undefined, undefined]);
    await vi.waitFor(() => expect(document.title).toBe("Host"));
    expect(names(second)).toEqual(["Refuse"]);
    // Attaching the same element again starts it anew, with a `load` of its own and the edited
    // model.
    document.body.append(second);
    await loaded(second);
    expect(names(second)).toEqual(["Refuse"]);
  });

  test("styles the modeler only through customCSSURL", async () => {
    const styles = document.createElement("style");
    // The rule can't match inside the shadow root, but it does match the element itself, and
    // `color` and `letter-spacing` would be inherited from there. The modeler has to set these
    // values itself.
    styles.textContent = "* { font-family: serif !important; color: red; letter-spacing: 9px }";
    document.body.append(styles);
    // A `data:` address needs no server. The style sheet still loads on its own time, so its
    // effect is awaited.
    const customCSSURL = "data:text/css,.modeler-toolbar{height:99px}";
    const element = await open({ customCSSURL });
    const look = getComputedStyle(inside(element, ".stencil-item"));
    expect(look.fontFamily).toContain("Orvessa Sans");
    expect([look.color, look.letterSpacing]).toEqual(["rgb(37, 80, 196)", "normal"]);
    await vi.waitFor(() => expect(getComputedStyle(inside(element, ".modeler-toolbar")).height).toBe("99px"));
  });
});

// Three ways in which a popup ends without its own buttons. The random hash differs from the one
// before it, so the page really changes its route.
test.each<[string, (element: HTMLElement) => unknown]>([
  ["the page goes to another route", () => (location.hash = `#${Math.random()}`)],
  ["the host hides the modeler", (element) => (element.style.display = "none")],
  ["the browser closes it", (element) => inside<HTMLDialogElement>(element, "dialog").close()],
])("a popup with typed text ends when %s", async (_, end) => {
  const element = await open({}, task("Approve"));
  const popup = () => element.shadowRoot?.querySelector("dialog");
  const openPopup = () => inside(element, "[data-property=dataproperties] button").click();
  openPopup();
  // The button adds an entry, so the popup holds unsaved input when it ends.
  await vi.waitFor(() => inside(element, "dialog[open] .modal-body button").click());
  end(element);
  await vi.waitFor(() => expect(popup()).toBeNull());
  // Undoes the second case and changes nothing for the others.
  element.style.display = "";
  // A popup that went away but was still counted as open would keep this one from appearing.
  openPopup();
  await vi.waitFor(() => expect(popup()?.open).toBe(true));
});

describe("problems", () => {
  test("from showErrors lead to their shapes", async () => {
    const element = await open({}, task("Approve"));
    element.showErrors({
      validationErrors: [{ activityId: "task", activityName: "Approve", warning: false }],
    });
    // The problem's row has a button that closes the dialog and selects the shape with that
    // `activityId`.
    await vi.waitFor(() => inside(element, "dialog[open] tbody button").click());
    await vi.waitFor(() => expect(element.shadowRoot?.querySelector("dialog")).toBeNull());
    expect(inside(element, ".property-section-header").textContent).toBe("Approve");
  });

  test("that a host reports leave a popup with its entries open", async () => {
    const element = await open({}, task("Approve"));
    inside(element, "[data-property=dataproperties] button").click();
    await vi.waitFor(() => inside(element, "dialog[open] .modal-body button").click());
    const rows = () => element.shadowRoot?.querySelectorAll("dialog[open] tbody tr").length;
    await vi.waitFor(() => expect(rows()).toBe(1));
    // An empty list is reported too, as a message on top of the open popup.
    element.showErrors({ validationErrors: [] });
    await expect.element(screen.getByText("No problems were found.")).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(screen.getByText("No problems were found.")).not.toBeInTheDocument();
    // Escape closed the message alone; the entry that was added but not saved is still in the
    // popup.
    expect(rows()).toBe(1);
  });

  test("go to the host as events in vscode mode", async () => {
    const element = create({ vscode: "true" });
    const heard = vi.fn();
    // The shadow root exists before the element is attached, so the listener is there from the
    // start.
    element.shadowRoot?.addEventListener("wfModelerErrorDialog", (event) =>
      heard((event as CustomEvent).detail),
    );
    document.body.append(element);
    await loaded(element);
    const groups = element.shadowRoot?.querySelectorAll<HTMLElement>(".stencil-group-header") ?? [];
    // The entry can be pressed only once its group is open.
    Array.from(groups)
      .find(({ textContent }) => textContent === "Boundary Events")
      ?.click();
    // A boundary event needs an activity to sit on, and none is selected, so adding it fails and
    // causes the message.
    await vi.waitFor(() => inside(element, "[data-stencil=BoundaryTimerEvent]").click());
    expect(heard).toHaveBeenCalledWith({
      type: "error",
      message: expect.stringContaining("can't stand here"),
    });
    // The host shows the message itself, so the modeler must not show it as well.
    expect(element.shadowRoot?.querySelector(":popover-open")).toBeNull();
  });
});

test("the event bus tells the page what happens, and its actions work on the diagram", async () => {
  const element = await open({}, task("Approve"));
  const { eventBus, TOOLBAR } = workflowPage;
  const heard = vi.fn();
  eventBus.addListener(eventBus.EVENT_TYPE_SELECTION_CHANGE, heard);
  await userEvent.click(inside(element, "#svg-task"));
  expect(heard).toHaveBeenCalled();
  const clicked = vi.fn();
  eventBus.addListener(eventBus.EVENT_TYPE_TOOLBAR_BUTTON_CLICKED, clicked);
  await userEvent.click(inside(element, "[aria-label='Zoom In']"));
  // The action is the path of a function as text. `TOOLBAR.ACTIONS` holds such functions, and a
  // page can call them directly, as done with `deleteItem` below.
  const toolbarItem = expect.objectContaining({ type: "button", action: "WORKFLOW.TOOLBAR.ACTIONS.zoomIn" });
  expect(clicked).toHaveBeenCalledWith(expect.objectContaining({ toolbarItem }));
  TOOLBAR.ACTIONS.deleteItem?.();
  expect(names(element)).toEqual([]);
  element.unloadProcessModel();
  // Forgets the earlier calls, so the last check covers only what happens after the unload.
  heard.mockClear();
  element.dispatchEvent(new Event("undo"));
  expect(names(element)).toEqual(["Approve"]);
  // After `unloadProcessModel` an undo still changes the model, but the page's listeners hear
  // nothing of it.
  expect(heard).not.toHaveBeenCalled();
});

test("a model that fails while it is read goes back to the host, and not the one before it", async () => {
  const element = await open({}, task("First"));
  // The shape names itself as its parent, a circle that can't be turned into a tree.
  const broken = model(node("UserTask", "a", [0, 0, 100, 80], { parent: { resourceId: "a" } }));
  element.processModelJSON = broken;
  // The very object that was assigned comes back, even before the failure is shown.
  expect(element.processModelJSON).toBe(broken);
  await vi.waitFor(() => expect(element.shadowRoot?.textContent).toContain("The model can't be read."));
  // `null` counts as no shapes, not as a model that fails.
  element.processModelJSON = { childShapes: null };
  expect(shapes(element)).toEqual([]);
});

test("selectStencil reaches a shape of a large model that isn't drawn", async () => {
  // The last task stands at x = 899 * 150 = 134,850, far outside the window, so it has no element
  // until it is selected.
  const tasks = Array.from({ length: 900 }, (_, at) => node("UserTask", `t${at}`, [at * 150, 50, 100, 80]));
  const element = await open({}, model(...tasks));
  // Takes the id of the drawn element, `svg-` and the shape's id. The view has to move there
  // before an outline can be set.
  element.selectStencil("svg-t899");
  expect(inside(element, "#svg-t899").style.outline).toBe("red solid 2px");
  element.selectStencil("svg-t898");
  // Only one shape is outlined at a time. The neighbor is 150 away, so the earlier shape is still
  // drawn and can be checked.
  expect(inside(element, "#svg-t899").style.outline).toBe("");
});

test("a host's stencil set gets icons in the quick menu, on a canvas as wide as the element", async () => {
  await screen.viewport(1900, 800);
  const element = await open(
    { customPaletteJSON: hostStencilSet },
    model(node("Machine", "a", [50, 50, 100, 60])),
  );
  // The canvas takes its width from the element, here in a window of 1900 pixels.
  expect(element.processModelJSON?.bounds?.lowerRight.x).toBe(element.offsetWidth);
  await userEvent.click(inside(element, "#svg-a [id$=body]"));
  // A button without an icon would have an empty path.
  expect(inside(element, ".Diagram_button[aria-label=Connect] path").getAttribute("d")).not.toBe("");
});

test("in a narrow window the side panels can be closed, and every tool can be scrolled to", async () => {
  await screen.viewport(640, 700);
  const element = await open({}, model(node("UserTask", "a", [50, 50, 100, 80])));
  const isOnTop = (tool: Element) => {
    const { x, y, width, height } = tool.getBoundingClientRect();
    // Asks the browser what lies at the tool's center. A panel that covers it, or a place outside
    // the window, makes the result false.
    return tool.contains(element.shadowRoot?.elementFromPoint(x + width / 2, y + height / 2) ?? null);
  };
  expect(isOnTop(inside(element, "#editor-toggle-button"))).toBe(true);
  const tools = element.shadowRoot?.querySelectorAll("#editor-toolbar .btn") ?? [];
  for (const tool of tools) {
    // Tools that don't fit into 640 pixels are reached by scrolling; one that stays cut off fails
    // with its label as the message.
    tool.scrollIntoView();
    expect(isOnTop(tool), tool.ariaLabel ?? "").toBe(true);
  }
});

test("on paper, the whole diagram takes the editor's place, also what isn't in view", async () => {
  const named = (name: string, x: number) =>
    node("UserTask", name, [x, 100, 100, 80], { properties: { name } });
  const element = await open({}, model(named("Near", 100), named("Distant", 5000)));
  // Sends the browser's own printing events by hand, so no print dialog opens.
  window.dispatchEvent(new Event("beforeprint"));
  const drawing = inside<SVGSVGElement>(element, ".paper > svg");
  expect(drawing.textContent).toMatch(/Near.*Distant/s);
  // The tasks reach from 100 to 5100 across and from 100 to 180 down. A margin of 10 on each side
  // gives 90, 90, 5020 and 100.
  expect(drawing.viewBox.baseVal).toMatchObject({ x: 90, y: 90, width: 5020, height: 100 });
  window.dispatchEvent(new Event("afterprint"));
  // The drawing for paper is there only while printing.
  expect(drawing.isConnected).toBe(false);
});
