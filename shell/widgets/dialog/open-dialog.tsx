import { Fragment, type ReactNode, Suspense, useEffect } from "react";
import { create } from "zustand";
import { newId } from "#base/id";
import { OpenQuestion } from "./ask-to-confirm.tsx";
import { isDialogGuarded } from "./entries.ts";

type DrawDialog = (onClose: () => void) => ReactNode;

interface OpenedDialog {
  id: string;
  draw: DrawDialog;
  close(): void;
}

/** The front one last. */
const useDialogs = create<{ dialogs: readonly OpenedDialog[] }>(() => ({ dialogs: [] }));

/** The list from which the first dialog was opened. */
let openedFrom: Element | null | undefined;

const closeAll = () => useDialogs.setState({ dialogs: [] });

/**
 * Shows a dialog over the screen, in place of the one that was open. It lies over one with entries or with an action that
 * runs, which a dialog that was slow to open would lose. Actions end their `run` with it.
 */
export function openDialog(draw: DrawDialog): void {
  const id = newId();
  const close = () =>
    useDialogs.setState(({ dialogs }) => ({ dialogs: dialogs.filter((dialog) => dialog.id !== id) }));
  const opened = { id, draw, close };
  if (useDialogs.getState().dialogs.length === 0) openedFrom = document.activeElement?.closest("[role=grid]");
  useDialogs.setState(({ dialogs }) => ({ dialogs: isDialogGuarded() ? [...dialogs, opened] : [opened] }));
}

/** Renders the open dialogs, and the question over them; each perspective has one. They close when the perspective unmounts. */
export function OpenDialog() {
  const { dialogs } = useDialogs();
  useEffect(() => closeAll, []);
  const isOpen = dialogs.length > 0;
  useEffect(() => (isOpen ? () => queueMicrotask(recoverFocus) : undefined), [isOpen]);
  return (
    // A question waits for the code of its dialog, which would otherwise open over it.
    <Suspense>
      {dialogs.map(({ id, draw, close }) => (
        <Fragment key={id}>{draw(close)}</Fragment>
      ))}
      <OpenQuestion />
    </Suspense>
  );
}

/**
 * A dialog gives the focus back to nothing if a link opened it, or if its action took the row away, as with a delegated
 * task, or its button, which only shows on the current row. The row that Tab reaches in its list takes it then: the
 * selected one, or the one that followed it.
 */
function recoverFocus(): void {
  if (document.activeElement !== document.body) return;
  const row = "[role=grid] tbody tr[tabindex='0']";
  const ownRow = openedFrom?.isConnected ? openedFrom.querySelector<HTMLElement>(row) : null;
  (ownRow ?? document.querySelector<HTMLElement>(row))?.focus();
}
