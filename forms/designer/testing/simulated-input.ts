import { getFocusedElement } from "#base/layers";
/** Input as events dispatched in the page. For long series of gestures, where the real mouse and keys are too slow. */
import { settle } from "./mount-designer.ts";
import type { Point } from "./mouse.ts";

export async function click(point: Point, modifiers: EventModifierInit = {}): Promise<void> {
  await drag(point, point, modifiers);
}

/** `modifiers` are held at the release. */
export async function drag(from: Point, to: Point, modifiers: EventModifierInit = {}): Promise<void> {
  const path = send("pointerdown", from);
  if (!path[0]?.matches(".kzrd-element-resizer-handle"))
    path.find((element) => element.matches("[tabindex], button"))?.focus({ preventScroll: true });
  send("pointermove", to, { buttons: 1 });
  send("pointerup", to, modifiers);
  send("click", to, modifiers);
  await settle();
}

export async function pressKey(key: string, modifiers: EventModifierInit = {}): Promise<void> {
  for (const type of ["keydown", "keyup"])
    getFocusedElement()?.dispatchEvent(new KeyboardEvent(type, { ...eventInit, ...modifiers, key }));
  await settle();
}

const eventInit = { bubbles: true, composed: true, cancelable: true };

/** Gives the elements that the event has passed, innermost first. */
function send(type: string, { x, y }: Point, init: MouseEventInit = {}): HTMLElement[] {
  const hit = (root: Document | ShadowRoot): Element | undefined => {
    const element = root.elementFromPoint(x, y);
    if (element?.getRootNode() !== root) return undefined;
    return (element.shadowRoot && hit(element.shadowRoot)) ?? element;
  };
  const target = hit(document) ?? document.body;
  const path: EventTarget[] = [];
  target.addEventListener(type, (event) => path.push(...event.composedPath()), { once: true });
  target.dispatchEvent(new PointerEvent(type, { ...eventInit, ...init, clientX: x, clientY: y }));
  return path.filter((node) => node instanceof HTMLElement);
}
