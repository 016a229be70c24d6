/*
 * Drives a mounted diagram editor in a real browser, by mouse, finger, keyboard and named
 * commands, and checks what becomes of its shapes, selection and undo history. A fresh editor with
 * the same small process is set up before a test and disposed of after it, and the helpers reach
 * it through two shared variables. Positions passed to a drag are measured from the host, which at
 * zoom 1 and without scrolling are also canvas coordinates. Where the view catches up later, as
 * after scrolling or resizing, a test must poll before it goes on.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { readStencilSet } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { newShapes } from "#diagram/plugins";
import type { Edge, Node, Shape } from "#diagram/shapes";
import { flow, hostStencilSet, model, node, start, task } from "#diagram/testing";
import { getLeafLanes } from "../lanes/swimlanes.ts";
import { mountEditor } from "../testing/mount-editor.ts";
import { dragFinger, dragMouse, unscaleViewport } from "../testing/mouse.ts";

let host: HTMLElement;
let editor: Editor;

/**
 * Throws for an unknown id, so a test that expects a shape to be gone has to ask the diagram
 * itself. The cast checks nothing: ids of edges, such as "start-a", work here too.
 */
const find = (id: string): Node => {
  const shape = editor.diagram.shapes.find(id);
  if (!shape) throw new Error(`No shape ${id}`);
  return shape as Node;
};
const select = (...ids: string[]) => editor.setSelection(ids.map(find));
/**
 * The default is evaluated at the call, so it is the selection of that moment. Positions include
 * the containers' offsets: "b" at (50, 60) in "sub" at (300, 50) gives (350, 110).
 */
const places = (shapes: readonly Shape[] = editor.selection) =>
  shapes.map(({ absoluteXY: { x, y } }) => [x, y]);
const drawing = (id: string) => document.getElementById(`svg-${id}`) as unknown as SVGGElement;
const field = () => document.getElementById("shapeTextInput") as HTMLTextAreaElement | null;

/** From one place in the host to another. */
const drag = (from: [number, number], to: [number, number]) =>
  dragMouse(host, { x: from[0], y: from[1] }, { x: to[0], y: to[1] });

beforeEach(async () => {
  await unscaleViewport();
  // The tests count on this layout: "a" covers 130 to 230 by 100 to 180, and "sub" 300 to 600 by
  // 50 to 250. The timer's docker is relative to "a", so its center is at (180, 179), on the lower
  // border. The flows get ids made of their ends, such as "a-sub".
  editor = mountEditor(
    model(
      start("start", 50, 125),
      task("a", 130, 100, { outgoing: [{ resourceId: "timer" }] }),
      { ...node("BoundaryTimerEvent", "timer", [165, 165, 30, 30]), dockers: [{ x: 50, y: 79 }] },
      node("SubProcess", "sub", [300, 50, 300, 200], {
        childShapes: [task("b", 50, 60), task("c", 180, 60)],
      }),
      flow("start", "a"),
      flow("a", "sub"),
      flow("b", "c"),
    ),
  );
  host = editor.host;
  // Keys go to the focused element, so without this the keyboard tests would not reach the editor.
  editor.view.element.focus();
});
afterEach(() => editor.dispose());

test("a finger moves a shape, and scrolls where there is none", async () => {
  const { scrollLeft } = host;
  // The finger moves by (40, 150), which would put "a" at (170, 250). The grid takes that back to
  // (165, 240).
  await dragFinger(host, { x: 150, y: 120 }, { x: 190, y: 270 });
  expect(places([find("a")])).toEqual([[165, 240]]);
  expect(host.scrollLeft).toBe(scrollLeft);
  // This swipe starts above "sub", whose top is at 50, and so on the empty canvas.
  await dragFinger(host, { x: 300, y: 20 }, { x: 100, y: 20 });
  await vi.waitFor(() => expect(host.scrollLeft).toBeGreaterThan(scrollLeft));
});

test("a shape doesn't follow a pointer whose release was lost", () => {
  const send = (type: string, x: number, buttons: number) =>
    drawing("a").dispatchEvent(
      new PointerEvent(type, { bubbles: true, composed: true, clientX: x, clientY: 140, buttons }),
    );
  select("a");
  const before = places();
  send("pointerdown", 180, 1);
  // A move with no button held is the only trace of a release that happened out of sight.
  for (const x of [190, 230]) send("pointermove", x, 0);
  send("pointerup", 230, 0);
  expect(places()).toEqual(before);
});

