/*
 * Drives the mounted `drd-modeler` element in a real browser by mouse, finger and keyboard, and
 * checks the model it writes back and the changes it reports. Each test calls `open`, which mounts
 * an element, records its change events and gives functions that look inside its shadow root. The
 * node list starts with the three sections, so the decisions begin at index 3. `reported` empties
 * the record it reads, so its results depend on where the earlier calls stand.
 */
import axe from "axe-core";
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { defineDecisionModeler } from "#modelers/decision";
import type { DrdHost } from "./host.ts";
import { DefaultDrdModel, type DrdChange, defineDrdModeler } from "./index.ts";
import { boxOf, sections } from "./model/drd-json.ts";
import { decision, diagram } from "./testing/diagram.ts";

// The element must be registered before `open` creates one. The fixed viewport keeps the pixel
// distances in the drags meaningful.
beforeAll(() => Promise.all([page.viewport(1500, 800), defineDrdModeler()]));
// Restoring the mocks matters for the spies on `fetch` and `console.error`, which would otherwise
// last into the next test.
afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/**
 * Mounts the element before it gets its properties, and returns once the output section is drawn.
 * Without that wait a test could act on an empty canvas.
 */
async function open(properties: Omit<DrdHost, keyof EventTarget> = {}) {
  const element = document.body.appendChild(document.createElement("drd-modeler"));
  Object.assign(element, properties).style.height = "760px";
  const changes: DrdChange[] = [];
  element.addEventListener("change", (event) => changes.push((event as CustomEvent<DrdChange>).detail));
  // Selectors on the document don't reach into a shadow root, so the search starts there. It runs
  // anew at every call, because drawing may replace elements.
  const all = (selector: string) => [...(element.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? [])];
  // Waits up to ten seconds for a first match, and fails the test if none comes.
  const find = (selector: string) => vi.waitUntil(() => all(selector)[0], 10_000);
  const node = (id = "") => find(`[data-id="${id}"]`);
  await node(sections.output.id);
  // Read from the element each time, since every edit puts a new model object there.
  const drd = () => element.drdModel?.drd ?? { nodes: [], edges: [] };
  /** The names of the changes since the last call. */
  const reported = () => changes.splice(0).map(({ change }) => change);
  return { element, changes, all, find, node, drd, reported };
}

const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
/**
 * The hidden messages may stay in the DOM, so they are filtered out.
 */
const errors = (all: (selector: string) => HTMLElement[]) =>
  all(".drd-error-text:not([hidden])").map(({ textContent }) => textContent);

/** Drags by screen pixels, which are half a canvas unit each. */
function drag(target: Element, dx: number, dy: number): void {
  const { x, y, width, height } = target.getBoundingClientRect();
  const at = (share: number) => ({
    clientX: x + width / 2 + dx * share,
    clientY: y + height / 2 + dy * share,
    bubbles: true,
    composed: true,
    view: window,
  });
  // The press goes to the element, but the moves and the release go to the window. The library's
  // dragging listens there, and finds the window through the event's `view`.
  target.dispatchEvent(new MouseEvent("mousedown", at(0)));
  // The short first move starts the drag, and the second covers the whole distance.
  for (const share of [0.1, 1]) dispatchEvent(new MouseEvent("mousemove", at(share)));
  dispatchEvent(new MouseEvent("mouseup", at(1)));
}

/** Drags with a finger from the middle of one element to that of another. */
async function dragByFinger(source: Element, target: Element): Promise<void> {
  const at = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    const place = { clientX: x + width / 2, clientY: y + height / 2 };
    return { ...place, pointerType: "touch", isPrimary: true, bubbles: true, composed: true };
  };
  source.dispatchEvent(new PointerEvent("pointerdown", at(source)));
  for (const type of ["pointermove", "pointermove", "pointerup"]) {
    // Every event goes to the source, as a browser does with a finger, whose pointer stays
    // captured by the element it first touched. The coordinates alone tell where the finger is.
    source.dispatchEvent(new PointerEvent(type, at(target)));
    // A frame between the events lets the view draw what the last one changed.
    await new Promise(requestAnimationFrame);
  }
}

