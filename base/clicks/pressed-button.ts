/** A button that moves between the press and the release loses the click, so what moves the layout waits for the release. */

let pressed: EventTarget | undefined;

// A finger has gone when the browser sends the mouse events of a tap, of which the first one moves the focus.
const presses = ["pointerdown", "mousedown"];
const releases = ["pointerup", "mouseup", "pointercancel", "dragend"];

// `:active` doesn't tell: in a modal dialog the page's root doesn't match it, and in Firefox nothing does yet while the
// press takes the focus from a field.
// A worker or server that loads this module has no such events.
for (const type of [...presses, ...releases])
  globalThis.addEventListener?.(
    type,
    (event) => {
      const isPress = presses.includes(type) && (event as MouseEvent).button === 0;
      pressed = isPress ? event.composedPath()[0] : undefined;
    },
    { capture: true },
  );

/** Whether the mouse button is held that was pressed on the element, or anywhere. */
export const isButtonPressed = (element?: Element): boolean =>
  pressed !== undefined && (!element || element.contains(pressed as Node));

const waiting = new Set<() => void>();

/** Calls each function once, after the click. */
export function afterRelease(run: () => void): void {
  waiting.add(run);
  if (waiting.size > 1) return;
  const ending = new AbortController();
  const released = () => {
    ending.abort();
    setTimeout(() => {
      const runs = [...waiting];
      waiting.clear();
      for (const run of runs) run();
    });
  };
  for (const type of releases)
    window.addEventListener(type, released, { capture: true, signal: ending.signal });
}
