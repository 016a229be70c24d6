/*
 * Runs commands and edits in a mounted editor and checks what they leave behind: children within
 * their parents, copies in the expected parent and place, flows with their bends. Tests open a
 * model, select or move shapes by id and then read the diagram again. They share one editor
 * variable, so a test that opens a second diagram disposes the first itself. What was copied
 * outlives its editor, which is why tests across diagrams copy, dispose, open and paste in that
 * order.
 */
import { afterEach, expect, test } from "vitest";
import { Bounds, readStencilSet } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Edge, Node, type ShapeJson } from "#diagram/shapes";
import { cmmnStencilSet } from "#diagram/stencilsets";
import { flow, model, node, task } from "#diagram/testing";
import { laneTools } from "../bpmn/lane-tools.ts";
import { mountEditor } from "../testing/mount-editor.ts";
import { connectShapes } from "./connect-shapes.ts";
import { moveShapes } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";

let editor: Editor;
// Reaches only the editor that the variable holds at the end of a test.
afterEach(() => editor.dispose());

function open(...parts: Parameters<typeof model>): void {
  editor = mountEditor(model(...parts), { host: document.createElement("div") });
}

/** At 100, 100, with lanes that are 570 wide and 150 high. */
const pool = (...lanes: ShapeJson[][]) =>
  node("Pool", "pool", [100, 100, 600, 150 * lanes.length], {
    childShapes: lanes.map((childShapes, index) =>
      node("Lane", `lane${index}`, [30, 150 * index, 570, 150], { childShapes }),
    ),
  });

/**
 * The cast is a shortcut: ids of flows, such as a-b, are looked up here too, and an unknown id
 * isn't reported.
 */
const find = (id: string) => editor.diagram.shapes.find(id) as Node;
/**
 * Here x and y are the distance to move, not the new position.
 */
const move = (id: string, x: number, y: number) =>
  editor.apply("Move", (edit) => moveShapes(edit, [find(id)], { x, y }));

/**
 * Ids of the nodes that reach beyond their parent at any depth; an empty list means that
 * everything fits.
 */
const stickingOut = () =>
  editor.diagram.canvas
    .getChildShapes(true)
    .filter((shape) => shape instanceof Node)
    .filter(({ parent, absoluteBounds }) => {
      const area = parent?.absoluteBounds;
      // Including a child that fits leaves the area as it is, while one that reaches beyond it
      // makes it larger. A node without a parent would be listed too.
      return !area?.equals(area.include(absoluteBounds));
    })
    .map(({ resourceId }) => resourceId);

test("a lane grows with what is pasted or moved over its lower border, and takes in what crosses its upper one", () => {
  open(pool([task("a", 100, 40)], [task("b", 100, 40)]));
  editor.setSelection([find("a")]);
  editor.run("copy");
  for (let count = 0; count < 4; count++) editor.run("paste");
  // In its lane, b would go from 100, 40 to -100, -30. It is expected to stay in lane1, held at
  // 30, 0, so the five children of lane0 are a and its four copies.
  move("b", -200, -70);
  expect(stickingOut()).toEqual([]);
  expect(find("lane0").children).toHaveLength(5);
  expect(find("lane1").bounds.top).toBe(find("lane0").bounds.bottom);
  expect(find("b").bounds.upperLeft).toEqual({ x: 30, y: 0 });
});

test("a paste doesn't land exactly on an earlier copy", () => {
  open(task("a", 100, 100));
  const corners = [1, 2].map(() => {
    editor.setSelection([find("a")]);
    editor.run("copy");
    editor.run("paste");
    return editor.selection[0]?.absoluteXY.x;
  });
  // Both rounds copy the original at 100. The first copy takes 130, so the second has to go 30
  // further.
  expect(corners).toEqual([130, 160]);
});

