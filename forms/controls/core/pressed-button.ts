/** A button that moves between the press and the release loses the click, so what moves the layout waits for the release. */

export const isButtonPressed = (): boolean => document.documentElement.matches(":active");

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
  for (const type of ["pointerup", "pointercancel", "dragend", "keyup"])
    window.addEventListener(type, released, { capture: true, signal: ending.signal });
}