test("an event that is dragged by its label stays on the border", async () => {
  // The timer needs a name first, or there would be no label to drag.
  editor.apply("Name", (edit) => edit.setProperty(find("timer"), "diagram-name", "late"));
  const label = drawing("timer").querySelector("text")?.getBoundingClientRect();
  if (!label) throw new Error("No label");
  const { left, top } = host.getBoundingClientRect();
  const [x, y] = [label.x + label.width / 2 - left, label.y + label.height / 2 - top];
  // Moving 30 to the right takes the timer's center from 180 to about 210, still within the lower
  // border of "a", which ends at 230. The 3 pixels down must not detach it.
  await drag([x, y], [x + 30, y + 3]);
  expect(find("timer").dock?.shape).toBe(find("a"));
});

describe("the clipboard", () => {
  test("gives copies ever further off, in the same container, and what was cut in its place", () => {
    select("b");
    editor.run("copy");
    const at: number[][] = [];
    for (let turn = 0; turn < 3; turn++) {
      editor.run("paste");
      at.push(...places());
      expect(editor.selection[0]?.parent).toBe(find("sub"));
    }
    // The original is at (350, 110), and each paste adds 30 in both directions to the one before.
    expect(at).toEqual([
      [380, 140],
      [410, 170],
      [440, 200],
    ]);
    select("start");
    editor.run("cut");
    expect(editor.diagram.shapes.find("start")).toBeUndefined();
    editor.run("paste");
    expect(places()).toEqual([[50, 125]]);
  });

  test("gives pools and lanes back where they were", () => {
    const lanes = ["one", "two", "three", "four"].map((id, index) =>
      node("Lane", id, [30, index * 100, 570, 100], { properties: { name: id } }),
    );
    editor.loadSerialized(model(node("Pool", "pool", [60, 30, 600, 400], { childShapes: lanes })));
    // Pairs names with positions, so that lanes in the right places but in the wrong order are
    // noticed as well.
    const names = () =>
      getLeafLanes(find("pool")).map((lane) => [lane.property("diagram-name"), lane.bounds.top]);
    const before = names();
    // Selected from the bottom up, so the order of the selection must not become the order of the
    // lanes.
    select("three", "two");
    editor.run("cut");
    editor.run("paste");
    expect(names()).toEqual(before);
    select("pool");
    editor.run("copy");
    editor.run("paste");
    expect(places()[0]).toEqual([90, 60]);
  });

  test("serves all diagrams of the page, but leaves no shape where it can't stand", () => {
    editor.loadSerialized(
      model(
        task("a", 100, 100),
        node("Pool", "pool", [300, 0, 600, 250], {
          childShapes: [node("Lane", "lane", [30, 0, 570, 125]), node("Lane", "next", [30, 125, 570, 125])],
        }),
      ),
    );
    // Copies in one editor and pastes in a second, empty one. The kinds are read before that one
    // is disposed of, and the first editor stays usable for the next call.
    const pasted = (...ids: string[]) => {
      select(...ids);
      editor.run("copy");
      const other = mountEditor(model(), { host, showProblem() {} });
      other.run("paste");
      const kinds = other.selection.map(({ stencil }) => stencil.idWithoutNs);
      other.dispose();
      return kinds;
    };
    expect(pasted("a")).toEqual(["UserTask"]);
    expect(pasted("pool")).toEqual(["Pool"]);
    // A lane on its own has no pool to go into in the empty diagram, so nothing is pasted.
    expect(pasted("lane")).toEqual([]);
  });

  test("refuses shapes of another stencil set, and says so", () => {
    select("a");
    editor.run("copy");
    const showProblem = vi.fn();
    const other = mountEditor({}, { host, stencilSet: readStencilSet(hostStencilSet), showProblem });
    other.run("paste");
    expect(other.diagram.shapes.size).toBe(0);
    other.dispose();
    expect(showProblem).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("does not match"));
  });

  test("takes along what is on the border and inside, and frees what leads elsewhere", () => {
    select("a", "sub", "start-a");
    editor.run("copy");
    editor.run("paste");
    // Three shapes are selected but seven arrive: the timer comes with "a", and "b" and "c" come
    // with "sub". The event "start" stays behind although a selected flow begins at it.
    const kinds = editor.selection.map(({ stencil }) => stencil.idWithoutNs).sort();
    expect(kinds).toEqual([
      "BoundaryTimerEvent",
      "SequenceFlow",
      "SequenceFlow",
      "SubProcess",
      "UserTask",
      "UserTask",
      "UserTask",
    ]);
    const sizes: number[] = [];
    editor.registerOnEvent("delete.action.completed", () => sizes.push(editor.diagram.shapes.size));
    editor.run("deleteItem");
    // The nine shapes of the initial model are left once the seven pasted ones are gone. A single
    // number also shows that the event fired once, and after the removal.
    expect(sizes).toEqual([9]);
  });
});

