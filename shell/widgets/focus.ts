/** Focuses `target` if the control that had the focus was removed or disabled. */
export function focusIfLost(target: HTMLElement | null | undefined): void {
  const { activeElement, body } = document;
  if (activeElement === body || activeElement?.matches(":disabled")) target?.focus();
}
