/*
 * Drives a mounted editor in a browser through zooming, panning, dragging, overlays and notices,
 * and checks what the user would see. Before each test a new editor is mounted with two tasks, a
 * and b, and the flow a-b between them; the tests share it through two variables, and it is
 * disposed afterwards. The tests act by DOM events, commands or editor events, then read the
 * outcome from the scroll position, the zoom, computed styles or the SVG elements. Many expected
 * numbers rest on tasks of 100 by 80 whose upper left corners are at 200, 100 and 400, 100.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Bounds, type NodeStencil } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { Node } from "#diagram/shapes";
import { flow, model, task } from "#diagram/testing";
import { mountEditor } from "../testing/mount-editor.ts";
import { dragMouse, unscaleViewport } from "../testing/mouse.ts";

let host: HTMLElement;
let editor: Editor;

beforeEach(async () => {
  await unscaleViewport();
  editor = mountEditor(model(task("a", 200, 100), task("b", 400, 100), flow("a", "b")));
  host = editor.host;
});
afterEach(() => editor.dispose());

/**
 * Throws for an edge or an unknown id, so that a test fails here and not later on an undefined
 * shape.
 */
const find = (id: string): Node => {
  const shape = editor.diagram.shapes.find(id);
  if (!(shape instanceof Node)) throw new Error(`No ${id}`);
  return shape;
};
const drawing = (id: string) => document.getElementById(`svg-${id}`) as unknown as SVGGElement;
/**
 * Skips the path with the class hit, so that the attributes read are those of the other line.
 */
const line = (id: string) => drawing(id).querySelector("path:not(.hit)") as SVGPathElement;

test("the wheel with Ctrl keeps what is under the pointer there, and leads back to the same zoom", async () => {
  const { left, top } = host.getBoundingClientRect();
  const pointer = { x: left + 250, y: top + 140 };
  const start = editor.eventCoordinatesXY(pointer.x, pointer.y);
  /** By how many pixels the canvas has slipped away below the pointer. */
  const turn = (deltaY: number) => {
    // The pointer stays at the same place in the window for all turns, so any change in canvas
    // coordinates is slip.
    const place = { clientX: pointer.x, clientY: pointer.y };
    host.dispatchEvent(new WheelEvent("wheel", { ...place, deltaY, ctrlKey: true, cancelable: true }));
    const now = editor.eventCoordinatesXY(pointer.x, pointer.y);
    return Math.hypot(now.x - start.x, now.y - start.y) * editor.view.zoom;
  };
  // Each turn of 100 multiplies the zoom by exp(-0.2), about 0.82, so four turns lead to about
  // 0.45 and four back to 1. The exact 1 expected below relies on the zoom snapping to 1 when it
  // is within 0.001 of it.
  const slips = [100, 100, 100, 100, -100, -100, -100, -100].map(turn);
  expect(Math.max(...slips)).toBeLessThan(1.5);
  expect(editor.view.zoom).toBe(1);
  turn(-100);
  // Others read the zoom from the drawing.
  const scale = () => document.querySelector(".DIAGRAM_Editor svg > g")?.getAttribute("transform");
  // The drawing may take up the new zoom later than the view does, so this polls.
  await vi.waitFor(() => expect(scale()).toBe(`scale(${editor.view.zoom})`));
});

test("zooming to fit shows the diagram from its upper left corner, and the steps have no fixed end", () => {
  const startEvent = editor.diagram.stencilSet.stencil("StartNoneEvent") as NodeStencil;
  editor.run("zoomFit");
  expect(editor.view.zoom).toBe(1.5);
  // The tasks begin at 200, 100. At zoom 1.5, less the inset of 5 pixels, that gives 200 * 1.5 - 5
  // = 295 and 100 * 1.5 - 5 = 145.
  expect([host.scrollLeft, host.scrollTop]).toEqual([295, 145]);
  // The event is 30 wide and its name is far wider, so the label reaches beyond the left side of
  // the shape. Fitting has to count the label, not just the bounds.
  const start = new Node("start", startEvent, new Bounds(50, 125, 80, 155));
  editor.apply("Add", (edit) => {
    edit.add(start, editor.getCanvas());
    edit.setProperty(start, "diagram-name", "Order received by mail");
  });
  editor.run("zoomFit");
  const { left } = drawing("start").querySelector("text")?.getBoundingClientRect() ?? {};
  expect(left).toBeGreaterThan(host.getBoundingClientRect().left);
  editor.run("zoomActual");
  // Runs until the command refuses. Steps of 1.1 aren't clamped: 1.1 ** 9 is about 2.36, still
  // below the limit of 2.5, so a tenth step leads to 2.5937.
  while (editor.run("zoomIn"));
  expect(editor.view.zoom).toBeCloseTo(2.5937424601, 9);
  editor.run("zoomActual");
  while (editor.run("zoomOut"));
  // The canvas of 1600 by 1050 fits the viewport of 700 by 500 with some room.
  expect(editor.view.zoom).toBeCloseTo(0.9 ** 9, 9);
});

