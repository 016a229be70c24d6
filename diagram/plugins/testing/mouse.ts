import { cdp, page } from "vitest/browser";
import type { Point } from "#diagram/core";

const steps = 4;

/** Fits the test's frame into the browser window unscaled, so that positions are whole pixels and nothing scrolls. */
export const unscaleViewport = (): Promise<void> => page.viewport(800, 600);

/**
 * Drags with real mouse events. `userEvent.dragAndDrop` takes dozens of round trips and frames for each drag, so on a
 * busy machine a test with several of them times out.
 *
 * @param from in pixels from the upper left corner of `source`
 * @param to in pixels from the upper left corner of `target`
 */
export async function dragMouse(source: Element, from: Point, to: Point, target = source): Promise<void> {
  const [start, end] = [inWindow(source, from), inWindow(target, to)];
  const send = (type: "mousePressed" | "mouseMoved" | "mouseReleased", share: number) =>
    cdp().send("Input.dispatchMouseEvent", {
      type,
      x: start.x + (end.x - start.x) * share,
      y: start.y + (end.y - start.y) * share,
      button: "left",
      buttons: type === "mouseReleased" ? 0 : 1,
      clickCount: 1,
    });
  await send("mousePressed", 0);
  for (let step = 1; step <= steps; step++) await send("mouseMoved", step / steps);
  await send("mouseReleased", 1);
}

/** Drags with a finger, between places in pixels from the element's upper left corner. */
export async function dragFinger(element: Element, from: Point, to: Point): Promise<void> {
  const [start, end] = [inWindow(element, from), inWindow(element, to)];
  const send = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Point[]) =>
    cdp().send("Input.dispatchTouchEvent", { type, touchPoints });
  await send("touchStart", start);
  for (let step = 1; step <= steps; step++) {
    const share = step / steps;
    await send("touchMove", {
      x: start.x + (end.x - start.x) * share,
      y: start.y + (end.y - start.y) * share,
    });
  }
  await send("touchEnd");
}

function inWindow(element: Element, { x, y }: Point): Point {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect();
  const { left, top } = element.getBoundingClientRect();
  return { x: frame.left + left + x, y: frame.top + top + y };
}
