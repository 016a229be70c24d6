/*
 * Drives a mounted editor in a real browser the way a host page does: through events, commands,
 * JSON, plugin operations, and real mouse and key input. Each test gets a new editor with the same
 * small process, held in a shared variable that the helpers read when called. The tests compare
 * the model, what is drawn, the undo label and the order of events. Within a test the steps build
 * on each other, so a changed position or selection affects the expectations after it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { Editor } from "#diagram/editor";
import type { Edge, EditCommand, Node, Shape } from "#diagram/shapes";
import { bpmnNamespace } from "#diagram/stencilsets";
import { flow, model, node, start, task } from "#diagram/testing";
import { mountEditor } from "./testing/mount-editor.ts";
import { dragMouse, unscaleViewport } from "./testing/mouse.ts";

/**
 * Replaced before each test, so helpers have to read it when they are called and not keep it.
 */
let editor: Editor;

beforeEach(async () => {
  await unscaleViewport();
  // Six shapes lie directly on the canvas: start, a, b, pool, and the flows, found as start-a and
  // a-b. With tasks of 100 by 80, the centres of a and b are (180, 140) and (350, 140), so a-b can
  // run straight and the point (340, 140) hits b.
  editor = mountEditor(
    model(
      start("start", 50, 125),
      task("a", 130, 100),
      task("b", 300, 100),
      node("Pool", "pool", [50, 300, 600, 200]),
      flow("start", "a", { properties: { conditiontype: "Expression" } }),
      flow("a", "b"),
    ),
  );
});
afterEach(() => editor.dispose());

/**
 * Throws on a missing id, so that a test stops with the id in its message instead of failing later
 * on undefined.
 */
const find = (id: string): Shape => {
  const shape = editor.diagram.shapes.find(id);
  if (!shape) throw new Error(`No ${id}`);
  return shape;
};
/**
 * The order of the canvas's children is the stacking order: the last one is on top.
 */
const order = () => editor.getCanvas().children.map(({ resourceId }) => resourceId);
/**
 * SVG paints in document order, so the last element of a layer is the one on top. Comparing it
 * with the model's order shows that both were restacked.
 */
const drawnLast = (layer: string) => document.querySelector(`.stencils > .${layer}`)?.lastElementChild?.id;

test("events restack what is selected, with an undo step unless the host wants none", () => {
  editor.setSelection([find("start")]);
  editor.handleEvents({ type: "arrangement.setToTop", excludeCommand: true });
  expect([order().at(-1), drawnLast("children"), editor.diagram.undoLabel]).toEqual([
    "start",
    "svg-start",
    undefined,
  ]);
  // Without the exclude flag the same kind of change becomes a step and gets a label.
  editor.handleEvents({ type: "arrangement.setToBack" });
  expect([order()[0], editor.diagram.undoLabel]).toEqual(["start", "Bring To Back"]);
  // Undo leads back to the top, not to where the shape stood at first, because the excluded
  // restacking was never recorded as a step.
  editor.run("undo");
  expect(order().at(-1)).toBe("start");
});

test("looking at an edge or an empty pool changes what is drawn, but is no step of its own", () => {
  editor.setSelection([find("start-a")]);
  expect([order().at(-1), drawnLast("edge")]).toEqual(["start-a", "svg-start-a"]);
  editor.setSelection([find("pool")]);
  // Selecting the empty pool has given it a first lane, yet there is still nothing to undo.
  expect(find("pool").children).toHaveLength(1);
  expect(editor.diagram.undoLabel).toBeUndefined();

  // Selections that restack edges come between the move, its undo and its redo. The redo has to
  // survive them and apply to the changed order: a goes from 130 to 150, and the canvas still
  // holds its six children.
  editor.setSelection([find("a")]);
  editor.run("moveRightBy20");
  editor.setSelection([find("a-b")]);
  editor.run("undo");
  editor.setSelection([find("start-a")]);
  editor.run("redo");
  expect(find("a").bounds.left).toBe(150);
  expect(order()).toHaveLength(6);
});

