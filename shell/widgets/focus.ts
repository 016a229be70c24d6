/** Focuses `target` if the control that had the focus was removed or disabled. Its region may have the focus since. */
export function focusIfLost(target: HTMLElement | null | undefined): void {
  const { activeElement, body } = document;
  if (activeElement === body || activeElement?.matches(":disabled, [data-region]")) target?.focus();
}