// The three sections and "low" make four nodes, so the drop gives the fifth. "low" lies in the
// lower section and leaves the middle of the upper one free. It has to be clicked before the
// connecting icon exists, and becomes the source of the edge.
test("a finger adds and connects decisions", async () => {
  const { find, node, drd, reported } = await open({ drdModel: diagram([decision("low", 20, 200)]) });
  await dragByFinger(await find(".decision-elements"), await node(sections.output.id));
  await expect.poll(() => drd().nodes).toHaveLength(5);
  const added = drd().nodes.at(-1)?.id;
  await userEvent.click(await node("low"));
  await dragByFinger(await find(".qv-icon-sequenceflow"), await node(added));
  await expect.poll(() => drd().edges).toMatchObject([{ source: "low", target: added }]);
  expect(reported()).toEqual(["nodes", "edges"]);
});

test("a diagram is drawn by mouse", async () => {
  const { element, changes, all, find, node, drd, reported } = await open();
  const drop = async (section: string) =>
    userEvent.dragAndDrop(await find(".decision-elements"), await node(section));
  const connectTo = async (id?: string) =>
    userEvent.dragAndDrop(await find(".qv-icon-sequenceflow"), await node(id));
  let seenByListener: unknown;
  // Keeps the nodes as the first listener call finds them. They equal the reported value only if
  // the model is written back before the event is sent.
  element.addEventListener("change", () => (seenByListener = drd().nodes), { once: true });

  await drop(sections.output.id);
  expect(changes).toEqual([{ change: "nodes", value: seenByListener }]);
  await drop(sections.encapsulated.id);
  const [top, low] = drd().nodes.slice(3);
  // A precision of -0.5 allows a difference of up to about 1.58, half of the square root of ten,
  // because the drop point depends on whole screen pixels.
  expect(top?.position).toEqual({ x: expect.closeTo(210, -0.5), y: expect.closeTo(52.5, -0.5) });
  expect([top?.parent, low?.parent]).toEqual([sections.output.id, sections.encapsulated.id]);
  expect(reported()).toEqual(["nodes", "nodes"]);

  await userEvent.click(await node(top?.id));
  // An output decision can't be required by one in the lower section, so this attempt adds and
  // reports nothing.
  await connectTo(low?.id);
  expect(reported()).toEqual([]);
  await userEvent.click(await node(low?.id));
  await connectTo(top?.id);
  // The second attempt finds the edge already there, which is why a single change is reported for
  // the two.
  await connectTo(top?.id);
  expect(reported()).toEqual(["edges"]);
  // The split gives three parts only while the decision ids contain no hyphen themselves.
  expect(drd().edges.map(({ id }) => id.split("-"))).toEqual([["drdflow__edge", low?.id, top?.id]]);
  expect(all(".hoverNodeClass")).toEqual([]);

  await userEvent.dblClick(await node(low?.id));
  // The editor opens with its text selected, so typing replaces it. The arrow goes before the "y"
  // and Delete removes it, which leaves "Risk". It also shows that Delete in a field spares the
  // decision.
  await userEvent.keyboard("Risky{ArrowLeft}{Delete}");
  // The click takes the focus from the field, which commits the label, and deselects the decision,
  // which removes its actions.
  await userEvent.click(await find(".react-flow__pane"), { position: { x: 5, y: 5 } });
  expect(changes.splice(0)).toEqual([{ change: "node label update", value: "Risk" }]);
  expect(all(".edit_textArea, .decision-inline-actions")).toEqual([]);

  await userEvent.click(await node(top?.id));
  await userEvent.click(await find(".edge-hit-area"), { force: true });
  // A clicked edge leaves the panel on the decision that it showed before.
  expect(all("[name='Decision table reference']")).toHaveLength(1);
  await userEvent.click(await find(".edge-actions"));
  // The last node is the lower decision, the source of the deleted edge, and it may keep no trace
  // of it.
  expect(drd().nodes.at(-1)).not.toHaveProperty("outgoing");
  await userEvent.click(await node(top?.id));
  await button("Properties").click();
  // The icon reports the remaining nodes, unlike the Delete key, and closes the panel as well.
  await button("Delete").click();
  expect(reported()).toEqual(["edges", "nodes"]);
  expect(drd()).toMatchObject({ nodes: [{}, {}, {}, { displayName: "Risk" }], edges: [] });
  await expect.element(button("Properties")).toHaveAttribute("aria-expanded", "false");
});