test("hosts ask for routes and condition markers", () => {
  const edge = find("a-b") as Edge;
  // Bends the edge through a point above the tasks, asks for a layout as a host would, and returns
  // the bends without the two ends.
  const layOut = () => {
    editor.apply("Move", (edit) => edit.bend(edge, [{ x: 260, y: 30 }]));
    editor.handleEvents({ type: "layout.dolayout", shapes: edge });
    return edge.points.slice(1, -1);
  };
  // It could be straight, so it was bent on purpose.
  expect(layOut()).toEqual([{ x: 260, y: 30 }]);
  // With b 100 lower, the centres are at 140 and 240. The edge can't be one straight line now, so
  // the layout replaces the single bend by two.
  editor.apply("Move", (edit) => edit.moveBy(find("b") as Node, { x: 0, y: 100 }));
  expect(layOut()).toHaveLength(2);
  // This is the value the flow was created with, so the condition itself stays the same; the test
  // is about the marker.
  const [elements, key, value] = [[find("start-a")], "diagram-conditiontype", "Expression"];
  editor.handleEvents({ type: "propertyWindow.propertyChanged", elements, key, value });
  expect(find("start-a").property("diagram-showdiamondmarker")).toBe(true);
});

test("hosts create, connect and delete shapes, each in one step", () => {
  const namespace = bpmnNamespace;
  const [type, connectingType] = [`${namespace}UserTask`, `${namespace}SequenceFlow`];
  const added = editor.createShape({ type, namespace, position: { x: 5, y: 5 } });
  // The task ends up in the corner of the canvas although (5, 5) was asked for, and it is the new
  // selection.
  expect([added?.absoluteXY, editor.getSelection()]).toEqual([{ x: 0, y: 0 }, [added]]);

  const position = { x: 500, y: 140 };
  const connectedShape = find("b");
  const next = editor.createShape({ type, namespace, position, connectingType, connectedShape });
  // The new edge leads from the connected shape to the new one. Both lie level with y 140, so all
  // its points do.
  const edge = next?.incoming[0] as Edge;
  expect([edge.getSource(), edge.points.every(({ y }) => y === 140)]).toEqual([find("b"), true]);
  // Deleting the task leaves its edge on the canvas, only without a target.
  if (next) editor.deleteShape(next);
  expect([edge.getTarget(), edge.parent]).toEqual([undefined, editor.getCanvas()]);
  // Three undos take back the deletion, the connected task and the first task. Shape and edge of
  // the second creation must therefore share one step, or a label would be left.
  for (let step = 0; step < 3; step++) editor.run("undo");
  expect([order().length, editor.diagram.undoLabel]).toEqual([6, undefined]);
  expect(() => editor.createShape({ type, namespace: "" })).toThrow("type and namespace");

  const entries = { type, bounds: "10,20,110,100", name: "Ask" };
  // Turns the entries into a list of properties. The type has to stay first, because the last
  // check cuts it off with slice(1) to show that nothing is created without it.
  const serialize = Object.entries(entries).map(
    ([name, value]) => ({ prefix: "diagram", name, value, type: "literal" }) as const,
  );
  const read = editor.createShape({ serialize });
  expect([read?.absoluteXY, read?.property("diagram-name")]).toEqual([{ x: 10, y: 20 }, "Ask"]);
  expect(editor.createShape({ serialize: serialize.slice(1) })).toBeUndefined();
});

test("a written model finds its shapes, and what a host hides of them comes back", () => {
  const names: unknown[] = [];
  const json = editor.getJSON();
  // The callback sees all shapes, and its result decides what stays in the JSON. As push returns
  // the new length, the first two calls give the child and later ones give false, which leaves two
  // child shapes. The editor's own model isn't touched by this.
  json.eachChild((child) => names.push(child.getShape()) < 3 && child, true, true);
  expect(names).toEqual(editor.getCanvas().getChildShapes(true));
  expect([json.childShapes?.length, JSON.parse(editor.getSerializedJSON())]).toEqual([2, editor.getJSON()]);

  const drawing = document.getElementById("svg-a");
  const label = drawing?.querySelector("text");
  const look = () => [drawing?.getAttribute("fill-opacity"), label?.style.display];
  editor.view.setOpacity(find("a"), 0.4);
  editor.view.hideLabels(find("a"));
  // The move makes the editor update the drawing of a; the host's opacity and hidden label have to
  // outlast that.
  editor.apply("Move", (edit) => edit.moveBy(find("a") as Node, { x: 5, y: 0 }));
  expect(look()).toEqual(["0.4", "none"]);
  // A value above 1 removes the attribute instead of writing it.
  editor.view.setOpacity(find("a"), 1.5);
  editor.view.showLabels(find("a"));
  expect(look()).toEqual([null, ""]);
});

