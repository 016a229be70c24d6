import { type ReactNode, Suspense, useEffect } from "react";
import { create } from "zustand";
import { newId } from "#base/id";
import { OpenQuestion } from "./ask-to-confirm.tsx";

type DrawDialog = (onClose: () => void) => ReactNode;

interface OpenedDialog {
  id: string;
  draw: DrawDialog;
  close(): void;
  /** False while its code loads. */
  isShown: boolean;
}

/** The front one last. */
const useDialogs = create<{ dialogs: readonly OpenedDialog[] }>(() => ({ dialogs: [] }));

const closeAll = () => useDialogs.setState({ dialogs: [] });

/**
 * Shows a dialog over the screen. One that was slow to open lies over the dialog that was opened meanwhile, and closes only
 * itself. Actions end their `run` with it.
 */
export function openDialog(draw: DrawDialog): void {
  const id = newId();
  const close = () =>
    useDialogs.setState(({ dialogs }) => ({ dialogs: dialogs.filter((dialog) => dialog.id !== id) }));
  const opened = { id, draw, close, isShown: false };
  // A second click opens the same one again, unless it is there.
  useDialogs.setState(({ dialogs }) => ({ dialogs: [...dialogs.filter(({ isShown }) => isShown), opened] }));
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
      {dialogs.map((dialog) => (
        <Dialog key={dialog.id} dialog={dialog} />
      ))}
      <OpenQuestion />
    </Suspense>
  );
}

function Dialog({ dialog }: { dialog: OpenedDialog }) {
  useEffect(() => {
    dialog.isShown = true;
  }, [dialog]);
  return dialog.draw(dialog.close);
}

/** A dialog that a link opened has no button to give the focus back to, so the selected row takes it. */
function recoverFocus(): void {
  if (document.activeElement === document.body)
    document.querySelector<HTMLElement>("[role=grid] tr[aria-selected=true]")?.focus();
}
