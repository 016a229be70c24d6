/** A press on a separator drops the selection of text, which the browser would drag in its place. */
export function keepSeparatorsMovable(): void {
  const isSeparator = (node: EventTarget) => node instanceof Element && node.matches("[role=separator]");
  const press = (event: Event) => {
    if (event.composedPath().some(isSeparator)) getSelection()?.removeAllRanges();
  };
  window.addEventListener("pointerdown", press, { capture: true });
}