test("what is copied from several lanes keeps its places in a diagram without them", () => {
  open(pool([task("a", 100, 40)], [task("b", 300, 40)]), flow("a", "b", { bends: [{ x: 480, y: 180 }] }));
  editor.setSelection(["a", "b", "a-b"].map(find));
  editor.run("copy");
  editor.dispose();
  open();
  editor.run("paste");
  const { canvas } = editor.diagram;
  // In the pool, a was at 100 + 30 + 100 = 230 and 100 + 40 = 140 on the canvas. Its copy keeps
  // that position plus 30 each way, and so do b and the bend.
  expect(canvas.getChildNodes().map(({ absoluteXY }) => absoluteXY)).toEqual([
    { x: 260, y: 170 },
    { x: 460, y: 320 },
  ]);
  expect(canvas.getChildEdges().map(({ points }) => points[1])).toEqual([{ x: 510, y: 210 }]);
});

test("what is pasted onto a lane of another diagram belongs to it", () => {
  open(task("a", 200, 130), task("b", 900, 130), flow("a", "b"));
  editor.setSelection(["a", "b", "a-b"].map(find));
  editor.run("copy");
  editor.dispose();
  open(pool([task("c", 300, 40)], []));
  editor.run("paste");
  const copies = editor.selection.filter((shape) => shape instanceof Node);
  // The pool ends at 700, so the copy of b at 930 lies outside it and goes onto the canvas,
  // although its flow leads to a shape in the lane.
  expect(copies.map(({ parent, absoluteXY }) => [parent, absoluteXY])).toEqual([
    [find("lane0"), { x: 230, y: 160 }],
    [editor.diagram.canvas, { x: 930, y: 160 }],
  ]);
});

test("what is pasted onto a sub-process of another diagram belongs to it if all of it fits in", () => {
  open(task("a", 200, 130), task("b", 400, 130), flow("a", "b"));
  const copyTo = (width: number) => {
    editor.setSelection(["a", "b", "a-b"].map(find));
    editor.run("copy");
    const target = model(node("SubProcess", "sub", [150, 100, width, 300]));
    // A second editor beside the shared one, so it has to be disposed here.
    const other = mountEditor(target, { host: document.createElement("div") });
    other.run("paste");
    const parents = other.selection.filter((shape) => shape instanceof Node).map(({ parent }) => parent);
    other.dispose();
    return parents.map((parent) => parent?.resourceId === "sub");
  };
  expect(copyTo(500)).toEqual([true, true]);
  // The sub-process now spans 150 to 350. The copy of a at 230 starts within it, but that of b at
  // 430 doesn't, so neither goes in.
  expect(copyTo(200)).toEqual([false, false]);
});

test("the copy of a sub-process lies beside it, not in it", () => {
  open(node("SubProcess", "sub", [150, 100, 500, 300]));
  editor.setSelection([find("sub")]);
  editor.run("copy");
  editor.run("paste");
  expect(editor.selection.map(({ parent }) => parent)).toEqual([editor.diagram.canvas]);
});

test("a task is copied from a stage into another case", () => {
  const host = document.createElement("div");
  const openCase = (stage: ShapeJson[]) => {
    const plan = node("CasePlanModel", "plan", [30, 30, 900, 500], { childShapes: stage });
    return mountEditor(model(plan), { host, stencilSet: readStencilSet(cmmnStencilSet) });
  };
  editor = openCase([node("Stage", "stage", [300, 100, 400, 300], { childShapes: [task("a", 50, 50)] })]);
  editor.setSelection([find("a")]);
  editor.run("copy");
  editor.dispose();
  editor = openCase([]);
  editor.run("paste");
  // The task was at 30 + 300 + 50 = 380 and 30 + 100 + 50 = 180 on the canvas; the paste adds 30
  // to both. Its stage isn't copied, so the plan model becomes the parent.
  expect(find("plan").children.map((shape) => (shape as Node).absoluteXY)).toEqual([{ x: 410, y: 210 }]);

  // The other case keeps its own plan model.
  editor.run("selectAll");
  editor.run("copy");
  editor.dispose();
  editor = openCase([]);
  editor.run("paste");
  expect(find("plan").children).toHaveLength(1);
});

