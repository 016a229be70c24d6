import { type ReactNode, Suspense, useEffect } from "react";
import { create } from "zustand";
import { OpenQuestion } from "./ask-to-confirm.tsx";

type DrawDialog = (onClose: () => void) => ReactNode;

const useDialog = create<{ draw: DrawDialog | null }>(() => ({ draw: null }));

const close = () => useDialog.setState({ draw: null });

/** Shows a dialog over the screen, in place of the one that was open. Actions end their `run` with it. */
export const openDialog = (draw: DrawDialog): void => useDialog.setState({ draw });

/** Renders the open dialog, and the question over it; each perspective has one. The dialog closes when the perspective unmounts. */
export function OpenDialog() {
  const draw = useDialog((dialog) => dialog.draw);
  useEffect(() => close, []);
  const isOpen = draw !== null;
  useEffect(() => (isOpen ? () => queueMicrotask(recoverFocus) : undefined), [isOpen]);
  return (
    // A question waits for the code of its dialog, which would otherwise open over it.
    <Suspense>
      {draw?.(close)}
      <OpenQuestion />
    </Suspense>
  );
}

/** A dialog that a link opened has no button to give the focus back to, so the selected row takes it. */
function recoverFocus(): void {
  if (document.activeElement === document.body)
    document.querySelector<HTMLElement>("[role=grid] tr[aria-selected=true]")?.focus();
}
