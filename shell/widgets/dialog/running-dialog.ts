import { useEffect, useRef, useState } from "react";
import { dismissNotification, type Notification, notify, useNotification } from "#shell/context";
import { refuseEntries } from "../refuse-entries.ts";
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

/** The main action of the dialog `name`. Once that is closed nothing follows from it, but the user hears of what was carried out. */
export function useDialogAction(name: string, open: boolean, onClose: (isDone: boolean) => void) {
  const [busy, setBusy] = useState(false);
  const running = useRef<AbortController>(null);
  const isOpen = useRef(false);
  /** What the last attempt has told. */
  const lastTold = useRef<Notification>(null);
  useEffect(() => {
    isOpen.current = open;
    return () => {
      isOpen.current = false;
    };
  }, [open]);

  async function carryOut(action: DialogAction, signal: AbortSignal): Promise<void> {
    const told = useNotification.getState().current;
    const ended = action({
      signal,
      close: (follow) => end(true, follow),
      stay: (follow) => end(false, follow),
      closeIf: async (isDone, follow) => ((await isDone) ? end(true, follow) : end(false)),
    });
    if (!ended) return;
    const { isDone, follow } = await ended.finally(guardDialog());
    const { current } = useNotification.getState();
    if (isOpen.current && !signal.aborted) {
      // Not every success has a message of its own that would take the place of the last failure's.
      if (isDone && current && current === lastTold.current) dismissNotification();
      if (current !== told) lastTold.current = current;
      if (isDone) onClose(true);
      follow?.();
    } else if (isDone && useNotification.getState().current === told)
      notify("success", `“${name}” was carried out.`);
  }

  return {
    busy,
    /** @param entries what the action takes, so that it can't be changed meanwhile */
    async run(action: DialogAction, entries: Element | null): Promise<void> {
      const stop = new AbortController();
      running.current = stop;
      setBusy(true);
      try {
        // A request may never end, and leaving the screen waits only for one that wasn't canceled.
        const canceled = new Promise((resolve) => stop.signal.addEventListener("abort", resolve));
        await refuseEntries(entries, () => Promise.race([carryOut(action, stop.signal), canceled]));
      } finally {
        if (running.current === stop) setBusy(false);
      }
    },
    cancel(): void {
      running.current?.abort();
      running.current = null;
      setBusy(false);
      const { current } = useNotification.getState();
      // Who gives up has read in the dialog why. On the screen, it would seem to tell of what is done there next.
      if (current?.severity === "error" && !current.action && current === lastTold.current)
        dismissNotification();
      onClose(false);
    },
  };
}
