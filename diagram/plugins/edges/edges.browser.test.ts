/*
 * Drives a mounted editor with real mouse and keyboard input and checks what becomes of its edges:
 * reshaping, naming, docking, connecting, appending and labels. Before each test a fresh editor
 * gets the same small diagram, and the helpers read the shared `host` and `editor` when they are
 * called, so a test may put another editor in their place. Positions are relative to the host and
 * match diagram units because the viewport is unscaled first. Expectations read the model, the
 * selection or the page's elements, and several undo a step to show that a gesture was a single
 * one.
 */
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { type Point, readStencilSet } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { Edge, Node } from "#diagram/shapes";
import { cmmnStencilSet } from "#diagram/stencilsets";
import { end, flow, model, node, start, task } from "#diagram/testing";
import { lineOf } from "../routes/edge-line.ts";
import { mountEditor } from "../testing/mount-editor.ts";
import { dragMouse, unscaleViewport } from "../testing/mouse.ts";

let host: HTMLElement;
let editor: Editor;

beforeEach(async () => {
  await unscaleViewport();
  // Tasks are 100 by 80, so the centres are a (150, 100), b (450, 100), s (35, 100) and e (450,
  // 315). The flow runs level at y 100 with its middle at x 300; most positions below derive from
  // these numbers.
  editor = mountEditor(
    model(start("s", 20, 85), task("a", 100, 60), task("b", 400, 60), end("e", 435, 300), flow("a", "b")),
  );
  host = editor.host;
});
afterEach(() => editor.dispose());

/**
 * The flow's default id joins those of its ends. The cast hides a missing edge, so a test fails
 * only where it uses the result.
 */
const edge = (id = "a-b") => editor.diagram.shapes.find(id) as Edge;
/**
 * Looks at direct children of the canvas only; an edge nested in another shape wouldn't be
 * counted.
 */
const edges = () => editor.diagram.canvas.children.filter((shape): shape is Edge => "dockers" in shape);
const at = (x: number, y: number): Point => ({ x, y });
const drag = (from: Point, to: Point) => dragMouse(host, from, to);
const click = (position: Point) => userEvent.click(host, { position });

describe("the line of a flow", () => {
  test("moves where it is dragged, at right angles, and back by undo", async () => {
    await drag(at(300, 100), at(300, 200));
    // The ends stay docked at the centres, so moving the only segment down by 100 needs two new
    // corners, at y 200.
    expect(lineOf(edge())).toEqual([at(150, 100), at(150, 200), at(450, 200), at(450, 100)]);
    expect(editor.selection).toEqual([edge()]);
    editor.diagram.undo();
    expect(lineOf(edge())).toEqual([at(150, 100), at(450, 100)]);
  });

  test("is added to the selection by a click with Shift, also on its middle, and taken out by another", async () => {
    await click(at(120, 80));
    const [selected] = editor.selection;
    // The same click runs twice: the first round adds the edge behind the task, the second takes
    // it out and leaves the task.
    for (const expected of [[selected, edge()], [selected]]) {
      await userEvent.hover(host, { position: at(290, 100) });
      await userEvent.click(host, { position: at(300, 100), modifiers: ["Shift"] });
      expect(editor.selection).toEqual(expected);
    }
  });

  test("is named by a double click, also on its middle, where a handle stands", async () => {
    await userEvent.dblClick(host, { position: at(300, 100) });
    // Ctrl or Cmd with Enter finishes the text; the key must be released again, or it would alter
    // later input.
    await userEvent.keyboard("yes{ControlOrMeta>}{Enter}{/ControlOrMeta}");
    expect(edge().property("diagram-name")).toBe("yes");
  });

  test("is bent by the toolbar's tool, within 10 units, and by keys at its handles", async () => {
    editor.run("addBendPoint");
    // This click is 150 units off the line and adds nothing, yet the tool stays active for the
    // next one, which is 8 units off.
    await click(at(300, 250));
    await click(at(300, 108));
    expect(edge().points[1]).toEqual(at(300, 108));
    const bend = document.querySelector<HTMLElement>('[aria-label="Bend point 1"]');
    bend?.focus();
    await userEvent.keyboard("{ArrowDown}");
    // An arrow key without Ctrl moves by 20: 108 + 20 = 128.
    expect(edge().points[1]).toEqual(at(300, 128));
    await userEvent.keyboard("{Delete}");
    expect(edge().points).toHaveLength(2);
    // Delete on the focused handle must take the bend point only, not the selected edge as well.
    expect(edge().parent).toBeDefined();
  });
});

