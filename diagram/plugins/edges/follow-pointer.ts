import type { Point } from "#diagram/core";
import type { Editor } from "#diagram/editor";

interface Journey {
  move(point: Point, event: PointerEvent): void;
  /** Ends the journey. The press selects nothing. */
  press(event: PointerEvent): void;
  /** By Escape, or a press elsewhere. */
  cancel(): void;
}

/** Follows the pointer while no button is held. */
export function followPointer(editor: Editor, journey: Journey): void {
  const { view, host } = editor;
  const over = new AbortController();
  const signal = AbortSignal.any([over.signal, editor.signal]);
  const move = (event: PointerEvent) =>
    journey.move(view.toCanvas({ x: event.clientX, y: event.clientY }), event);
  const finish = () => {
    over.abort();
    view.element.removeAttribute("data-gesture");
  };
  view.element.setAttribute("data-gesture", "");
  view.element.focus({ preventScroll: true });
  host.addEventListener("pointermove", move, { signal });
  const press = (event: PointerEvent) => {
    finish();
    if (event.button === 0 && event.target instanceof Element && host.contains(event.target)) {
      event.preventDefault();
      event.stopPropagation();
      journey.press(event);
    } else journey.cancel();
  };
  window.addEventListener("pointerdown", press, { capture: true, signal });
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.stopPropagation();
    finish();
    journey.cancel();
  };
  window.addEventListener("keydown", pressKey, { capture: true, signal });
}
