/*
 * Drives a whole editor in a real browser with pointer and key input, then checks the selection,
 * the model's JSON and the SVG elements in the page. The tests share `host` and `editor`: before
 * each one a fresh host gets an editor with a start event, a task and a flow between them, and
 * afterwards that editor is disposed of. Tests that need other plugins or another model dispose of
 * this editor first and assign their own, so that the cleanup reaches the new one.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { readStencilSet } from "#diagram/core";
import { Editor, type Plugin } from "#diagram/editor";
import { commonPlugins } from "#diagram/plugins";
import type { DiagramJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";
import { flow, model, node, start, task } from "#diagram/testing";

const stencilSet = readStencilSet(bpmnStencilSet);
let host: HTMLElement;
let editor: Editor;

function open(json: DiagramJson, ...plugins: Plugin[]): Editor {
  return new Editor({
    host,
    stencilSet,
    id: "canvas",
    variant: {
      canvasSize: { width: 1600, height: 1050 },
      keepsStructure: true,
      plugins: [...commonPlugins, ...plugins],
      navigateToProcess() {},
    },
    model: json,
    // A refused model fails the test with the message, instead of leaving an empty canvas to be
    // puzzled over.
    showProblem: (text) => {
      throw new Error(text);
    },
  });
}

/**
 * A function, so that each call builds a new record and no test can see what another did to it.
 */
const small = () => model(start("start", 100, 163), task("task", 200, 138), flow("start", "task"));
const ids = () => editor.selection.map(({ resourceId }) => resourceId);
/**
 * Gives null for a shape that isn't drawn, whatever the cast says; the test of the large diagram
 * relies on that.
 */
const drawing = (id: string) => document.getElementById(`svg-${id}`) as unknown as SVGGElement;

beforeEach(() => {
  host = document.createElement("div");
  host.style.cssText = "width: 400px; height: 300px; overflow: auto";
  // Also clears away what an earlier test added to the body, such as an input field or a
  // paragraph.
  document.body.replaceChildren(host);
  editor = open(small());
});
afterEach(() => editor.dispose());

test("read-only mode stops selecting, dragging, renaming and undoing, but not zooming", async () => {
  editor.setSelection(editor.diagram.canvas.children);
  // Leaves a step on the undo stack. Without it, the Ctrl+Z below would have nothing to undo and
  // would prove nothing.
  editor.run("moveRightBy20");
  editor.enableReadOnlyMode();
  const before = editor.getJSON();
  await userEvent.dragAndDrop(drawing("task"), host, { targetPosition: { x: 100, y: 50 } });
  await userEvent.dblClick(drawing("task"));
  // Tries typing, Enter, select all, undo and delete in turn.
  await userEvent.keyboard("x{Enter}{ControlOrMeta>}az{/ControlOrMeta}{Delete}");
  editor.getCanvas().setProperty("diagram-name", "Changed");
  // Zooming out still returns true because view-only commands skip the read-only check in
  // `addCommand`.
  expect([ids(), editor.getJSON(), editor.run("zoomOut")]).toEqual([[], before, true]);
  editor.disableReadOnlyMode();
  await userEvent.click(drawing("task"));
  expect(ids()).toEqual(["task"]);
});

test.each([
  ["another model is opened", () => editor.loadSerialized(small())],
  ["read-only mode begins", () => editor.enableReadOnlyMode()],
])("a drag changes nothing once %s", async (_, interrupt) => {
  const before = editor.getJSON();
  let moves = 0;
  // Interrupts on the third move, when the drag is under way but the pointer is still down.
  host.addEventListener("pointermove", () => ++moves === 3 && interrupt());
  await userEvent.dragAndDrop(host, host, {
    sourcePosition: { x: 165, y: 178 },
    targetPosition: { x: 165, y: 230 },
    steps: 6,
  } as never);
  // Proves that moves arrived after the interruption, so the drag had a chance to go on.
  expect(moves).toBeGreaterThan(3);
  // No label means that no step was recorded. The reopened model equals the first one, so `before`
  // holds for both cases.
  expect([editor.diagram.undoLabel, editor.getJSON()]).toEqual([undefined, before]);
});

