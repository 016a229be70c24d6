import { guardWindow } from "../window-guard.ts";

/** How many open dialogs hold entries that closing would lose, or run their action. */
let guarded = 0;

export const isDialogGuarded = (): boolean => guarded > 0;

/** Neither the window nor another dialog takes the place of a dialog until the returned function is called. */
export function guardDialog(): () => void {
  const release = guardWindow();
  guarded += 1;
  return () => {
    release();
    guarded -= 1;
  };
}