test("the middle button, and Space, pull the canvas and leave the selection", async () => {
  editor.setSelection([find("b")]);
  // Space starts panning only if the key event's target is this element itself.
  editor.view.element.focus();
  await userEvent.keyboard("{ >}");
  await dragMouse(host, { x: 250, y: 140 }, { x: 150, y: 90 });
  await userEvent.keyboard("{/ }");
  // The pointer went 100 to the left and 50 up, so the canvas scrolls by the same amounts to the
  // right and down.
  expect([host.scrollLeft, host.scrollTop]).toEqual([100, 50]);
  expect(editor.selection).toEqual([find("b")]);
  // No undo label means that the drag has not been recorded as a change of the diagram.
  expect(editor.diagram.undoLabel).toBeUndefined();
});

test("a dragged shape stops at the border of the canvas", async () => {
  editor.view.center({ x: 1500, y: 500 });
  // Puts the task 50 away from the right border, at 1450 to 1550. The drag asks for far more than
  // that.
  editor.apply("Move", (edit) => edit.setBounds(find("a"), find("a").bounds.moveTo({ x: 1450, y: 460 })));
  await dragMouse(drawing("a"), { x: 20, y: 20 }, { x: 560, y: 200 }, host);
  expect([find("a").bounds.right, editor.getCanvas().bounds.right]).toEqual([1600, 1600]);
});

test("overlays color shapes and stand on them until they are hidden, each for itself", () => {
  const mark = document.createElementNS("http://www.w3.org/2000/svg", "circle");
  const colour = (element: Element | null, name: "fill" | "stroke") =>
    element && getComputedStyle(element)[name];
  const frame = () => drawing("a").querySelector("[id$=bg_frame]");
  const usual = colour(frame(), "stroke");
  editor.handleEvents({
    type: "overlay.show",
    id: "passed",
    shapes: [find("a"), editor.diagram.shapes.find("a-b") ?? find("b")],
    attributes: { stroke: "rgb(1, 2, 3)" },
    node: mark,
    nodePosition: "SE",
  });
  editor.handleEvents({
    type: "overlay.show",
    id: "other",
    shapes: [find("a")],
    attributes: { fill: "rgb(4, 5, 6)" },
  });
  expect([colour(frame(), "stroke"), colour(frame(), "fill")]).toEqual(["rgb(1, 2, 3)", "rgb(4, 5, 6)"]);
  // Takes the id of the arrow head's marker out of a value such as url(#id), with or without
  // quotes.
  const marker = /#(.*?)"?\)/.exec(line("a-b").getAttribute("marker-end") ?? "")?.[1] ?? "";
  expect(colour(document.querySelector(`#${marker} path`), "fill")).toBe("rgb(1, 2, 3)");
  editor.apply("Move", (edit) => edit.moveBy(find("a"), { x: 10, y: 0 }));
  const marks = () => [...document.querySelectorAll(".overlays circle")];
  // After the move the task's box starts at 210, 100, so its SE corner is at 210 + 100, 100 + 80.
  // The mark has followed the shape.
  expect(marks()[0]?.getAttribute("transform")).toBe("translate(310, 180)");
  editor.handleEvents({ type: "overlay.hide", id: "passed" });
  // Hiding one overlay takes away its marks and its stroke, while the fill set under the other id
  // stays.
  expect([marks().length, colour(frame(), "stroke"), colour(frame(), "fill")]).toEqual([
    0,
    usual,
    "rgb(4, 5, 6)",
  ]);
});

test("a mark that isn't copied keeps its listeners, and goes and comes back with its shape", () => {
  const mark = document.createElementNS("http://www.w3.org/2000/svg", "circle");
  const shapes = [find("a")];
  editor.handleEvents({
    type: "overlay.show",
    id: "own",
    shapes,
    node: mark,
    dontCloneNode: true,
    nodePosition: "se",
  });
  // Shows that the very element passed in is in the document, and that a position in lower case
  // works too.
  expect([mark.isConnected, mark.getAttribute("transform")]).toEqual([true, "translate(300, 180)"]);
  editor.apply("Delete", (edit) => edit.remove(find("a")));
  expect(mark.isConnected).toBe(false);
  editor.run("undo");
  expect(mark.isConnected).toBe(true);
});

test("notices stand over the canvas, and a short one goes by itself", async () => {
  const text = () => host.querySelector("[role=status]:not([hidden])")?.textContent;
  editor.handleEvents({ type: "loading.status", text: "Saved", timeout: 30 });
  expect(text()).toBe("Saved");
  editor.handleEvents({ type: "loading.enable" });
  // A status without a text is ignored, so it neither replaces the waiting notice nor starts a
  // timer.
  editor.handleEvents({ type: "loading.status", timeout: 1 });
  // Outlasts the 30 ms of the first status. Had its timer survived, it would have hidden the
  // waiting notice by now.
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(text()).toBe("Please wait...");
  editor.handleEvents({ type: "loading.status", text: "Saved", timeout: 1 });
  await vi.waitFor(() => expect(text()).toBeUndefined());
});
