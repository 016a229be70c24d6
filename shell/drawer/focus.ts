/** The list of calls is where the keyboard goes when it has no better place in the drawer. */
export const focusCallList = (): void =>
  document.querySelector<HTMLElement>("[data-region=drawer] [role=listbox]")?.focus();

/** On to the selected call, from where the arrows reach its parts. */
export const focusDetail = (): void =>
  document.querySelector<HTMLElement>("[data-region=drawer] [role=tab][aria-selected=true]")?.focus();

/** Lets the present field write its edit, and gives it the focus back if it is still there afterwards. */
export function leaveField(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement)) return;
  field.blur();
  requestAnimationFrame(() => {
    if (document.activeElement !== document.body) return;
    if (field.isConnected) field.focus();
    else focusCallList();
  });
}
