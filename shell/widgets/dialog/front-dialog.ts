import { create } from "zustand";

/** The elements of the open dialogs, the front one last. */
const useDialogs = create<{ elements: readonly Element[] }>(() => ({ elements: [] }));

/**
 * The dialog in front, if one is open. Screen readers and the keyboard reach nothing outside of it, so what has to be
 * noticed belongs into it.
 */
export const useFrontDialog = (): Element | undefined => useDialogs(({ elements }) => elements.at(-1));

/** Whether a dialog is open that doesn't hold the element. */
export function isBehindDialog(element: Element): boolean {
  const dialog = useDialogs.getState().elements.at(-1);
  return dialog !== undefined && !dialog.contains(element);
}

/** Puts a dialog in front until the returned function is called. */
export function bringToFront(dialog: Element): () => void {
  useDialogs.setState(({ elements }) => ({ elements: [...elements, dialog] }));
  return () =>
    useDialogs.setState(({ elements }) => ({ elements: elements.filter((other) => other !== dialog) }));
}
