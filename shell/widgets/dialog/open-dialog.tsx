import { type ReactNode, Suspense, useEffect } from "react";
import { create } from "zustand";
import { OpenQuestion } from "./ask-to-confirm.tsx";

type DrawDialog = (onClose: () => void) => ReactNode;

interface Shown {
  draw: DrawDialog;
  /** Closes only this dialog: its save can end when the user has long opened another one. */
  close(): void;
}

const useDialog = create<{ shown: Shown | null }>(() => ({ shown: null }));

const closeAny = () => useDialog.setState({ shown: null });

/** Shows a dialog over the screen, in place of the one that was open. Actions end their `run` with it. */
export function openDialog(draw: DrawDialog): void {
  const own: Shown = {
    draw,
    close: () => useDialog.setState(({ shown }) => ({ shown: shown === own ? null : shown })),
  };
  useDialog.setState({ shown: own });
}

/** Renders the open dialog, and the question over it; each perspective has one. The dialog closes when the perspective unmounts. */
export function OpenDialog() {
  const { shown } = useDialog();
  useEffect(() => closeAny, []);
  const isOpen = shown !== null;
  useEffect(() => (isOpen ? () => queueMicrotask(recoverFocus) : undefined), [isOpen]);
  return (
    // A question waits for the code of its dialog, which would otherwise open over it.
    <Suspense>
      {shown?.draw(shown.close)}
      <OpenQuestion />
    </Suspense>
  );
}

/** A dialog that a link opened has no button to give the focus back to, so the selected row takes it. */
function recoverFocus(): void {
  if (document.activeElement === document.body)
    document.querySelector<HTMLElement>("[role=grid] tr[aria-selected=true]")?.focus();
}