test("a plugin's offer runs by its keys, and a forced event overtakes those that wait", async () => {
  const functionality = vi.fn();
  const offer = { functionality, keyCodes: [{ keyAction: "down", metaKeys: ["alt"], keyCode: 75 }] } as const;
  // Offering the same thing twice must not make it run twice: one call is expected below.
  for (let times = 0; times < 2; times++) editor.offer(offer);
  editor.view.element.focus();
  // The first k comes without Alt and has to be ignored.
  await userEvent.keyboard("k{Alt>}k{/Alt}");
  expect(functionality.mock.calls).toMatchObject([[{ type: "key.event.down.alt.75" }]]);

  const heard: string[] = [];
  for (const type of ["canvas.scroll", "loading.disable", "editorSaved"] as const)
    editor.registerOnEvent(type, () => heard.push(type));
  // The plain event waits until the current one is done, while the forced one is handled at once.
  // So editorSaved is heard before loading.disable, though it was raised after it, and both are
  // heard before handleEvents returns.
  editor.registerOnEvent("canvas.scroll", () => {
    editor.raiseEvent({ type: "loading.disable" });
    editor.raiseEvent({ type: "editorSaved", forceExecution: true });
  });
  editor.handleEvents({ type: "canvas.scroll" });
  expect(heard).toEqual(["canvas.scroll", "editorSaved", "loading.disable"]);
});

test("a host's command can keep a state of its own", () => {
  const task = find("a");
  const done: string[] = [];
  // Runs the following commands from inside its own execution, then notes its name both in a list
  // outside the diagram and in a property of the task.
  const command = (name: string, ...following: EditCommand[]): EditCommand => ({
    execute() {
      editor.executeCommands(following);
      done.push(name);
      task.setProperty("diagram-name", name);
    },
    rollback() {
      done.pop();
      task.setProperty("diagram-name", "lost");
    },
  });
  // Nested commands wait for the rest of the batch: One and Two finish before Three, so Three sets
  // the name last.
  editor.executeCommands([command("One", command("Three")), command("Two")]);
  const state = () => [...done, task.property("diagram-name")];
  // One undo rolls back all three and empties the list. The name is "a" and not "lost", so the
  // recorded value wins over what a rollback writes.
  editor.run("undo");
  expect(state()).toEqual(["a"]);
  editor.run("redo");
  expect(state()).toEqual(["One", "Two", "Three", "Three"]);
});

test("a host changes properties of shapes, also in commands, and imports JSON text", () => {
  const task = find("a");
  editor.executeCommands({
    execute() {
      task.setProperty("diagram-name", "One");
      editor.setSelection(task);
    },
  });
  expect(editor.getSelection()).toEqual([task]);
  // Outside a command, setting a property is a step of its own, so the undo goes back only to
  // "One".
  task.setProperty("diagram-name", "Two");
  editor.run("undo");
  expect(task.property("diagram-name")).toBe("One");

  const text = JSON.stringify(model(node("UserTask", "a", [0, 0, 100, 80])));
  // The id a is taken, so the copy gets a new one. The selection stays with the task that was
  // selected before.
  const [copy] = editor.importJSON(text, true) ?? [];
  expect([copy?.getCanvas(), editor.getSelection()]).toEqual([editor.getCanvas(), [task]]);
  expect(copy?.resourceId).toMatch(/^sid-/);
  expect(() => editor.importJSON("{")).toThrow(SyntaxError);
  editor.setSelection();
  expect(editor.getSelection()).toEqual([]);
});

test("plugins can be reached by type, and share what each needs", () => {
  const [plugin] = editor.loadedPlugins.filter(({ type }) => type === "DIAGRAM.Plugins.Overlay");
  const mark = document.createElementNS("http://www.w3.org/2000/svg", "circle");
  // Ids and shapes can be mixed, and an unknown id is skipped. A DOM node can stand in one place
  // only, so two circles mean that the mark was copied.
  plugin?.showOverlay(["a", "nobody", find("b")], {}, mark, "SE");
  expect(document.querySelectorAll(".overlays circle")).toHaveLength(2);
  plugin?.hideOverlay();
  expect(document.querySelectorAll(".overlays circle")).toHaveLength(0);
});

