/** A press on a movable separator drops the selection of text, which the browser would drag in its place. */
export function keepSeparatorsMovable(): void {
  const isMovable = (node: EventTarget) =>
    node instanceof Element && node.matches("[role=separator][tabindex]");
  const press = (event: Event) => {
    if (event.composedPath().some(isMovable)) getSelection()?.removeAllRanges();
  };
  window.addEventListener("pointerdown", press, { capture: true });
}
