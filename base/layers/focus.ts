/** The focused element, through all shadow roots. */
export function getFocusedElement(): HTMLElement | undefined {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element instanceof HTMLElement ? element : undefined;
}

/** The controls in an element that Tab stops at, in order and through shadow roots. */
export function tabStops(root: Element | undefined): HTMLElement[] {
  return [...((root?.shadowRoot ?? root)?.children ?? [])].flatMap((child) => {
    // An editor's content can be in a frame, with classes of its own.
    const control = child as HTMLElement;
    return [...(isTabStop(control) ? [control] : []), ...tabStops(child)];
  });
}

function isTabStop(control: HTMLElement): boolean {
  return (
    control.tabIndex >= 0 &&
    !control.matches(":disabled, a:not([href])") &&
    control.checkVisibility({ visibilityProperty: true })
  );
}
