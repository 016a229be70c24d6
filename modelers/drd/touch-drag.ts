import type { PointerEvent as ReactPointerEvent } from "react";

/** Pixels of movement before a touch becomes a drag. */
const threshold = 5;

/**
 * Lets a finger drag a `draggable` element, which browsers leave to the mouse: it raises the same drag events.
 * For use as `onPointerDown`.
 */
export function dragByTouch({ currentTarget: source, nativeEvent: press }: ReactPointerEvent): void {
  if (press.pointerType !== "touch" || !press.isPrimary) return;
  const root = source.getRootNode() as ShadowRoot;
  const dataTransfer = new DataTransfer();
  const listening = new AbortController();
  let isDragging = false;

  function raise(type: string, { clientX, clientY }: PointerEvent, target: Element | null) {
    const place = { clientX, clientY, bubbles: true, cancelable: true, composed: true };
    target?.dispatchEvent(new DragEvent(type, { ...place, dataTransfer }));
  }

  function follow(event: PointerEvent) {
    if (event.pointerId !== press.pointerId) return;
    const { type, clientX, clientY } = event;
    const target = root.elementFromPoint(clientX, clientY);
    if (type !== "pointermove") listening.abort();
    if (isDragging) {
      if (type === "pointermove") raise("dragover", event, target);
      if (type === "pointerup") raise("drop", event, target);
      if (type !== "pointermove") raise("dragend", event, source);
    } else if (type === "pointermove") {
      isDragging = Math.hypot(clientX - press.clientX, clientY - press.clientY) > threshold;
      if (isDragging) raise("dragstart", event, source);
    }
  }

  for (const type of ["pointermove", "pointerup", "pointercancel"] as const)
    document.addEventListener(type, follow, { signal: listening.signal });
}