describe("a palette entry", () => {
  // Puts a stand-alone button on the page that offers the stencil in both ways, by dragging and by
  // clicking. It replaces the button of an earlier call, so there is one at a time.
  const press = (kind: string) => {
    const entry = document.createElement("button");
    entry.style.cssText = "display: block; width: 100px; height: 30px";
    document.body.querySelector(":scope > button")?.remove();
    document.body.prepend(entry);
    const stencil = editor.diagram.stencilSet.stencil(kind);
    const shapes = editor.service(newShapes);
    if (!stencil || !shapes) throw new Error(`No ${kind}`);
    entry.addEventListener("pointerdown", (event) => shapes.drag(stencil, event));
    entry.addEventListener("click", () => shapes.add(stencil));
    return entry;
  };
  // Starts in the middle of the 100 by 30 button, while the end is measured from the host.
  const dropAt = (entry: HTMLElement, x: number, y: number) =>
    dragMouse(entry, { x: 50, y: 15 }, { x, y }, host);
  const added = () =>
    editor.selection.map(({ stencil, parent }) => [stencil.idWithoutNs, parent?.resourceId]);

  test("that is dragged lands where it is let go, if that takes it", async () => {
    const before = editor.getJSON();
    await dropAt(press("UserTask"), 5, 5);
    expect(added()).toEqual([["UserTask", "canvas"]]);
    expect(places()).toEqual([[0, 0]]);
    editor.run("undo");
    expect(editor.getJSON()).toEqual(before);
    await dropAt(press("UserTask"), 450, 80);
    expect(added()).toEqual([["UserTask", "sub"]]);
    editor.run("undo");
    await dropAt(press("Lane"), 150, 300);
    // Below "sub" there is only canvas, which takes no lane, so the drop changes nothing. The
    // comparison also covers the undo before it, as a task left in "sub" would show up here.
    expect(editor.getJSON()).toEqual(before);
    await dropAt(press("Pool"), 250, 240);
    // The last shape found at a point is the uppermost. A new pool must not cover the event that
    // was there before.
    expect(
      editor.diagram.shapes.getAbstractShapesAtPosition(find("start").absoluteBounds.center).at(-1),
    ).toBe(find("start"));
    // The pool is not undone, so this drop happens with it still in the diagram.
    await dropAt(press("SubProcess"), 640, 300);
    expect(added()).toEqual([["SubProcess", "canvas"]]);
    expect(editor.diagram.shapes.getAbstractShapesAtPosition({ x: 590, y: 300 }).at(-1)).toBe(
      editor.selection[0],
    );
  });

  test("that is clicked follows what is selected", async () => {
    // As after a drag at a smaller zoom.
    editor.apply("Move", (edit) => edit.moveBy(find("c"), { x: 0, y: 0.4 }));
    const before = editor.getJSON();
    select("c");
    await userEvent.click(press("EndNoneEvent"));
    // The center of "c" is at 150.4 after the move, so a new event placed at a rounded position
    // would fail here.
    expect(editor.selection[0]?.absoluteBounds.center.y).toBeCloseTo(find("c").absoluteBounds.center.y, 6);
    expect(added()).toEqual([["EndNoneEvent", "sub"]]);
    expect((editor.selection[0]?.incoming[0] as Edge | undefined)?.getSource()).toBe(find("c"));
    // One undo has to take back both the event and the flow that joins it to "c".
    editor.run("undo");
    expect(editor.getJSON()).toEqual(before);
  });
});