describe("an end", () => {
  test("that is clicked selects its shape, with Shift in addition, or the edge where the shape has ended", async () => {
    const sub = node("SubProcess", "sub", [0, 0, 600, 200], {
      childShapes: [task("a", 100, 60), task("b", 400, 60)],
    });
    editor.loadSerialized(model(sub, flow("a", "b")));
    const selected = () => editor.selection.map(({ resourceId }) => resourceId);
    await click(at(120, 80));
    await userEvent.hover(host, { position: at(380, 100) });
    // b begins at x 400. So 402 is on the end's handle but inside the shape, while 397 below is on
    // the handle just outside it, which selects the edge.
    await userEvent.click(host, { position: at(402, 100), modifiers: ["Shift"] });
    expect(selected()).toEqual(["a", "b"]);
    await userEvent.hover(host, { position: at(380, 100) });
    await click(at(397, 100));
    expect(selected()).toEqual(["a-b"]);
  });

  const pullEnd = (to: Point) => drag(at(399, 100), to);

  test("comes off only when it is pulled, and goes to what the rules accept", async () => {
    editor.setSelection([edge()]);
    // A pull of 5 left and 4 down, about 6.4 units, is too short to undock the end, although it
    // stops outside b.
    await pullEnd(at(394, 104));
    expect(edge().getTarget()?.resourceId).toBe("b");
    editor.setSelection([edge()]);
    await pullEnd(at(447, 318));
    expect(edge().getTarget()?.resourceId).toBe("e");
    // The upright part stands halfway between a's right border and e's left one: (200 + 435) / 2 =
    // 317.5. The drop was 3 units off e's centre, but the end aims at the centre.
    expect(lineOf(edge())).toEqual([at(150, 100), at(317.5, 100), at(317.5, 315), at(450, 315)]);
    editor.diagram.undo();
    expect(edge().getTarget()?.resourceId).toBe("b");
    editor.setSelection([edge()]);
    // The start event s stands here and accepts no incoming flow, so the end is left without a
    // target.
    await pullEnd(at(35, 100));
    expect(edge().getTarget()).toBeUndefined();
    const loose = Array.from(document.querySelectorAll(".loose"), ({ ariaLabel }) => ariaLabel);
    expect(loose).toEqual([`End ${edge().points.length - 1}, not connected`]);
  });
});

describe("a new flow", () => {
  const connectFrom = async (id: string, to: Point) => {
    const shape = editor.diagram.shapes.find(id);
    if (shape) editor.setSelection([shape]);
    // The tools find their place with the next frame.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    const { x, y } = document.querySelector('[aria-label="Connect"]')?.getBoundingClientRect() ?? at(0, 0);
    // The button's rectangle is in page coordinates, whereas drags count from the host's corner;
    // the 10 units lead from the button's corner into it.
    const { left, top } = host.getBoundingClientRect();
    await drag(at(x - left + 10, y - top + 10), to);
  };

  test("joins two shapes; a refused one takes none", async () => {
    await connectFrom("b", at(450, 315));
    expect(edges().map((edge) => [edge.getSource()?.resourceId, edge.getTarget()?.resourceId])).toEqual([
      ["a", "b"],
      ["b", "e"],
    ]);
    // The new flow takes typed text as its name at once, with no double click.
    await userEvent.keyboard("yes{ControlOrMeta>}{Enter}{/ControlOrMeta}");
    expect(edges()[1]?.property("diagram-name")).toBe("yes");
    await connectFrom("b", at(35, 100));
    expect(edges()).toHaveLength(2);
  });

  test("to a task of a case says that it ends at a criterion", async () => {
    const problems: string[] = [];
    const tasks = [node("UserTask", "a", [100, 100, 100, 80]), node("UserTask", "b", [400, 100, 100, 80])];
    // The second editor replaces the first in the shared variables, so that the helpers act on it
    // and `afterEach` disposes it.
    editor.dispose();
    editor = mountEditor(model(node("CasePlanModel", "plan", [20, 20, 640, 400], { childShapes: tasks })), {
      stencilSet: readStencilSet(cmmnStencilSet),
      showProblem: (text) => problems.push(text),
    });
    host = editor.host;
    // Children are placed relative to the plan: b's centre is 20 + 400 + 50 = 470 and 20 + 100 +
    // 40 = 160.
    await connectFrom("a", at(470, 160));
    expect(problems).toEqual([expect.stringContaining('drop "Entry criterion" on its border')]);
  });

  test("that ends nowhere offers what could be there, and is one step with it", async () => {
    await connectFrom("a", at(250, 300));
    expect(edges()).toHaveLength(2);
    // While the menu is open the canvas already has the second edge, but the saved form still
    // counts four nodes and one flow.
    expect(editor.getJSON().childShapes).toHaveLength(5);
    await userEvent.keyboard("{ArrowDown}{Enter}");
    expect(editor.selection[0]?.stencil.idWithoutNs).toBe("ExclusiveGateway");
    expect(edges()[1]?.getTarget()).toBe(editor.selection[0]);
    editor.diagram.undo();
    expect(editor.diagram.canvas.children).toHaveLength(5);

    const lane = node("Lane", "lane", [30, 0, 570, 400], { childShapes: [task("c", 70, 60)] });
    editor.loadSerialized(model(node("Pool", "pool", [20, 20, 600, 400], { childShapes: [lane] })));
    // The drop lands on the lane, not on the bare canvas, and must still offer shapes.
    await connectFrom("c", at(400, 300));
    await userEvent.keyboard("{ArrowDown}{Enter}");
    expect(edges().map(({ stencil }) => stencil.idWithoutNs)).toEqual(["SequenceFlow"]);
  });
});