test("a decision dragged out of its section returns, and a corner resizes the block", async () => {
  const { find, node, drd, reported } = await open({ drdModel: diagram([decision("a", 100, 50)]) });
  const decisionView = await node("a");
  // At two pixels a unit, 180 pixels take the decision from y 50 to 140, across the section's
  // border at 150. The steps of the drag aren't reported, so its return is the one change.
  drag(decisionView, 0, 180);
  expect(drd().nodes.at(-1)?.position).toEqual({ x: 100, y: 50 });
  expect(reported()).toEqual(["nodes"]);
  // The model has the old position at once, but the next drag measures the element on the screen
  // and must wait until it is drawn there.
  await vi.waitUntil(() => decisionView.style.transform === "translate(100px, 50px)");
  // 200 pixels are 100 units, so x should come close to 200. The check leaves some room below
  // that.
  drag(decisionView, 200, 0);
  expect(drd().nodes.at(-1)?.position.x).toBeGreaterThan(180);

  // The corners stay hidden until their section is selected.
  await userEvent.click(await node(sections.output.id), { position: { x: 20, y: 20 } });
  // 100 pixels are 50 units. The upper section and the frame grow by 50 to the left and upwards,
  // while the lower section follows in width and keeps its y and height.
  drag(await find(".top.left:not(.displayNone)"), -100, -100);
  expect(drd().nodes.slice(0, 3).map(boxOf)).toEqual([
    { x: -50, y: -50, width: 530, height: 350 },
    { x: -50, y: -50, width: 530, height: 200 },
    { x: -50, y: 150, width: 530, height: 150 },
  ]);
});

test("a diagram is drawn by keyboard", async () => {
  const { element, all, find, drd, changes } = await open();
  // Holds Shift through the given number of Tab presses, so `back(2)` moves the focus back by two
  // stops.
  const back = (times: number) => `{Shift>}${"{Tab}".repeat(times)}{/Shift}`;
  (await find(".decision-elements")).focus();
  // Adding a decision moves the focus to it, so F2 opens its label at once. Tab commits the text
  // and returns the focus to the decision.
  await userEvent.keyboard("{Enter}{F2}Premium{Tab}");
  // Selects the lower section, widens it, and goes back to the palette.
  await userEvent.keyboard(
    `${back(1)}{Enter}{ArrowRight}{ArrowRight}${back(2)}{Enter}{F2}Risk{Tab}{ArrowRight}`,
  );
  // Starts a requirement from "Risk" and moves the focus to "Premium", which marks it as the
  // target.
  await userEvent.keyboard(`c${back(1)}`);
  expect(all(".hoverNodeClass:not(.restrictNodeClass)").map(({ ariaLabel }) => ariaLabel)).toEqual([
    "Premium",
  ]);
  await userEvent.keyboard("{Enter}");
  const [premium, risk] = drd().nodes.slice(3);
  // Two presses of the arrow widen the section by 10 each, from 480 to 500, and the other section
  // and the frame follow.
  expect(drd()).toMatchObject({
    nodes: [
      ...Array(3).fill({ width: 500 }),
      { displayName: "Premium", parent: sections.output.id },
      { displayName: "Risk", parent: sections.encapsulated.id, position: { x: 25, y: 170 } },
    ],
    edges: [{ source: risk?.id, target: premium?.id }],
  });
  // Checked here because the canvas now holds sections, decisions and an edge at once.
  expect((await axe.run(element)).violations).toEqual([]);

  // The same pair in the other direction: "Premium" is an output decision, so "Risk" is marked as
  // a target that it can't join.
  await userEvent.keyboard("{Enter}c{Tab}");
  expect(all(".restrictNodeClass").map(({ ariaLabel }) => ariaLabel)).toEqual(["Risk"]);
  // Empties the array in place, since the listener goes on adding to this one.
  changes.length = 0;
  // The first Escape cancels the connection, the others leave the focus where it is.
  await userEvent.keyboard(`{Escape}${back(1)}{Escape}{Escape}`);
  expect(all(".react-flow__node.selected")).toEqual([]);
  // Enter selects the focused decision again. Backspace must do nothing, so a single change is
  // expected, and the edge goes together with its decision.
  await userEvent.keyboard("{Enter}{Backspace}{Delete}");
  expect(changes).toMatchObject([{ change: "elements", value: { id: premium?.id } }]);
  expect(drd()).toMatchObject({ nodes: [{}, {}, {}, { id: risk?.id }], edges: [] });
});

