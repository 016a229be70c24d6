/** Real input by mouse and finger, at points of the test's own window. */
import { cdp } from "vitest/browser";
import { settle } from "./mount-designer.ts";

export interface Point {
  x: number;
  y: number;
}

/** The protocol's bits for modifier keys. */
export const ctrl = 2;
export const shift = 8;

export function centerOf(element: Element): Point {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}

export const press = (point: Point, modifiers = 0) => send("mousePressed", point, modifiers);

export const moveTo = (point: Point) => send("mouseMoved", point, 0);

export async function release(point: Point, modifiers = 0): Promise<void> {
  await send("mouseReleased", point, modifiers);
  await settle();
}

export async function click(point: Point, modifiers = 0): Promise<void> {
  await press(point, modifiers);
  await release(point, modifiers);
}

/** `modifiers` are held at the release. */
export async function drag(from: Point, to: Point, modifiers = 0): Promise<void> {
  await press(from);
  await moveTo(to);
  await release(to, modifiers);
}

/** Drags with a finger. The browser scrolls instead, unless the touched element keeps it from doing so. */
export async function swipe(from: Point, to: Point): Promise<void> {
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...points: Point[]) =>
    cdp().send("Input.dispatchTouchEvent", { type, touchPoints: points.map(toWindow) });
  await touch("touchStart", from);
  await touch("touchMove", { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
  await touch("touchMove", to);
  await touch("touchEnd");
  await settle();
}

function send(type: "mousePressed" | "mouseMoved" | "mouseReleased", point: Point, modifiers: number) {
  return cdp().send("Input.dispatchMouseEvent", {
    type,
    ...toWindow(point),
    modifiers,
    button: "left",
    buttons: type === "mouseReleased" ? 0 : 1,
    clickCount: 1,
  });
}

/** The test's frame is scaled down when the browser's window is smaller. */
function toWindow({ x, y }: Point): Point {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}
