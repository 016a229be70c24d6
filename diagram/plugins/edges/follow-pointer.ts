import type { Point } from "#diagram/core";
import type { Editor } from "#diagram/editor";

interface PointerHandlers {
  move(point: Point, event: PointerEvent): void;
  /** Ends the tracking. The press selects nothing. */
  press(event: PointerEvent): void;
  /** Called on Escape, on a press elsewhere, on a change, or when the editor ends all gestures. */
  cancel(): void;
}

/** Follows the pointer while no button is held, in place of any other gesture. */
export function followPointer(editor: Editor, handlers: PointerHandlers): void {
  const { view, host } = editor;
  editor.endGestures();
  const stop = new AbortController();
  const signal = AbortSignal.any([stop.signal, editor.signal]);
  const move = (event: PointerEvent) => handlers.move(editor.eventCoordinates(event), event);
  const finish = () => {
    stop.abort();
    view.element.removeAttribute("data-gesture");
  };
  view.element.setAttribute("data-gesture", "");
  view.focus();
  host.addEventListener("pointermove", move, { signal });
  const cancel = () => {
    finish();
    handlers.cancel();
  };
  editor.gestureSignal.addEventListener("abort", cancel, { signal });
  // A change, as by a key, may take away the shape that the gesture began at.
  editor.registerOnEvent("selectionchanged", ({ force }) => force && cancel(), signal);
  const press = (event: PointerEvent) => {
    finish();
    if (event.button === 0 && event.composedPath().includes(host)) {
      event.preventDefault();
      event.stopPropagation();
      // A finger hasn't moved there before.
      move(event);
      handlers.press(event);
    } else handlers.cancel();
  };
  window.addEventListener("pointerdown", press, { capture: true, signal });
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.stopPropagation();
    cancel();
  };
  window.addEventListener("keydown", pressKey, { capture: true, signal });
}