test("connecting starts once when its key repeats, and needs no hover before the press", async () => {
  editor.run("connect");
  editor.run("connect");
  await drag(at(450, 100), at(250, 300));
  expect(document.querySelectorAll(".quick-menu-items-container.list")).toHaveLength(1);
});

test.each<[string, [number, number, number, number]]>([
  ["Diagram_Bottom", [200, 100, 100, 80]],
  ["Diagram_Right", [200, 0, 100, 2000]],
])("the menu has the class %s beside a shape at %j", async (side, bounds) => {
  editor.diagram.load(model(node("UserTask", "t", bounds)));
  editor.setSelection([editor.diagram.shapes.find("t") as Node]);
  await expect.poll(() => document.querySelector(`.quick-menu-items-container.${side}`)).not.toBeNull();
});

test("what the menu appends beside the view comes into it", async () => {
  host.style.width = "520px";
  // The view learns of the new width only later; clicking before that would use the old visible
  // area.
  await expect.poll(() => editor.view.visible.width).toBe(520);
  await click(at(450, 80));
  await userEvent.click(document.querySelector('[aria-label="Append user task"]') as Element);
  const [added] = editor.selection as [Node];
  expect(added).not.toBe(editor.diagram.shapes.find("b"));
  expect(editor.view.visible.isIncluded(added.absoluteBounds.lowerRight)).toBe(true);
});

test("what the menu appends in a sub-process stands beside the shape, where the sub-process's own flow gives way", async () => {
  const content = { childShapes: [task("a", 30, 40)] };
  editor.loadSerialized(
    model(node("SubProcess", "sub", [50, 50, 200, 160], content), task("b", 300, 90), flow("sub", "b")),
  );
  const [a, b] = ["a", "b"].map((id) => editor.diagram.shapes.find(id) as Node);
  editor.setSelection([a as Node]);
  await userEvent.click(document.querySelector('[aria-label="Append user task"]') as Element);
  const [added] = editor.selection as [Node];
  const { y } = (a as Node).absoluteBounds.center;
  // Matching a two-item array also demands exactly two points, so the connecting flow is straight
  // and level.
  expect(added.incoming[0]).toMatchObject({ points: [{ y }, { y }] });
  expect(added.absoluteBounds.center.y).toBe(y);
  // Between a's right border (180) and the sub-process's (250) there are only 70 units, too few
  // for another task, so b has to move from x 300.
  expect(b?.absoluteBounds.left).toBeGreaterThan(added.absoluteBounds.right);
});

test("a click on the target connects, also where the page has the editor in a shadow root", async () => {
  const modeler = document.body.appendChild(document.createElement("div"));
  // Outside a shadow root, events name its host element as target; `followPointer` finds the
  // editor through `composedPath()`, which lists inner elements only for an open root.
  modeler.attachShadow({ mode: "open" }).append(host);
  const [b, e] = ["b", "e"].map((id) => editor.diagram.shapes.find(id) as Node);
  editor.setSelection([b as Node]);
  editor.run("connect");
  await click(at(450, 315));
  expect(b?.outgoing.map((flow) => (flow as Edge).getTarget())).toEqual([e]);
});

test("connecting ends when a key deletes its shape", async () => {
  editor.setSelection([edge().getSource() as Node]);
  editor.run("connect");
  await userEvent.hover(host, { position: at(450, 200) });
  await userEvent.keyboard("{Delete}");
  await click(at(450, 315));
  // Edges without a source are left out, so only a flow still drawn from a deleted shape would
  // fail here.
  expect(edges().filter((edge) => edge.getSource())).toEqual([]);
  expect(document.querySelector("[data-gesture]")).toBeNull();
});

test("the label of a message stands level beside the middle of its upright line, also when an end has moved", () => {
  editor.loadSerialized(
    model(
      node("Pool", "p", [50, 50, 600, 120]),
      node("Pool", "q", [50, 350, 600, 120]),
      flow("p", "q", { id: "m", stencil: "MessageFlow" }),
    ),
  );
  const message = edge("m");
  const labelPlace = () => editor.view.labelPlace(message, "text_name");
  // The gap runs from y 170 to 350, middle 260; x is the line's 350 plus 10. With the lower pool
  // at 450 the middle becomes 310.
  expect(labelPlace()).toMatchObject({ at: { x: 360, y: expect.closeTo(260, 0) }, rotation: 0 });
  editor.apply("Move", (edit) => edit.moveBy(editor.diagram.canvas.children[1] as Node, at(0, 100)));
  expect(labelPlace()).toMatchObject({ at: { x: 360, y: expect.closeTo(310, 0) }, rotation: 0 });
});
