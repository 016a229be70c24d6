/**
 * Focuses `target` if the control that had the focus was removed or disabled. Its region may have the focus since, or the
 * frame around the dialog that holds both.
 */
export function focusIfLost(target: HTMLElement | null | undefined): void {
  const { activeElement, body } = document;
  const isLost =
    activeElement === body ||
    activeElement?.matches(":disabled, [data-region]") ||
    (activeElement?.matches("[role=presentation]") && activeElement.contains(target ?? null));
  if (isLost) target?.focus();
}