test("a copied gateway tests its conditions in the same order, whichever flow was selected last", () => {
  const names = ["first", "second", "third"];
  open(
    node("ExclusiveGateway", "split", [100, 200, 40, 40]),
    ...names.map((name, index) => task(name, 300, 100 * index)),
    ...names.map((name) => flow("split", name, { properties: { name } })),
  );
  // One flow is selected ahead of the others, so that the order of selection can differ from that
  // in the diagram.
  editor.setSelection([find("split-first")]);
  editor.run("selectAll");
  editor.run("copy");
  editor.dispose();
  open();
  editor.run("paste");
  const { childShapes } = editor.getJSON();
  const flows = (childShapes as ShapeJson[]).filter(({ stencil }) => stencil.id === "SequenceFlow");
  // The order of the flows in the stored JSON is what must survive the paste.
  expect(flows.map(({ properties }) => properties?.name)).toEqual(names);
});

test("what is copied goes into its lane where that has moved, with its flows", () => {
  open(
    pool([task("c", 100, 40)], [task("a", 100, 40), task("b", 300, 40)]),
    flow("a", "b", { bends: [{ x: 330, y: 300 }] }),
  );
  editor.setSelection(["a", "b", "a-b"].map(find));
  editor.run("copy");
  move("pool", 0, 200);
  editor.run("paste");
  const copies = editor.selection.filter((shape) => shape instanceof Node);
  // Relative to the lane, the copies are just 30 further each way than the originals at 100, 40
  // and 300, 40, so they have followed the pool.
  expect(copies.map(({ parent, bounds }) => [parent, bounds.upperLeft])).toEqual([
    [find("lane1"), { x: 130, y: 70 }],
    [find("lane1"), { x: 330, y: 70 }],
  ]);
  const [, , copy] = editor.selection;
  // The bend follows both steps: 300 + 200 for the pool + 30 for the paste = 530, and 330 + 30 =
  // 360 across.
  expect((copy as Edge).points[1]).toEqual({ x: 360, y: 530 });
});

test("a copy lies above the original, also where their sizes differ by a rounding error", () => {
  open(node("SubProcess", "sub", [34.1, 100.3, 300.3, 200.7]));
  editor.setSelection([find("sub")]);
  editor.run("copy");
  for (let count = 0; count < 3; count++) editor.run("paste");
  const lefts = editor.diagram.canvas.children.map((shape) => (shape as Node).bounds.left);
  // Later children are drawn above earlier ones, so each later copy has to lie at least as far
  // right as the one before.
  expect(lefts).toEqual(lefts.toSorted((a, b) => a - b));
});

// In the first row b lies to the right of the pool and keeps its place. In the second, a starts
// left of the pool, and both tasks move by 20, which keeps their distance.
test.each([
  [200, 900, [200, 900]],
  [10, 130, [30, 150]],
])("a new pool takes in the whole process that it is dropped on, at %i to %i", (a, b, lefts) => {
  open(task("a", a, 150), task("b", b, 150), flow("a", "b"));
  const stencil = editor.diagram.stencilSet.stencil("Pool");
  editor.apply("Add", (edit) => {
    if (stencil?.type !== "node") return;
    // Bounds takes two corners, unlike the node helper with its width and height: this pool
    // reaches from 100 to 800 across.
    edit.selection = [new Node("pool", stencil, new Bounds(100, 100, 700, 350))];
    edit.addAll(edit.selection, edit.canvas);
  });
  expect(find("pool").children[0]?.children).toEqual([find("a"), find("b")]);
  expect(stickingOut()).toEqual([]);
  expect(["a", "b"].map((id) => find(id).absoluteBounds.left)).toEqual(lefts);
});

test("a moved pool takes in what fits, and goes behind a process that doesn't", () => {
  open(task("in", 200, 520), task("a", 400, 520), task("far", 900, 520), flow("a", "far"), pool([]));
  // The pool then covers 100 to 700 across and starts at 500. Both in and a are over it, but a has
  // a flow to far at 900, so it stays outside and must be drawn above the pool.
  move("pool", 0, 400);
  expect(find("in").parent).toBe(find("lane0"));
  const order = editor.diagram.canvas.children;
  expect(order.indexOf(find("a"))).toBeGreaterThan(order.indexOf(find("pool")));
});

