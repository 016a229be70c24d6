import { notify, useNotification } from "#shell/context";
import { guardDialog } from "./entries.ts";

declare const ofDialog: unique symbol;

/** How a dialog's action has ended. Only the `RunningDialog` makes one, so an action that ignores "Cancel" doesn't compile. */
export interface Ending {
  /** The action was carried out, so the dialog closes. */
  isDone: boolean;
  /** Shows what has come of it. */
  follow?(): unknown;
  [ofDialog]: true;
}

/** A dialog as its action sees it. */
export interface RunningDialog {
  /** Aborts on "Cancel". An action of several steps asks it before each change. */
  signal: AbortSignal;
  /** The action was carried out: the dialog closes, and the app goes on with `follow`, unless it was closed before. */
  close(follow?: () => unknown): Ending;
  /** The dialog stays open, and `follow` shows there what has come of the action, unless it was closed before. */
  stay(follow?: () => unknown): Ending;
  /** Closes the dialog if the action answers true. Otherwise its entries stay. */
  closeIf(isDone: boolean | Promise<boolean>, follow?: () => unknown): Promise<Ending>;
}

/** A dialog's action. One that is done at once closes the dialog itself. */
// biome-ignore lint/suspicious/noConfusingVoidType: with "undefined", a function that returns nothing wouldn't fit.
export type DialogAction = (dialog: RunningDialog) => Promise<Ending> | void;

const end = (isDone: boolean, follow?: () => unknown) => ({ isDone, follow }) as Ending;

interface DialogRun {
  /** The action and its object. */
  name: string;
  signal: AbortSignal;
  isOpen(): boolean;
  close(): void;
}

/** Runs a dialog's action. If the dialog is closed by then, nothing follows, but the user hears of what was carried out. */
export async function runInDialog(
  action: DialogAction,
  { name, signal, isOpen, close }: DialogRun,
): Promise<void> {
  const told = useNotification.getState().current;
  const running = action({
    signal,
    close: (follow) => end(true, follow),
    stay: (follow) => end(false, follow),
    closeIf: async (isDone, follow) => ((await isDone) ? end(true, follow) : end(false)),
  });
  if (!running) return;
  const ending = await running.finally(guardDialog());
  if (isOpen()) {
    if (ending.isDone) close();
    ending.follow?.();
  } else if (ending.isDone && useNotification.getState().current === told)
    notify("success", `“${name}” was carried out.`);
}
