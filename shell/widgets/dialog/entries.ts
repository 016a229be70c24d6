import { guardWindow } from "../window-guard.ts";

/** How many open dialogs hold entries that closing would lose. */
let guarded = 0;

export const hasEntries = (): boolean => guarded > 0;

/** Neither the window nor another dialog takes the place of a dialog's entries, until the returned function is called. */
export function guardEntries(): () => void {
  const release = guardWindow();
  guarded += 1;
  return () => {
    release();
    guarded -= 1;
  };
}
