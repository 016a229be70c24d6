import { cdp } from "vitest/browser";

/** Touches an element near its upper left corner. */
export async function tap(element: Element): Promise<void> {
  const session = cdp() as { send(method: string, parameters: object): Promise<unknown> };
  const { x, y } = element.getBoundingClientRect();
  // The frame of the tests may be shown smaller than it is.
  const frame = window.frameElement?.getBoundingClientRect() ?? { x: 0, y: 0, width: innerWidth };
  const scale = frame.width / innerWidth;
  const touchPoints = [{ x: frame.x + (x + 5) * scale, y: frame.y + (y + 5) * scale }];
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}
