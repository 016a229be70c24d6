import { type ReactNode, Suspense, useEffect } from "react";
import { create } from "zustand";

type DrawDialog = (onClose: () => void) => ReactNode;

const useDialog = create<{ draw: DrawDialog | null }>(() => ({ draw: null }));

const close = () => useDialog.setState({ draw: null });

/** Shows a dialog over the screen, in place of the one that was open. Actions end their `run` with it. */
export const openDialog = (draw: DrawDialog): void => useDialog.setState({ draw });

/** The place of the open dialog, once in each perspective. A dialog goes with the screen that it stands over. */
export function OpenDialog() {
  const draw = useDialog((dialog) => dialog.draw);
  useEffect(() => close, []);
  return <Suspense>{draw?.(close)}</Suspense>;
}
