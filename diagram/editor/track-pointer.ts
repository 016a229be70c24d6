import type { Point } from "#diagram/core";
import { autoScroll } from "./auto-scroll.ts";
import type { Editor } from "./editor.ts";

/** Pixels of movement before a press becomes a drag. */
const dragThreshold = 3;

interface Gesture {
  /** @param point in canvas units, also after scrolling */
  move(point: Point, event: PointerEvent): void;
  /** @param moved false for a mere click */
  end(point: Point, event: PointerEvent, moved: boolean): void;
  /** Called on Escape, when the pointer is lost, or when the editor ends all gestures. */
  cancel?(): void;
}

/**
 * Tracks the pointer from a press, which may be outside the drawing, until its release anywhere on the screen.
 * Meanwhile keys can only cancel the gesture. From the first move on, the view's element has the attribute `data-
 * gesture`, by which styles hide tools.
 */
export function trackPointer(editor: Editor, press: PointerEvent, gesture: Gesture): void {
  const { element } = editor.view;
  const stop = new AbortController();
  const signal = AbortSignal.any([stop.signal, editor.signal]);
  const isSame = (event: PointerEvent) => event.pointerId === press.pointerId;
  const scroll = autoScroll(editor.host, editor.view, signal);
  editor.view.holdPlace(signal);
  let last = press;
  let moved = false;
  const move = () => gesture.move(editor.eventCoordinates(last), last);
  const finish = () => {
    stop.abort();
    element.removeAttribute("data-gesture");
  };
  const cancel = () => {
    finish();
    gesture.cancel?.();
  };

  const listen = <Type extends "pointermove" | "pointerup" | "pointercancel">(
    type: Type,
    listener: (event: PointerEvent) => void,
    capture = false,
  ) => window.addEventListener(type, (event) => isSame(event) && listener(event), { capture, signal });
  listen("pointermove", (event) => {
    // The release was lost, such as to the menu that a Control-click opens on a Mac.
    if (event.buttons === 0) return cancel();
    last = event;
    if (!moved) {
      moved = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= dragThreshold;
      if (!moved) return;
      // Capturing earlier would redirect clicks away from the pressed shape.
      element.setPointerCapture(press.pointerId);
      element.setAttribute("data-gesture", "");
      // The drawing takes the focus, because a pressed tool may be removed.
      element.focus({ preventScroll: true });
    }
    scroll(event);
    move();
  });
  // What the gesture does comes before the event of the release.
  const release = (event: PointerEvent) => {
    finish();
    gesture.end(editor.eventCoordinates(event), event, moved);
  };
  listen("pointerup", release, true);
  listen("pointercancel", cancel);
  editor.gestureSignal.addEventListener("abort", cancel, { signal });
  editor.host.addEventListener("scroll", () => moved && move(), { signal });
  const pressKey = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Escape") cancel();
  };
  window.addEventListener("keydown", pressKey, { capture: true, signal });
}