test("hosts call the operations of plugins by name", () => {
  const call = (type: string, operation: string, ...values: unknown[]): unknown => {
    const plugin = editor.loadedPlugins.find((each) => each.type === `DIAGRAM.Plugins.${type}`);
    // The operation is called without its plugin as "this", so operations that hosts call this way
    // can't rely on it. An unknown plugin or name ends in a TypeError.
    return Reflect.get(plugin ?? {}, operation)(...values);
  };
  // Read before the cut, as the shape is gone afterwards.
  const { left } = find("a").absoluteBounds;
  editor.setSelection([find("a")]);
  expect([call("Edit", "editCut"), editor.diagram.shapes.find("a")]).toEqual([false, undefined]);
  const pasted = () => {
    call("Edit", "editPaste");
    return editor.getSelection().map(({ absoluteBounds }) => absoluteBounds.left - left);
  };
  // The first paste after a cut lands where the shape was, the second 30 further right.
  expect([pasted(), pasted()]).toEqual([[0], [30]]);

  // The factor multiplies the current zoom, 0.5 times 0.5, whereas the fixed level below replaces
  // it and is held to at most 2.5.
  call("View", "zoom", 0.5);
  call("View", "zoom", 0.5);
  expect(editor.view.zoom).toBe(0.25);
  call("View", "setAFixZoomLevel", 7);
  expect(editor.view.zoom).toBe(2.5);

  const { width } = editor.getCanvas().bounds;
  call("CanvasResize", "resize", "E", true);
  expect(editor.getCanvas().bounds.width).toBe(width - 100);

  call("AddDocker", "setEnableAdd", true);
  call("AddDocker", "setEnableRemove", false);
  expect(call("AddDocker", "enabledAdd")).toBe(true);
});

/** What hosts may follow an edit by, but for moves of the pointer, highlights and the state of toolbars. */
const logged = [
  "mousedown",
  "mouseup",
  "click",
  "dblclick",
  "selectionchanged",
  "propertyChanged",
  "shapeadded",
  "shaperemoved",
  "delete.action.completed",
  "executeCommands",
  "undo.rollback",
  "undo.execute",
  "dragdrop.start",
  "dragdrop.end",
  "dragDocker.docked",
  "arrangement.setToTop",
  "resize.start",
  "resize.end",
] as const;

test("each step of a user is told once, in order", async () => {
  const { host } = editor;
  const heard: string[] = [];
  for (const type of logged) {
    editor.registerOnEvent(type, (event) => {
      // Marks forced events with "!", which tells selection changes that follow an edit from those
      // a user or host makes.
      heard.push("force" in event && event.force ? `${type}!` : type);
    });
  }
  const clicked: unknown[] = [];
  editor.registerOnEvent("click", (_, target) => clicked.push(target));
  const told = async (step: Promise<void>) => {
    await step;
    // Taking everything out of the list leaves it empty, so each step reports just its own events.
    return heard.splice(0).join(" ");
  };
  const drag = (element: Element, by: [number, number], from = { x: 4, y: 4 }) =>
    told(dragMouse(element, from, { x: from.x + by[0], y: from.y + by[1] }));
  const press = (keys: string) => told(userEvent.keyboard(keys));
  const tool = (selector: string) => host.querySelector(selector) as Element;

  // The drag lowers b by 60, from a top of 100 to 160. The next click therefore aims at y 200, and
  // the later drop of the edge's end also counts on b being there.
  expect(await drag(host, [0, 60], { x: 340, y: 140 })).toBe(
    "selectionchanged mousedown dragdrop.start executeCommands selectionchanged! dragdrop.end mouseup click",
  );
  expect(await told(userEvent.click(host, { position: { x: 340, y: 200 } }))).toBe("mousedown mouseup click");
  expect(clicked).toEqual([find("b"), find("b")]);
  // The second click met a shape that was already selected, which makes it the subselection.
  expect(editor.subSelection).toBe(find("b"));
  expect(await drag(tool(".resizer_southeast"), [40, 40])).toBe(
    "resize.start executeCommands selectionchanged! resize.end",
  );
  const button = document.createElement("button");
  document.body.prepend(button);
  // A drag that begins outside the editor and ends over it must tell nothing.
  expect(await told(dragMouse(button, { x: 2, y: 2 }, { x: 600, y: 20 }, host))).toBe("");
  button.remove();
  editor.view.element.focus();
  expect(await press("{F2}Ask{ControlOrMeta>}{Enter}{/ControlOrMeta}")).toBe(
    "propertyChanged executeCommands selectionchanged!",
  );
  expect(await press("{Delete}")).toBe(
    "shaperemoved delete.action.completed executeCommands selectionchanged!",
  );
  expect(await press("{ControlOrMeta>}z{/ControlOrMeta}")).toBe("shapeadded undo.rollback selectionchanged!");
  // A selection made by code is told at once and without force. It also brings up the handles that
  // the next drag takes hold of.
  editor.setSelection([find("start-a")]);
  expect(heard.splice(0)).toEqual(["selectionchanged"]);
  expect(await drag(tool(".edge-handle.end:last-child"), [200, 60])).toBe(
    "dragDocker.docked propertyChanged executeCommands selectionchanged!",
  );
  // Loading tells what was added, but no removal of the shapes it replaces.
  editor.loadSerialized(model(task("new", 0, 0)));
  expect(heard).toEqual(["shapeadded", "propertyChanged", "selectionchanged!"]);
});

