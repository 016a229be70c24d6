import { focusIfLost } from "#shell/widgets";

const callList = () => document.querySelector<HTMLElement>("[data-region=drawer] [role=listbox]");

/** The call list takes the focus when nothing else in the drawer can. */
export const focusCallList = (): void => callList()?.focus();

/** Focuses the tabs of the selected call. */
export const focusDetail = (): void =>
  document.querySelector<HTMLElement>("[data-region=drawer] [role=tab][aria-selected=true]")?.focus();

/** Commits the drawer's focused field by blurring it, and refocuses it if it still exists. */
export function commitFocusedField(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !field.closest("[data-region=drawer]")) return;
  field.blur();
  requestAnimationFrame(() => focusIfLost(field.isConnected ? field : callList()));
}