describe("a press", () => {
  test("selects a shape alone, adds others with Ctrl, and clears on the canvas", async () => {
    await userEvent.click(drawing("task"));
    expect(ids()).toEqual(["task"]);
    await userEvent.click(drawing("start"), { modifiers: ["ControlOrMeta"] } as never);
    expect(ids()).toEqual(["task", "start"]);
    // Shift toggles just as Ctrl does: the start event is already selected, so this takes it out.
    await userEvent.click(drawing("start"), { modifiers: ["Shift"] } as never);
    expect(ids()).toEqual(["task"]);
    await userEvent.click(host, { position: { x: 20, y: 20 } });
    expect(ids()).toEqual([]);
  });

  test("hits the shape under the pointer when zoomed and scrolled; a drag takes it to the grid there", async () => {
    editor.view.zoom = 2;
    host.scrollTo(300, 200);
    // With the scroll offset and a zoom of 2, the press is at ((300 + 200) / 2, (200 + 150) / 2) =
    // (250, 175), inside the task that begins at (200, 138).
    await userEvent.dragAndDrop(host, host, {
      sourcePosition: { x: 200, y: 150 },
      targetPosition: { x: 230, y: 180 },
      steps: 4,
    } as never);
    expect(ids()).toEqual(["task"]);
    // The pointer moves 30 pixels, which is 15 units at this zoom. Unaligned, the task would end
    // at (215, 153); the grid makes that (210, 150).
    expect(editor.selection[0]?.bounds.left).toBeCloseTo(210, 1);
    expect(editor.selection[0]?.bounds.top).toBeCloseTo(150, 1);
    editor.diagram.undo();
    // Reads the drawing and not the bounds, to show that undo also reaches the page.
    expect(drawing("task").querySelector(".stencils")?.getAttribute("transform")).toBe("translate(200, 138)");
  });
});

test("the drawing follows values, sizes, undo and the order of shapes", () => {
  const asked = editor.diagram.shapes.find("task");
  if (!asked) throw new Error("No task");
  // Three kinds of change go into one step, so the single undo below must take back all of them.
  editor.apply("Several", (edit) => {
    edit.setProperty(asked, "diagram-name", "Approve payout");
    edit.setProperty(asked, "diagram-multiinstance_type", "Parallel");
    // Adding a shape that is already there moves it, here to the front of the canvas's children.
    // The order of the SVG elements has to follow.
    edit.add(asked, editor.diagram.canvas, 0);
  });
  expect(drawing("task").textContent).toBe("Approve payout");
  expect(drawing("task").querySelector("[id$=parallel]")?.getAttribute("display")).toBe("inherit");
  expect(drawing("task").nextElementSibling).toBe(drawing("start"));
  editor.diagram.undo();
  expect(drawing("task").textContent).toBe("task");
  expect(drawing("start").nextElementSibling).toBe(drawing("task"));
});

test("keys work on the canvas that has the focus, and never while typing", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  const isThere = () => editor.diagram.shapes.find("task") !== undefined;
  await userEvent.click(drawing("task"));
  // Moves the focus out of the canvas after the task was selected, so the keys would have a shape
  // to act on if they got through.
  await userEvent.click(field);
  await userEvent.keyboard("{Delete}{ArrowLeft}");
  expect(editor.diagram.undoLabel).toBeUndefined();
  // Gives the focus back to the canvas.
  await userEvent.click(drawing("task"));
  await userEvent.keyboard("{Delete}");
  expect(isThere()).toBe(false);
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
  expect(isThere()).toBe(true);
});

test("Ctrl+C copies shapes, and also text that is selected in the page", async () => {
  const text = document.body.appendChild(document.createElement("p"));
  text.textContent = "Claim";
  // Listens before the keys are pressed. The event comes only if the editor leaves the browser's
  // own copying alone; otherwise the wait below never ends and the test times out.
  const copied = new Promise((resolve) =>
    document.addEventListener("copy", () => resolve(`${getSelection()}`), { once: true }),
  );
  await userEvent.click(drawing("task"));
  // Comes after the click on the task, since a click can clear the page's text selection.
  getSelection()?.selectAllChildren(text);
  await userEvent.keyboard("{ControlOrMeta>}cv{/ControlOrMeta}");
  // The three shapes of the small model and the pasted copy of the task make 4.
  expect([await copied, editor.diagram.shapes.size]).toEqual(["Claim", 4]);
});

