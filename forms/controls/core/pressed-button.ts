/** A button that moves between the press and the release loses the click, so what moves the layout waits for the release. */

let isPressed = false;

// `:active` doesn't tell: in a modal dialog the page's root doesn't match it.
for (const type of ["pointerdown", "pointerup", "pointercancel", "dragend"])
  window.addEventListener(
    type,
    (event) => {
      isPressed = type === "pointerdown" && (event as PointerEvent).button === 0;
    },
    { capture: true },
  );

export const isButtonPressed = (): boolean => isPressed;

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
  for (const type of ["pointerup", "pointercancel", "dragend"])
    window.addEventListener(type, released, { capture: true, signal: ending.signal });
}