test("what a listener changes at once belongs to the step, and an answer to a new value is told to nobody", () => {
  const before = editor.getJSON();
  const follow = { execute: vi.fn(), rollback: vi.fn() };
  // Runs while the removal is still being carried out, so its command joins the same batch and is
  // rolled back by the same undo.
  editor.registerOnEvent("shaperemoved", () => editor.executeCommands(follow));
  const changes: string[] = [];
  const answering = new AbortController();
  editor.registerOnEvent(
    "propertyChanged",
    ({ name, elements: [shape] }) => {
      changes.push(name);
      // Writes a new value each time, which would go on forever if each answer were told. The name
      // change is told, then the documentation it led to; the answer to that is stored silently.
      for (const each of [shape, find("start")])
        each?.setProperty("diagram-documentation", `${changes.length} changes`);
    },
    answering.signal,
  );
  const batches: (readonly EditCommand[])[] = [];
  editor.registerOnEvent("executeCommands", ({ commands }) => batches.push(commands));

  const remove: EditCommand = { execute: (edit) => edit.remove(find("b")) };
  editor.executeCommands(remove);
  expect(batches).toEqual([[remove, follow]]);
  editor.run("undo");
  expect([editor.getJSON(), follow.rollback.mock.calls.length]).toEqual([before, 1]);

  find("a").setProperty("diagram-name", "Ask");
  expect(changes).toEqual(["diagram-name", "diagram-documentation"]);
  // Stops the listener first, so that it can't write anything while the undo runs. That undo has
  // to take back the name and all answers together.
  answering.abort();
  editor.run("undo");
  expect(editor.getJSON()).toEqual(before);
});

test("a list that was changed in place is told when its storing is forced", () => {
  const list = ["one"];
  const shape = find("a");
  shape.setProperty("diagram-documentation", list);
  const told = vi.fn();
  editor.registerOnEvent("propertyChanged", ({ value, oldValue }) => told(value, oldValue));
  // The shape holds this very array, so storing it again looks like no change unless it is forced.
  list.push("two");
  shape.setProperty("diagram-documentation", list);
  expect(told).not.toHaveBeenCalled();
  shape.setProperty("diagram-documentation", list, true);
  // Both values are the same array, so a listener can't learn from them what was added.
  expect(told.mock.calls).toEqual([[list, list]]);
});

test("a host lets its own handle drag an end of an edge", async () => {
  const edge = find("start-a") as Edge;
  const handle = document.createElement("button");
  // Passes the press on to the editor with the last docker of the edge, which is its target end.
  // From there the editor follows the pointer itself, until it is let go over b.
  handle.addEventListener("pointerdown", (uiEvent) =>
    editor.handleEvents({ type: "dragTheDocker", uiEvent }, edge.dockers.at(-1)),
  );
  document.body.prepend(handle);
  await dragMouse(handle, { x: 2, y: 2 }, { x: 350, y: 140 }, editor.host);
  handle.remove();
  expect(edge.getTarget()).toBe(find("b"));
});