test("plugins and listeners that fail don't stop the others", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  const heard = vi.fn();
  const broken: Plugin = {
    name: "broken",
    start(own) {
      // Registered before `start` throws, so the plugin can fail in both ways: while starting and
      // while listening.
      own.registerOnEvent("selectionchanged", () => {
        throw new Error("no");
      });
      throw new Error("no");
    },
  };
  editor.dispose();
  // The broken plugin is listed first, so its failure comes before the other one starts.
  editor = open(small(), broken, {
    name: "other",
    start: (own) => own.registerOnEvent("selectionchanged", heard),
  });
  // Forgets the calls made while the editor opened; only the two selections below count.
  heard.mockClear();
  editor.setSelection([...editor.diagram.canvas.children]);
  editor.setSelection([]);
  expect(heard).toHaveBeenCalledTimes(2);
});

test("a model's colors, marks and labels are found by the names that other parts of the page use", () => {
  const root = document.querySelector(".DIAGRAM_Editor svg > g");
  expect(root?.getAttribute("transform")).toBe("scale(1)");
  expect(document.querySelector(".DIAGRAM_Editor svg g")).toBe(root);
  expect(
    drawing("task").querySelector(":scope > .stencils > .me > [title='User task'] rect[id$=bg_frame]"),
  ).toBeTruthy();
  const line = drawing("start-task").querySelector("path:not(.hit)");
  // Takes the id out of a value such as "url(#id)". If there is no marker, the id is empty, no
  // element is found and the test fails.
  const marker = /#(.*)\)/.exec(line?.getAttribute("marker-end") ?? "")?.[1] ?? "";
  expect(document.getElementById(marker)?.localName).toBe("marker");
});

test("only what is in view of a large diagram is drawn, and an overview from afar", async () => {
  editor.dispose();
  // A grid of 40 columns and 40 rows: task 41 stands at (130, 100) and the last one at (5070,
  // 3900). The subprocess at (6000, 5000) is therefore clear of them all.
  const tasks = Array.from({ length: 1600 }, (_, index) =>
    task(`t${index}`, (index % 40) * 130, Math.floor(index / 40) * 100),
  );
  editor = open(
    model(
      ...tasks,
      node("SubProcess", "far", [6000, 5000, 300, 200], { childShapes: [task("inner", 20, 40)] }),
    ),
  );
  expect(drawing("t0")).toBeTruthy();
  expect(drawing("inner")).toBeNull();
  host.scrollTo(6000, 5000);
  // Drawing follows scrolling with a delay, so the check is repeated until it holds.
  await vi.waitFor(() => expect(drawing("inner")).toBeTruthy());
  expect(drawing("far").contains(drawing("inner"))).toBe(true);
  expect(drawing("t0")).toBeNull();
  // Over a thousand are in view, but their names can still be read.
  host.style.width = "1600px";
  host.style.height = "1000px";
  // At this zoom 1600 by 1000 pixels show about 5333 by 3333 units: all 40 columns and some 33
  // rows.
  editor.view.zoom = 0.3;
  host.scrollTo(0, 0);
  await vi.waitFor(() => expect(drawing("t0").textContent).toContain("t0"));
  editor.view.zoom = 0.05;
  expect(document.querySelectorAll("[id^=svg-]")).toHaveLength(0);
  // Without a `display` attribute the overview isn't hidden.
  expect(document.querySelector(".overview")?.getAttribute("display")).toBeNull();
});

test("a disposed editor leaves nothing in the page", () => {
  const signal = editor.signal;
  // The cleanup after the test calls `dispose` again, so a second call must do no harm.
  editor.dispose();
  expect(host.childElementCount).toBe(0);
  expect(signal.aborted).toBe(true);
});
