import { guardWindow } from "../window-guard.ts";

/** How many open dialogs another one mustn't take the place of. */
let kept = 0;

export const isDialogKept = (): boolean => kept > 0;

/** No other dialog takes the place of one whose action runs, until the returned function is called. */
export function keepInPlace(): () => void {
  kept += 1;
  return () => {
    kept -= 1;
  };
}

/** Neither the window nor another dialog takes the place of a dialog's entries, until the returned function is called. */
export function guardEntries(): () => void {
  const release = guardWindow();
  const free = keepInPlace();
  return () => {
    release();
    free();
  };
}
