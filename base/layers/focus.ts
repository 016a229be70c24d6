/** The focused element, through all shadow roots. */
export function getFocusedElement(): HTMLElement | undefined {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element instanceof HTMLElement ? element : undefined;
}

/** The controls in an element that Tab stops at, in order and through shadow roots. */
export function tabStops(root: Element | undefined): HTMLElement[] {
  return [...((root?.shadowRoot ?? root)?.children ?? [])].flatMap((child) => {
    // Not `instanceof`: an editor's content can be in a frame, with classes of its own.
    const control = child as HTMLElement;
    if (control.inert) return [];
    return [...(isTabStop(control) ? [control] : []), ...tabStops(child)];
  });
}

/** Keeps Tab within a modal element. */
export function trapTab(root: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== "Tab" || event.defaultPrevented) return;
  const stops = tabStops(root);
  if (event.shiftKey) stops.reverse();
  const [target] = event.composedPath();
  if (target !== root && target !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}

interface Key {
  readonly key: string;
  readonly isComposing?: boolean;
  preventDefault(): void;
  stopPropagation(): void;
}

/** Whether the key is an Escape, which a layer then keeps to itself: a dialog around it, also of the host, stays open. */
export function takeEscape(event: Key): boolean {
  if (event.key !== "Escape" || event.isComposing) return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}

function isTabStop(control: HTMLElement): boolean {
  return (
    control.tabIndex >= 0 &&
    !control.matches(":disabled, a:not([href])") &&
    !isPassedOver(control) &&
    control.checkVisibility({ visibilityProperty: true })
  );
}

/** In a group of radio buttons with a chosen one, Tab stops only at that. */
function isPassedOver(control: HTMLElement): boolean {
  if (!control.matches("[type=radio][name]:not(:checked)")) return false;
  const group = `[type=radio][name="${CSS.escape((control as HTMLInputElement).name)}"]`;
  return (control.getRootNode() as ParentNode).querySelector(`${group}:checked`) !== null;
}