test("a growing sub-process pushes its neighbors, but nothing in other lanes", () => {
  const part = node("SubProcess", "part", [50, 10, 200, 130], { childShapes: [task("inner", 20, 20)] });
  open(pool([part, task("next", 280, 30)], [task("other", 280, 30)]));
  // Takes inner from 20 to 170 in a sub-process only 200 wide, which has to grow to the right. The
  // gap of 30 to next was there before: 50 + 200 = 250, and next starts at 280.
  move("inner", 150, 0);
  expect(stickingOut()).toEqual([]);
  expect(find("next").bounds.left - find("part").bounds.right).toBe(30);
  expect(find("other").bounds.left).toBe(280);
});

test("the flow of a boundary event keeps right angles when its task is resized", () => {
  // The timer's center, 175, 180, is its docker 75, 80 added to the task's corner. The bend at
  // 175, 340 lies straight below it.
  open(
    task("a", 100, 100, { outgoing: [{ resourceId: "timer" }] }),
    node("BoundaryTimerEvent", "timer", [160, 165, 30, 30], { dockers: [{ x: 75, y: 80 }] }),
    task("b", 400, 300),
    flow("timer", "b", { bends: [{ x: 175, y: 340 }] }),
  );
  editor.apply("Resize", (edit) => resizeNode(edit, find("a"), new Bounds(100, 100, 300, 200)));
  const { points } = editor.diagram.shapes.find("timer-b") as Edge;
  const [start, bend, end] = points;
  expect(points).toHaveLength(3);
  expect(start?.x).toBeCloseTo(find("timer").bounds.center.x);
  // Right angles mean that the bend shares its x with the start and its y with the end.
  expect(bend).toEqual({ x: expect.closeTo(start?.x ?? 0), y: end?.y });
});

test("names stay clear of a new lane caption and of a gateway's upward flow", () => {
  const gateway = node("ExclusiveGateway", "split", [5, 100, 40, 40], { properties: { name: "Valid?" } });
  open(pool([gateway, node("StartNoneEvent", "above", [10, 10, 30, 30])]));
  laneTools(editor, find("pool"))[0]?.run();
  // Bounds are relative to the parent, where the gateway's center began at 5 + 20 = 25. Without a
  // lane tool to run, it would still be there and the test would fail.
  expect(find("split").bounds.center.x).toBeGreaterThanOrEqual(75);
  const edge = editor.diagram.stencilSet.stencil("SequenceFlow");
  editor.apply("Connect", (edit) => {
    if (edge?.type === "edge") connectShapes(edit, edge, find("above"), find("split"));
  });
  // The gateway is 40 high, so a label at 43 starts just below it, away from the flow that arrives
  // from above.
  expect(find("split").labels).toMatchObject([{ valign: "top", y: 43 }]);
});

test.each([
  ["UserTask", "name"],
  ["TextAnnotation", "text"],
])(
  "a %s opens and moves with its stored size, and grows with an edited text, lane and all",
  (stencil, key) => {
    // Needs far more than the stored height of 80, so a node that grew on opening or moving would
    // show it.
    const text = "Ask the customer for the missing documents before the claim is closed. ".repeat(3);
    open(pool([node(stencil, "a", [60, 40, 100, 80], { properties: { [key]: text } })], []));
    move("a", 10, 0);
    expect(find("a").bounds.height).toBe(80);
    // Taken after the move, since the one undo below takes back only the renaming, along with the
    // growth of node and lane.
    const before = editor.getJSON();
    // One more character is enough: growth depends on the label's text having changed, not on by
    // how much. The model names the property without the prefix that setProperty gets.
    editor.apply("Rename", (edit) => edit.setProperty(find("a"), `diagram-${key}`, `${text}!`));
    expect(find("a").bounds.height).toBeGreaterThan(150);
    expect(stickingOut()).toEqual([]);
    editor.diagram.undo();
    expect(editor.getJSON()).toEqual(before);
  },
);