test("arrow keys move shapes as far as there is room; border nodes slide along their host", async () => {
  select("start");
  // Steps of 20 lead from 50 to 30 and 10, and the third stops at the edge of the canvas instead
  // of going to -10.
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}{ArrowLeft}");
  expect(places()).toEqual([[0, 125]]);
  await userEvent.keyboard("{ControlOrMeta>}{ArrowRight}{/ControlOrMeta}{Shift>}{ArrowRight}{/Shift}");
  expect(places()).toEqual([[5, 125]]);
  select("timer");
  await userEvent.keyboard("{ArrowLeft}");
  expect(find("timer").dock?.shape).toBe(find("a"));
  expect(find("timer").bounds.center.x).toBeCloseTo(160, 0);
  // Along the lower border, left and right slide the timer, but down leads away from it and so
  // detaches it.
  await userEvent.keyboard("{ArrowDown}");
  expect(find("timer").dock).toBeUndefined();

  // Without its two ends the flow is free, and can be moved like a node.
  editor.apply("Delete", (edit) => edit.removeAll([find("start"), find("a")]));
  select("start-a");
  const { left } = find("start-a").bounds;
  // One press more than the distance needs, so the last must have no effect: from 65, four presses
  // reach 0 and a fifth follows.
  await userEvent.keyboard("{ArrowLeft}".repeat(Math.ceil(left / 20) + 1));
  expect(find("start-a").bounds.left).toBe(0);
});

test("a shape that the host removes while it is dragged doesn't come back", async () => {
  select("a");
  // The attribute is there only during a gesture, so moves before the drag has begun leave the
  // shape alone.
  const remove = () =>
    editor.view.element.hasAttribute("data-gesture") &&
    editor.apply("Delete", (edit) => edit.remove(find("a")));
  window.addEventListener("pointermove", remove, { signal: editor.gestureSignal });
  await drag([180, 140], [180, 300]);
  expect(editor.diagram.shapes.find("a")).toBeUndefined();
  // Had the drag still been carried out after the removal, its own command would be the latest
  // one.
  expect(editor.diagram.undoLabel).toBe("Delete");
});

test("a frame selects what lies wholly inside it, whichever way it is drawn", async () => {
  const selected = () => editor.selection.map(({ resourceId }) => resourceId);
  // Drawn from the lower right to the upper left, the frame covers 20 to 290 by 60 to 300. It ends
  // short of "sub" at 300, so the flow that leads there is not wholly inside either.
  await drag([290, 300], [20, 60]);
  expect(selected()).toEqual(["start", "a", "timer", "start-a"]);
  // With the left side at 100, "start" at 50 drops out, and its flow with it.
  await drag([290, 300], [100, 60]);
  expect(selected()).toEqual(["a", "timer"]);
});

test("a name that is typed at the edge of the view is kept, and scrolling away drops it", async () => {
  host.style.height = "160px";
  await expect.poll(() => editor.view.visible.height).toBe(160);
  select("start");
  await userEvent.keyboard("Truck{Enter}arrives");
  // The view has to scroll by itself while the name is being typed, and this scrolling must not
  // close the field.
  await vi.waitFor(() => expect(host.scrollTop).toBeGreaterThan(0));
  await userEvent.keyboard("{Enter}at the gate{Control>}{Enter}{/Control}");
  expect(find("start").property("diagram-name")).toBe("Truck\narrives\nat the gate");
  await userEvent.keyboard("{F2}Ship");
  // The view is scrolled down by now, so going back to the top is a real movement, unlike the one
  // that followed the typing.
  host.scrollTo(0, 0);
  await vi.waitFor(() => expect(field()).toBeNull());
  expect(find("start").property("diagram-name")).toBe("Truck\narrives\nat the gate");
});