test("the model is read anew when `render` goes off and on, and edits go on after the host has cleared it", async () => {
  const { element, all, node, drd } = await open({ drdModel: diagram([decision("a", 10, 10)]) });
  // Sent to the window rather than to the element.
  const render = (detail?: object) => dispatchEvent(new CustomEvent("render", { detail }));
  // Setting the property alone doesn't change what is drawn. The canvas reads it when it is
  // mounted again.
  element.drdModel = Object.assign(diagram([decision("b", 10, 10)]), { extra: 1 });
  render({ render: false });
  render({ render: "false" });
  render();
  await userEvent.click(await node("b"));
  expect(all(".decisionElement")).toHaveLength(1);
  // A field that the modeler doesn't know survives, because the host's model is spread into each
  // new one.
  expect(element.drdModel).toMatchObject({ extra: 1 });

  // The next edit fills the gap from the default model, which brings back `version`, and keeps the
  // nodes of the canvas. The arrow key moves "b" from y 10 to 15.
  element.drdModel = null;
  await userEvent.keyboard("{ArrowDown}");
  expect(element.drdModel).toMatchObject({ version: 1 });
  expect(drd().nodes.at(-1)).toMatchObject({ id: "b", position: { y: 15 } });
  render({});
  await expect.poll(() => all(".drd-main")).toEqual([]);
});

// One case has no node at all, the other a node without position or data.
test.each([null, { id: "a" }])(
  "after a model with the node %j, a good one is shown again",
  async (damaged) => {
    // Keeps the expected error out of the test's output.
    vi.spyOn(console, "error").mockReturnValue();
    const { element, find, node } = await open();
    const restart = () => {
      for (const render of [false, true]) dispatchEvent(new CustomEvent("render", { detail: { render } }));
    };
    element.drdModel = { ...diagram([]), drd: { nodes: [damaged as never], edges: [] } };
    restart();
    expect((await find("[role=alert]")).textContent).toContain("can't be shown");
    // The failed start must leave the host's model as it was, and not write anything over it.
    expect(element.drdModel.drd.nodes).toEqual([damaged]);
    element.drdModel = diagram([decision("b", 10, 10)]);
    restart();
    await node("b");
  },
);

test("the panel marks missing values at once, and stores the chosen entry also among equal names", async () => {
  // Both entries have the same name, so a choice that was looked up by name would store the first
  // id.
  const entries = ["1", "2"].map((id) => ({ id, name: "Same", display_name: `Table ${id}` }));
  // "gone" and "deleted" match no entry of the providers, which makes both references invalid from
  // the start.
  const { element, changes, all, node, drd } = await open({
    drdModel: {
      ...diagram([decision("a", 10, 10, { resourceId: "deleted" })]),
      namespace: "gone",
      key: "k",
    },
    configuration: { modelProperties: { showNamespaceAsDropdown: true, showDecisionAsDropdown: true } },
    registerNameSpaceProvider: async () => entries,
    registerDecisionTableProvider: async () => entries,
  });
  const choose = async (index: number) => {
    await page.getByRole("combobox").click();
    await page.getByRole("option").nth(index).click();
  };
  // This configuration leaves out `toolbar`, and a missing switch is off.
  expect(all(".toolbar-container")).toEqual([]);
  expect(errors(all)).toEqual(["Namespace must point to existing model", "This is a required field"]);
  await button("Properties").click();
  await choose(1);
  await field("Display name").fill("Pricing");
  expect(errors(all)).toEqual([]);
  expect(element.drdModel).toMatchObject({ namespace: "2", name: "Pricing" });
  expect(changes).toEqual([
    { change: "namespace", value: "2" },
    { change: "modeler properties", value: "Pricing" },
  ]);

  await userEvent.click(await node("a"));
  await page.getByRole("combobox").click();
  // Opening the list and leaving it without a choice is enough to show the error.
  await userEvent.keyboard("{Escape}{Tab}");
  await expect.poll(() => errors(all)).toEqual(["This is a required field"]);
  await choose(1);
  await choose(0);
  expect(errors(all)).toEqual([]);
  // The name follows the table until somebody enters another one.
  await userEvent.type(field("Display name"), "{End}{Delete}!");
  // The label went from "Table 2" to "Table 1" with the choices, and then became "Table 1!" by
  // hand. This last choice therefore changes the reference and leaves the label alone.
  await choose(1);
  expect(drd().nodes.at(-1)).toMatchObject({
    resourceId: "2",
    data: { label: "Table 1!" },
    isNewNode: false,
  });
});

