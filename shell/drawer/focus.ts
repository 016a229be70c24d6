/** The call list takes the focus when nothing else in the drawer can. */
export const focusCallList = (): void =>
  document.querySelector<HTMLElement>("[data-region=drawer] [role=listbox]")?.focus();

/** Focuses the tabs of the selected call. */
export const focusDetail = (): void =>
  document.querySelector<HTMLElement>("[data-region=drawer] [role=tab][aria-selected=true]")?.focus();

/** Commits the focused field by blurring it, and refocuses it if it still exists. */
export function commitFocusedField(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement)) return;
  field.blur();
  requestAnimationFrame(() => {
    if (document.activeElement !== document.body) return;
    if (field.isConnected) field.focus();
    else focusCallList();
  });
}