describe("at zoom 2, with the canvas scrolled,", () => {
  beforeEach(async () => {
    editor.view.zoom = 2;
    host.scrollTo(150, 100);
    // The visible area is in canvas units: 150 and 100 pixels at zoom 2 are 75 and 50. It follows
    // the scrolling with a delay, hence the poll.
    await expect.poll(() => editor.view.visible).toMatchObject({ left: 75, top: 50 });
  });

  test("the label field sits on its label, and takes its text with a press elsewhere", async () => {
    await userEvent.dblClick(drawing("a"));
    const label = drawing("a").querySelector("text")?.getBoundingClientRect() ?? new DOMRect();
    const box = field()?.getBoundingClientRect() ?? new DOMRect();
    // A precision of -1 allows a difference of less than 5 pixels.
    expect(box.x + box.width / 2).toBeCloseTo(label.x + label.width / 2, -1);
    expect(box.y + box.height / 2).toBeCloseTo(label.y + label.height / 2, -1);
    // The text replaces the old name, and Delete must act within the field rather than remove the
    // shape.
    await userEvent.keyboard("Approve{Delete}");
    await userEvent.click(host, { position: { x: 20, y: 20 } });
    expect(field()).toBeNull();
    expect(find("a").property("diagram-name")).toBe("Approve");
    expect(editor.selection).toEqual([]);
    editor.diagram.undo();
    // Nothing is left to undo after one step, so typing the name counts as a single command.
    expect(editor.diagram.undoLabel).toBeUndefined();
  });

  test("a corner that is pulled by 20 pixels makes a shape 10 units larger", async () => {
    select("a");
    const handle = host.querySelector(".resizer_southeast") as HTMLElement;
    const { x, y } = handle.getBoundingClientRect();
    const { left, top } = host.getBoundingClientRect();
    // The 4 pixels put the pointer inside the handle. The pull of 20 by 40 pixels is 10 by 20
    // units at zoom 2, which makes 100 by 80 into 110 by 100.
    await drag([x - left + 4, y - top + 4], [x - left + 24, y - top + 44]);
    expect(find("a").bounds).toMatchObject({ width: 110, height: 100 });
    editor.diagram.undo();
    expect(find("a").bounds).toMatchObject({ width: 100, height: 80 });
  });
});

test("Alt and the arrow keys go from shape to shape, and Escape to none", async () => {
  const visited: (string | undefined)[] = [];
  select("start");
  for (const key of ["Right", "Right", "Right", "Left", "Left"]) {
    await userEvent.keyboard(`{Alt>}{Arrow${key}}{/Alt}`);
    visited.push(editor.selection[0]?.resourceId);
  }
  // From "a" the way leads straight to "b" inside "sub", not to "sub" itself.
  expect(visited).toEqual(["a", "b", "c", "b", "a"]);
  await userEvent.keyboard("{Escape}");
  expect(editor.selection).toEqual([]);
});

test("keys reach edges, join shapes and resize them", async () => {
  const selected = () => editor.selection.map(({ resourceId }) => resourceId);
  select("a");
  await userEvent.keyboard("{Alt>}{Enter}{/Alt}");
  expect(selected()).toEqual(["a-sub"]);
  // The first key goes from the flow back to its source, and Shift then adds the next shape
  // instead of replacing the selection.
  await userEvent.keyboard("{Alt>}{ArrowLeft}{Shift>}{ArrowLeft}{/Shift}{/Alt}");
  expect(selected()).toEqual(["a", "start"]);
  select("c");
  // The order of selection gives the direction: "c" comes first, so the new flow runs against the
  // existing one from "b" to "c".
  await userEvent.keyboard("{Alt>}{Shift>}{ArrowLeft}{/Shift}{/Alt}{ControlOrMeta>}l{/ControlOrMeta}");
  const edge = editor.selection[0] as Edge;
  expect([edge.getSource(), edge.getTarget()]).toEqual([find("c"), find("b")]);
  select("a");
  await userEvent.keyboard("{ControlOrMeta>}{Shift>}{ArrowRight}{ArrowDown}{/Shift}{/ControlOrMeta}");
  expect(find("a").bounds).toMatchObject({ width: 120, height: 100 });
});

test("typing names the selected shape, and Escape gives it up", async () => {
  select("a");
  await userEvent.keyboard("Pay{Escape}");
  expect(find("a").property("diagram-name")).toBe("a");
  await userEvent.keyboard("Pay");
  // On a Mac, this one drops a word that is being composed.
  const dropsWord = { key: "Escape", keyCode: 229, isComposing: true, bubbles: true };
  // This Escape belongs to the composition of a word, so the field has to stay open and keep its
  // text for the commit that follows.
  document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", dropsWord));
  await userEvent.keyboard("{ControlOrMeta>}{Enter}{/ControlOrMeta}");
  expect(find("a").property("diagram-name")).toBe("Pay");
});