// A selected section is raised to layer 1100, still below the decisions, which start at 1200. If
// it covered them, the click would wait for "a" to become reachable and run into its timeout.
test("a section that was stored as selected stays below its decisions", async () => {
  const model = diagram([decision("a", 10, 10)]);
  const nodes = model.drd.nodes.map((each) => ({ ...each, selected: each.id === "OutputDecisionsSection" }));
  const { node } = await open({ drdModel: { ...model, drd: { nodes, edges: [] } } });
  await userEvent.click(await node("a"), { timeout: 5000 });
  await expect.element(button("Delete")).toBeVisible();
});

test("import, export and validation use the services", async () => {
  const imported = {
    ...diagram([decision("a", 10, 10, { properties: { name: "Prämie €" } })]),
    key: "price",
  };
  const warnings = [{ defaultDescription: "The annotations are left out." }];
  const bodies: unknown[] = [];
  // Stands in for both services: the validation address gets a list of problems, any other address
  // a converted model with warnings.
  vi.spyOn(window, "fetch").mockImplementation(async (url, request) => {
    bodies.push(JSON.parse(String(request?.body)));
    return Response.json(
      url === "/check" ? [{ problemDescription: "No table" }] : { modelContent: imported, warnings },
    );
  });
  const configuration = { ...DefaultDrdModel.getConfiguration(), validationURL: "/check" };
  const { element, all, find } = await open({ configuration });

  await button("Import Process").click();
  await userEvent.upload(await find("input[type=file]"), new File(["€"], "price.xml"));
  await expect.element(page.getByText("Prämie €")).toBeVisible();
  await expect.element(page.getByText("The annotations are left out.")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  // The file is sent as base64 of its bytes, and the three UTF-8 bytes of the euro sign give four
  // characters.
  expect(bodies).toEqual([{ modelType: "xml", modelContent: "4oKs" }]);
  expect(all("input[name=Name]")).toMatchObject([{ value: "price" }]);

  await button("Validate").click();
  await expect.element(page.getByText("No table")).toBeVisible();
  // Validation sends the current model as JSON, not as encoded text like the import.
  expect(bodies[1]).toEqual({
    modelType: "json",
    modelContent: JSON.parse(JSON.stringify(element.drdModel)),
  });
  // A click beside the dialog closes it, so that the toolbar can be reached again.
  await userEvent.click(await find(".modal-backdrop"), { position: { x: 5, y: 5 } });

  await button("Export Model").click();
  const payload = JSON.parse(((await find("#json")) as HTMLTextAreaElement).value);
  expect(payload).toMatchObject({ key: "price", height: 712, drd: { nodes: [{}, {}, {}, { id: "a" }] } });
  expect(payload).not.toHaveProperty("version");
});

test("it takes the host's colors, and keeps its glyphs apart from a table modeler's", async () => {
  await defineDecisionModeler();
  const { element, find, node } = await open({ drdModel: diagram([decision("a", 10, 10)]) });
  // Custom properties are inherited across the border of a shadow root, so a value set on the
  // element reaches the parts inside.
  element.style.setProperty("--qv-drd-decision-color", "rgb(1, 2, 3)");
  const colors = [
    getComputedStyle(await node("a")).borderTopColor,
    getComputedStyle(await node(sections.output.id)).borderTopColor,
    getComputedStyle(await find(".node_label")).color,
  ];
  expect(colors).toEqual(Array(3).fill("rgb(1, 2, 3)"));

  const masks = (root: ShadowRoot | null) =>
    [...(root?.querySelectorAll(".qv-icons") ?? [])].map((icon) => {
      // The glyphs in a table's cells are gradients.
      const { maskImage, backgroundImage } = getComputedStyle(icon, "::before");
      return maskImage === "none" ? backgroundImage : maskImage;
    });
  // Taken before the table modeler exists, so that the comparison below shows whether its styles
  // change these glyphs.
  const alone = masks(element.shadowRoot);
  const table = document.body.appendChild(document.createElement("decision-modeler"));
  await vi.waitUntil(() => masks(table.shadowRoot).length > 0);
  expect(masks(element.shadowRoot)).toEqual(alone);
  expect([...alone, ...masks(table.shadowRoot)]).not.toContain("none");
  // Font families are shared by the whole document, so two modelers with a font of this name could
  // show each other's glyphs.
  expect([...document.fonts].map(({ family }) => family)).not.toContain("qv-icons");
});
