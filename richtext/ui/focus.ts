import type { HtmlEditor } from "#richtext/core";
import { isElement } from "#richtext/html";

/**
 * Moves the focus to a popup or menu. The returned function gives focus and selection back, unless the focus has
 * moved on to something else.
 */
export function borrowFocus(editor: HtmlEditor, layer: HTMLElement): () => void {
  const root = editor.getDOMContext().getRoot();
  const previous = root.activeElement;
  const hadSelection = editor.getRange() !== null;
  layer.focus({ preventScroll: true });
  return () => {
    const active = root.activeElement;
    if (active && active !== layer.ownerDocument.body && !layer.contains(active)) return;
    if (hadSelection) editor.ensureEditorFocus();
    const canReturn =
      isElement(previous) && previous !== layer.ownerDocument.body && previous.checkVisibility();
    if (canReturn) previous.focus({ preventScroll: true });
    else if (hadSelection) editor.getContainer().focus({ preventScroll: true });
  };
}

/** The controls in an element that Tab stops at. */
export function tabStops(root: HTMLElement): HTMLElement[] {
  const controls = root.querySelectorAll<HTMLElement>(
    "a[href], button, input, select, textarea, [tabindex], [contenteditable=true]",
  );
  return [...controls].filter(
    (control) => !control.matches(':disabled, [tabindex="-1"]') && control.checkVisibility(),
  );
}

/** Keeps Tab within a modal element. */
export function trapTab(root: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== "Tab" || event.defaultPrevented) return;
  const stops = tabStops(root);
  if (event.shiftKey) stops.reverse();
  if (event.target !== root && event.target !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}
