import type { HtmlEditor } from "#richtext/core";
import { isElement } from "#richtext/html";

/**
 * Moves the focus to a popup or menu. The returned function gives focus and selection back, unless the focus has
 * moved on to something else. Where nothing had the focus, the content gets it.
 */
export function borrowFocus(editor: HtmlEditor, layer: HTMLElement): () => void {
  const root = editor.getDOMContext().getRoot();
  const previous = root.activeElement;
  const selector = editor.getSelector();
  const [selected, ...further] = selector.getRanges();
  layer.focus({ preventScroll: true });
  return () => {
    const active = root.activeElement;
    if (active && active !== layer.ownerDocument.body && !layer.contains(active)) return;
    // Without scrolling back to a caret that is out of view.
    if (selected && !editor.getRange()) selector.select(selected);
    const container = editor.getContainer();
    const canReturn =
      isElement(previous) &&
      // A link in the content, which a right click focuses, takes no keys and may be removed next.
      (previous.isContentEditable || !container.contains(previous)) &&
      previous !== layer.ownerDocument.body &&
      previous.checkVisibility();
    (canReturn ? previous : container).focus({ preventScroll: true });
    if (!selected || further.length === 0) return;
    // Browsers that select cells by a range each deselect them with the focus.
    selector.select(selected);
    for (const range of further) selector.getLiveSelection()?.addRange(range);
  };
}

/** Makes a row of controls, also those added later, one Tab stop. Arrow keys, Home and End move within it. */
export function addRovingTabStop(row: HTMLElement, signal: AbortSignal): void {
  let focused: EventTarget | null = null;
  const controls = () => [...row.querySelectorAll<HTMLElement>("button:enabled, [role=button]")];
  const moveStop = () => {
    const all = controls();
    const stop = all.find((control) => control === focused) ?? all[0];
    for (const control of all) control.tabIndex = control === stop ? 0 : -1;
  };
  const onFocus = ({ target }: FocusEvent) => {
    focused = target;
    moveStop();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const all = controls();
    const index = all.indexOf(event.target as HTMLElement);
    const step = row.matches(":dir(rtl)") ? -1 : 1;
    const next = { ArrowRight: index + step, ArrowLeft: index - step, Home: 0, End: -1 }[event.key];
    if (index < 0 || next === undefined || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    all.at(next % all.length)?.focus();
  };
  const observer = new MutationObserver(moveStop);
  observer.observe(row, { childList: true, subtree: true, attributeFilter: ["disabled"] });
  signal.addEventListener("abort", () => observer.disconnect());
  row.addEventListener("focusin", onFocus, { signal });
  row.addEventListener("keydown", onKeyDown, { signal });
}
